#include "tools/online/Hits.h"

#include "core/GameState.h"

void Hits::Update(double now, const std::vector<const Snapshot*>& snapshots)
{
    const bool isPlayed = std::all_of(snapshots.begin(), snapshots.end(), [&](const Snapshot* one) {
        return one->state == int(GameState::Playing) && one->round == snapshots[0]->round;
    });
    if (!isPlayed)
        return open.clear();
    std::array<const Snapshot*, Places> owners{};
    for (const Snapshot* one : snapshots)
        for (size_t place = 0; place < Places; ++place)
            if (one->fighters[place].isOwn)
                owners[place] = one;

    for (size_t attacker = 0; attacker < Places; ++attacker) {
        if (!owners[attacker])
            continue;
        const Snapshot::Fighter& fighter = owners[attacker]->fighters[attacker];
        Attempt& attempt = attempts[attacker];
        if (const int number = fighter.begun[size_t(act)]; attempt.number != number)
            attempt = {number, 0};
        const int begun = fighter.*touched & ~attempt.touched;
        attempt.touched |= begun;
        for (size_t victim = 0; victim < Places; ++victim)
            if (begun >> victim & 1 && owners[victim] && owners[victim] != owners[attacker] &&
                !owners[victim]->fighters[victim].isDead) {
                ++seen;
                open.push_back({now, attacker, victim});
            }
    }
    std::erase_if(open, [&](Hit& hit) {
        const Snapshot* owner = owners[hit.victim];
        if (owner && owner->fighters[hit.victim].isDead) {
            // A hit doesn't count if somebody else killed the victim first.
            seen -= owner->fighters[hit.victim].killer != int(hit.attacker);
            return true;
        }
        hit.isDodged |= owner && !owner->fighters[hit.victim].isOpen && now - hit.at < reportDelay;
        const bool isOver = now - hit.at > longest;
        survived += isOver;
        dodged += isOver && hit.isDodged;
        return isOver;
    });
}
