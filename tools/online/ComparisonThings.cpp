#include "tools/online/Comparison.h"

namespace {

using Thing = Glimpse::Thing;

// Units. What moves is a moment ahead somewhere.
float MayBeApart(Thing::Kind kind)
{
    switch (kind) {
    case Thing::Kind::Block:
    case Thing::Kind::Boundary:
        return 2.0f;
    default:
        return 1.0f;
    }
}

std::string NameOf(const Thing& thing)
{
    return fmt::format("{} {}", NamesOf(thing.kind)[size_t(thing.kind)].first, thing.name);
}

} // namespace

void Comparison::LookAtThings(const Glimpses& glimpses)
{
    for (size_t i = 0; i < glimpses.size(); ++i) {
        const std::string key = fmt::format("golden discs {}", i);
        if (HasLasted(key, glimpses[i]->goldenDiscs > 1, patience + 0.5))
            Say(fmt::format("round {}: client {} shows several golden discs", glimpses[i]->round, i), key);
    }
    for (size_t i = 1; i < glimpses.size(); ++i) {
        FindThings(*glimpses[0], *glimpses[i], fmt::format("client 0, not on client {}", i));
        FindThings(*glimpses[i], *glimpses[0], fmt::format("client {}, not on client 0", i));
    }
}

void Comparison::FindThings(const Glimpse& here, const Glimpse& there, const std::string& where)
{
    std::set<std::string> missed;
    for (const Thing& thing : here.Things()) {
        float nearest = 1e3f;
        for (const Thing& other : there.Things())
            if (other.kind == thing.kind && other.name == thing.name)
                nearest = std::min(nearest, std::hypot(thing.x - other.x, thing.y - other.y));
        const std::string name = NameOf(thing);
        const std::string key = fmt::format("{} {} on {}", name, thing.number, where);
        if (nearest <= MayBeApart(thing.kind))
            continue;
        missed.insert(key);
        if (HasLasted(key, true, patience + 0.5))
            Say(fmt::format("round {}: {} is on {}{}", here.round, name, where,
                            nearest < 1e3f ? fmt::format(", which has it {:.1f} units away", nearest) : ""),
                key);
    }
    std::erase_if(since,
                  [&](const auto& one) { return one.first.ends_with(where) && !missed.contains(one.first); });
}
