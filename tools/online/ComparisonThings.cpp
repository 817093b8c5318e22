#include "tools/online/Comparison.h"

namespace {

using Thing = Snapshot::Thing;

// Returns the distance in units that may lie between a thing's positions on two clients. Moving things are
// always slightly ahead on one of them.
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

constexpr float Nowhere = 1e3f;

// Whether players can keep moving the thing, so that one client stays ahead of the other: discs by hitting
// them, blocks by hitting their levers.
bool IsMovedByPlayers(const Thing& thing)
{
    return thing.kind == Thing::Kind::Disc || thing.kind == Thing::Kind::GoldenDisc ||
           thing.kind == Thing::Kind::Block;
}

// Returns the distance to the nearest thing of the same kind and name; Nowhere if there is none.
float Nearest(const Thing& thing, std::span<const Thing> others)
{
    float nearest = Nowhere;
    for (const Thing& other : others)
        if (other.kind == thing.kind && other.name == thing.name)
            nearest = std::min(nearest, std::hypot(thing.x - other.x, thing.y - other.y));
    return nearest;
}

std::string NameOf(const Thing& thing)
{
    return fmt::format("{} {}", NamesOf(thing.kind)[size_t(thing.kind)].first, thing.name);
}

} // namespace

void Comparison::CompareThings(const Snapshots& snapshots)
{
    for (size_t i = 0; i < snapshots.size(); ++i) {
        const std::string key = fmt::format("golden discs {}", i);
        if (HasLasted(key, snapshots[i]->goldenDiscs > 1, patience + 0.5))
            NoteOnce(fmt::format("round {}: client {} shows several golden discs", snapshots[i]->round, i),
                     key);
    }
    recentFrames.resize(snapshots.size());
    for (size_t i = 0; i < snapshots.size(); ++i) {
        std::deque<Frame>& frames = recentFrames[i];
        Frame& frame = frames.emplace_back(Frame{now, {}});
        for (const Thing& thing : snapshots[i]->Things())
            if (IsMovedByPlayers(thing))
                frame.things.push_back(thing);
        while (now - frames.front().time > 2.0 * patience)
            frames.pop_front();
    }
    for (size_t i = 1; i < snapshots.size(); ++i) {
        FindThings(0, i, snapshots);
        FindThings(i, 0, snapshots);
    }
}

void Comparison::FindThings(size_t here, size_t there, const Snapshots& snapshots)
{
    const std::string where = fmt::format("client {}, not on client {}", here, there);
    std::set<std::string> missed;
    auto find = [&](const Thing& thing, float nearest, double longest) {
        if (nearest <= MayBeApart(thing.kind))
            return;
        const std::string name = NameOf(thing);
        const std::string key = fmt::format("{} {} on {}", name, thing.number, where);
        missed.insert(key);
        if (HasLasted(key, true, longest))
            NoteOnce(fmt::format("round {}: {} is on {}{}", snapshots[here]->round, name, where,
                                 nearest < Nowhere ? fmt::format(", which has it {:.1f} units away", nearest)
                                                   : ""),
                     key);
    };
    for (const Thing& thing : snapshots[here]->Things())
        if (!IsMovedByPlayers(thing))
            find(thing, Nearest(thing, snapshots[there]->Things()), patience + 0.5);
    // Things that players move are slightly ahead on one of the clients. So their position of a moment ago is
    // compared with all recent ones on the other client. When a round begins there are too few of them yet.
    const std::deque<Frame>& frames = recentFrames[here];
    const std::vector<Thing> none;
    const bool isTooEarly = now - frames.front().time < 1.9 * patience;
    for (const Thing& thing : isTooEarly ? none : frames[frames.size() / 2].things) {
        float nearest = Nowhere;
        for (const Frame& frame : recentFrames[there])
            nearest = std::min(nearest, Nearest(thing, frame.things));
        // A player may take a disc as soon as their client shows it, and the message about that takes as long
        // as the message about the disc did.
        find(thing, nearest, std::max(patience + 0.5, 2.0 * patience));
    }
    std::erase_if(since,
                  [&](const auto& one) { return one.first.ends_with(where) && !missed.contains(one.first); });
}
