#include "tools/online/Comparison.h"

#include "core/GameState.h"

namespace {
constexpr float Still = 0.02f, AtRest = 0.2f;     // units
constexpr double TrailLength = 1.5, Steady = 0.4; // seconds

float Distance(float x, float y, const Glimpse::Fighter& fighter)
{
    return std::hypot(x - fighter.x, y - fighter.y);
}
} // namespace

void Comparison::Differ(int round, size_t place, const std::string& what)
{
    std::string text = fmt::format("round {}, fighter {}: {}", round, place, what);
    if (told.insert(text).second)
        disagreements.push_back(std::move(text));
}

void Comparison::Look(double now, const std::vector<const Glimpse*>& glimpses)
{
    const bool isPlayed = std::all_of(glimpses.begin(), glimpses.end(), [&](const Glimpse* one) {
        return one->state == int(GameState::Playing) && !one->isSettled && one->round == glimpses[0]->round;
    });
    if (isPlayed) {
        for (size_t place = 0; place < Places; ++place)
            LookAtFighter(now, place, glimpses);
    } else {
        since.clear();
        for (auto& trail : trails)
            trail.clear();
    }
    // What each client makes of the round is what it shows as play ends: the last blow may end it at once.
    bool hasEnded = false;
    for (size_t i = 0; i < views.size(); ++i) {
        const bool isInPlay = glimpses[i]->state == int(GameState::Playing);
        if (isInPlay || views[i].isInPlay)
            views[i].atEnd = *glimpses[i];
        hasEnded |= std::exchange(views[i].isInPlay, isInPlay) && !isInPlay;
    }
    if (hasEnded && std::none_of(views.begin(), views.end(), [](const View& view) { return view.isInPlay; }))
        EndRound();
}

void Comparison::LookAtFighter(double now, size_t place, const std::vector<const Glimpse*>& glimpses)
{
    size_t owner = glimpses.size();
    for (size_t i = 0; i < glimpses.size(); ++i)
        if (glimpses[i]->fighters[place].isOwn)
            owner = i;
    if (owner == glimpses.size())
        return;
    const Glimpse::Fighter& true_ = glimpses[owner]->fighters[place];
    for (size_t i = 0; i < glimpses.size(); ++i) {
        const Glimpse::Fighter& copy = glimpses[i]->fighters[place];
        auto compare = [&](const char* what, int own, int other, double longest) {
            const std::string key = fmt::format("{} {} {}", place, i, what);
            if (own == other) {
                since.erase(key);
                return;
            }
            // Who keeps changing is always ahead of his copies.
            Difference& difference = since.try_emplace(key, Difference{now, own}).first->second;
            if (difference.own != own)
                difference = {now, own};
            if (now - difference.begun > longest)
                Differ(
                    glimpses[i]->round, place,
                    fmt::format("{} {} for its own client {}, {} for client {}", what, own, owner, other, i));
        };
        compare("dead", true_.isDead, copy.isDead, patience);
        if (true_.isDead || copy.isDead) {
            for (const char* what : {"frozen", "burning", "discs", "golden disc", "powerups"})
                since.erase(fmt::format("{} {} {}", place, i, what));
            continue;
        }
        compare("frozen", true_.isFrozen, copy.isFrozen, patience);
        compare("burning", true_.isOnFire, copy.isOnFire, patience);
        compare("discs", true_.discs, copy.discs, patience);
        compare("golden disc", true_.golden, copy.golden, patience);
        // A shield taken as the old one breaks begins when the server has passed on its owner's word.
        compare("powerups", true_.powerups, copy.powerups, 2.0 * patience);
    }
    Measure(now, place, owner, glimpses);
}

void Comparison::Measure(double now, size_t place, size_t owner, const std::vector<const Glimpse*>& glimpses)
{
    const Glimpse::Fighter& fighter = glimpses[owner]->fighters[place];
    auto& trail = trails[place];
    Spot& rest = rests[place];
    if (trail.empty() || Distance(rest.x, rest.y, fighter) > Still)
        rest = {now, fighter.x, fighter.y};
    if (fighter.isDead || fighter.isSpawning) {
        trail.clear();
        return;
    }
    trail.push_back({now, fighter.x, fighter.y});
    while (now - trail.front().since > TrailLength)
        trail.pop_front();
    for (size_t i = 0; i < glimpses.size(); ++i) {
        const Glimpse::Fighter& copy = glimpses[i]->fighters[place];
        if (i == owner || copy.isDead || copy.isSpawning || now - trail.front().since < TrailLength - 0.1)
            continue;
        if (now - rest.since > patience) {
            // What pushes a fighter may reach him a moment earlier there: only a place that lasts counts.
            Apart& apart = aparts[i][place];
            const float distance = Distance(rest.x, rest.y, copy);
            if (apart.since < rest.since)
                apart = {now, distance};
            apart.least = std::min(apart.least, distance);
            if (now - apart.since > Steady) {
                apartAtRest = std::max(apartAtRest, apart.least);
                if (apart.least > AtRest)
                    Differ(glimpses[i]->round, place,
                           fmt::format("at rest, client {} shows it elsewhere", i));
                apart = {now, distance};
            }
        }
        float nearest = 1e9f;
        for (const Spot& spot : trail)
            nearest = std::min(nearest, Distance(spot.x, spot.y, copy));
        offTrail = std::max(offTrail, nearest);
    }
}

void Comparison::Forget(size_t client)
{
    views.erase(views.begin() + long(client));
    since.clear();
    aparts = {};
}

void Comparison::Excuse()
{
    isWhole = false; // he needn't have seen who died
    since.clear();
}

void Comparison::EndRound()
{
    const Glimpse& first = views[0].atEnd;
    for (size_t i = 1; i < views.size(); ++i) {
        const Glimpse& other = views[i].atEnd;
        if (first.round != other.round)
            disagreements.push_back(
                fmt::format("client 0 played round {}, client {} round {}", first.round, i, other.round));
        if (std::string_view(first.level) != other.level)
            disagreements.push_back(fmt::format("round {}: client 0 played {}, client {} {}", first.round,
                                                first.level, i, other.level));
        for (size_t place = 0; place < Places; ++place) {
            const Glimpse::Fighter &a = first.fighters[place], &b = other.fighters[place];
            auto same = [&](const char* what, int own, int its) {
                if (own != its)
                    Differ(first.round, place,
                           fmt::format("{} {} on client 0, {} on client {} at the end", what, own, its, i));
            };
            if (isWhole) {
                same("deaths", a.deaths, b.deaths);
                same("killer", a.killer, b.killer);
            }
            same("score", a.total, b.total);
        }
    }
    told.clear();
    isWhole = true;
}

void Comparison::Finish(const std::vector<const Glimpse*>& glimpses)
{
    for (size_t i = 1; i < glimpses.size(); ++i) {
        if (glimpses[i]->winner != glimpses[0]->winner)
            disagreements.push_back(fmt::format("winner {} on client 0, {} on client {}", glimpses[0]->winner,
                                                glimpses[i]->winner, i));
        for (size_t place = 0; place < Places; ++place) {
            const int own = glimpses[0]->fighters[place].total, its = glimpses[i]->fighters[place].total;
            if (own != its)
                disagreements.push_back(
                    fmt::format("fighter {}: score {} on client 0, {} on client {}", place, own, its, i));
        }
    }
}
