#include "online/StateAge.h"

#include "engine/object/World.h"
#include "protocol/messages/PlayMessages.h"

#include <deque>

namespace {

struct SentPosition {
    Vec2 position;
    double sentAt;
};
// Positions of this client's player that the server hasn't sent back yet. A position that doesn't change
// isn't added again.
std::deque<SentPosition> sentPositions;
Vec2 lastSent{0.0f};
float age = 0.0f;

} // namespace

void StateAge::OnPositionSent(Vec2 position)
{
    if (position == std::exchange(lastSent, position))
        return;
    sentPositions.push_back({position, GameClock().real});
    if (sentPositions.size() > 100)
        sentPositions.pop_front(); // the connection is lost
}

void StateAge::OnStatesReceived(const MP2C_Actor_SyncPR_Ntt& states)
{
    for (const SyncGamerData& player : states.SyncGamerDatas) {
        const Vec2 position(player.GamerData->X, player.GamerData->Y);
        const auto found = std::find_if(sentPositions.begin(), sentPositions.end(),
                                        [&](const SentPosition& sent) { return sent.position == position; });
        if (found == sentPositions.end())
            continue;
        age = Lerp(age, float(GameClock().real - found->sentAt), 0.1f);
        sentPositions.erase(sentPositions.begin(), found + 1);
    }
}

void StateAge::Reset()
{
    sentPositions.clear();
    lastSent = Vec2(0.0f);
    age = 0.0f;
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
