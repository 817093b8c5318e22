#include "tools/online/Comparison.h"

#include "core/GameState.h"

namespace {
constexpr float Still = 0.02f;      // units; a fighter that has moved less is at rest
constexpr float AtRest = 0.2f;      // units; how far a copy may be from a fighter at rest
constexpr float Astray = 4.0f;      // units; how far a copy may be from its fighter's recent path
constexpr double TrailLength = 1.5; // seconds of the recent path
constexpr double Steady = 0.4;      // seconds that a distance from a fighter at rest must last to count

float Distance(float x, float y, const Snapshot::Fighter& fighter)
{
    return std::hypot(x - fighter.x, y - fighter.y);
}
} // namespace

void Comparison::CompareFighter(size_t place, const Snapshots& snapshots)
{
    size_t owner = snapshots.size(), owners = 0;
    for (size_t i = 0; i < snapshots.size(); ++i)
        if (snapshots[i]->fighters[place].isOwn) {
            owner = i;
            ++owners;
        }
    if (HasLasted(fmt::format("{} owners", place), owners != 1, 2.0 * patience))
        NoteDifference(snapshots[0]->round, place, fmt::format("{} clients control it", owners));
    if (owner == snapshots.size())
        return;
    const Snapshot::Fighter& original = snapshots[owner]->fighters[place];
    for (size_t i = 0; i < snapshots.size(); ++i) {
        if (i == owner)
            continue;
        const Snapshot::Fighter& copy = snapshots[i]->fighters[place];
        const bool areAlive = !original.isDead && !copy.isDead;
        auto compare = [&](const char* what, int own, int other, double longest, bool counts = true) {
            // Copies are always late for a value that keeps changing, so the time starts again with each
            // change.
            const std::string key = fmt::format("{} {} {}", place, i, what);
            int& shown = ownersValues.try_emplace(key, own).first->second;
            if (std::exchange(shown, own) != own)
                since.erase(key);
            if (HasLasted(key, counts && own != other, longest))
                NoteDifference(snapshots[i]->round, place,
                               fmt::format("{} is {} on its own client {}, but {} on client {}", what, own,
                                           owner, other, i));
        };
        compare("dead", original.isDead, copy.isDead, patience);
        compare("frozen", original.isFrozen, copy.isFrozen, patience, areAlive);
        compare("burning", original.isOnFire, copy.isOnFire, patience, areAlive);
        compare("hidden", original.isHidden, copy.isHidden, patience, areAlive);
        compare("disguised", original.isDisguised, copy.isDisguised, patience, areAlive);
        // A fall begins on the owner's client when its message comes back from the server. Until then the
        // fighter can dash away, and the others learn of that even later.
        compare("falling", original.isFalling, copy.isFalling, 2.0 * patience, areAlive);
        compare("discs", original.discs, copy.discs, patience, areAlive);
        // If two fighters take the golden disc at nearly the same time, the first one's client learns only
        // from the second one's message who holds it.
        compare("golden disc", original.golden, copy.golden, 2.0 * patience, areAlive);
        // If a fighter takes a new shield as the old one breaks, its copies get theirs only with the owner's
        // next message.
        compare("powerups", original.powerups, copy.powerups, 2.0 * patience, areAlive);
        compare("shielded", original.isShielded, copy.isShielded, 2.0 * patience, areAlive);
    }
    MeasureDistances(place, owner, snapshots);
}

void Comparison::MeasureDistances(size_t place, size_t owner, const Snapshots& snapshots)
{
    const Snapshot::Fighter& fighter = snapshots[owner]->fighters[place];
    auto& trail = trails[place];
    const double length = std::max(TrailLength, patience); // a copy may be as late as that
    Position& rest = rests[place];
    if (trail.empty() || Distance(rest.x, rest.y, fighter) > Still)
        rest = {now, fighter.x, fighter.y};
    if (fighter.isDead || fighter.isSpawning)
        trail.clear();
    else
        trail.push_back({now, fighter.x, fighter.y});
    while (!trail.empty() && now - trail.front().since > length)
        trail.pop_front();
    const bool isFollowed = !trail.empty() && now - trail.front().since >= length - 0.1;
    for (size_t i = 0; i < snapshots.size(); ++i) {
        const Snapshot::Fighter& copy = snapshots[i]->fighters[place];
        const std::string astray = fmt::format("{} {} astray", place, i);
        if (i == owner || !isFollowed || copy.isDead || copy.isSpawning) {
            since.erase(astray); // a difference doesn't continue in the fighter's next life
            continue;
        }
        if (now - rest.since > patience) {
            // On another client a push may reach the fighter slightly earlier, so only a distance that lasts
            // counts.
            RestDistance& apart = restDistances[i][place];
            const float distance = Distance(rest.x, rest.y, copy);
            if (apart.since < rest.since)
                apart = {now, distance};
            apart.least = std::min(apart.least, distance);
            if (now - apart.since > Steady) {
                apartAtRest = std::max(apartAtRest, apart.least);
                if (apart.least > AtRest)
                    NoteDifference(snapshots[i]->round, place,
                                   fmt::format("it stands still, but client {} shows it elsewhere", i));
                apart = {now, distance};
            }
        }
        float nearest = 1e9f;
        for (const Position& spot : trail)
            nearest = std::min(nearest, Distance(spot.x, spot.y, copy));
        offTrail = std::max(offTrail, nearest);
        // A dash or a push may take the copy off the path for a moment.
        if (HasLasted(astray, nearest > Astray, patience + 0.3))
            NoteDifference(snapshots[i]->round, place,
                           fmt::format("client {} shows it where it has never been", i));
    }
}

// Counts how many of a fighter's acts the other clients have shown and missed. What a fighter did just before
// a fall, a death or the end of the round may be lost, and doesn't count as missed.
void Comparison::CountActs(const Snapshots& snapshots)
{
    for (size_t place = 0; place < Places; ++place)
        for (size_t act = 0; act < Snapshot::Acts; ++act) {
            int done = 0;
            for (size_t i = 0; i < snapshots.size(); ++i)
                if (const Snapshot::Fighter& fighter = snapshots[i]->fighters[place]; fighter.isOwn)
                    done += fighter.begun[act] - views[i].acts[place][act].begun;
            for (size_t i = 0; i < snapshots.size(); ++i) {
                const Snapshot::Fighter& copy = snapshots[i]->fighters[place];
                Shown& shown = views[i].acts[place][act];
                int begun = copy.begun[act] - std::exchange(shown.begun, copy.begun[act]);
                if (copy.isOwn)
                    continue;
                shown.due.insert(shown.due.end(), size_t(std::max(done, 0)), now);
                for (; begun > 0 && !shown.due.empty(); --begun, ++shown.seen)
                    shown.due.pop_front();
                if (copy.isDead || copy.isFalling || snapshots[i]->state != int(GameState::Playing))
                    shown.due.clear();
                for (; !shown.due.empty() && now - shown.due.front() > patience; ++shown.missed)
                    shown.due.pop_front();
            }
        }
}

// Notes kinds of acts that a client has missed more often than shown. Single ones may be missing, since two
// in a row can look like one.
void Comparison::NoteMissedActs()
{
    constexpr int few = 5;
    for (size_t i = 0; i < views.size() && areAllWhole; ++i)
        for (size_t act = 0; act < Snapshot::Acts; ++act) {
            int seen = 0, missed = 0;
            for (const auto& acts : views[i].acts) {
                seen += acts[act].seen;
                missed += acts[act].missed;
            }
            const std::string_view name = NamesOf(Snapshot::Act())[act].first;
            // If packets are held up, the start and the end of an aim can arrive together, and then the copy
            // never aims.
            const bool isOver = isHeldUp && act == size_t(Snapshot::Act::Aim);
            if (missed > few && missed > seen && !isOver)
                NoteOnce(fmt::format("{} shown {} of {} times on client {}", name, seen, seen + missed, i),
                         fmt::format("{} {}", name, i));
        }
}
