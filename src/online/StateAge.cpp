#include "online/StateAge.h"

#include "engine/object/World.h"
#include "protocol/messages/PlayMessages.h"

#include <deque>

namespace {

struct Spot {
    Vec2 place;
    double toldAt;
};
// Positions of this client's player that the server hasn't sent back yet. A position that doesn't change
// isn't added again.
std::deque<Spot> spots;
Vec2 last{0.0f};
float age = 0.0f;

} // namespace

void StateAge::Told(Vec2 place)
{
    if (place == std::exchange(last, place))
        return;
    spots.push_back({place, GameClock().real});
    if (spots.size() > 100)
        spots.pop_front(); // the connection is lost
}

void StateAge::Heard(const MP2C_Actor_SyncPR_Ntt& states)
{
    for (const SyncGamerData& one : states.SyncGamerDatas) {
        const Vec2 place(one.GamerData->X, one.GamerData->Y);
        const auto spot =
            std::find_if(spots.begin(), spots.end(), [&](const Spot& told) { return told.place == place; });
        if (spot == spots.end())
            continue;
        age = Lerp(age, float(GameClock().real - spot->toldAt), 0.1f);
        spots.erase(spots.begin(), spot + 1);
    }
}

float StateAge::RoundTrip()
{
    return age;
}

float StateAge::Seconds()
{
    constexpr float longest = 0.2f; // predictions beyond that would be too wrong
    return std::min(age, longest);
}
