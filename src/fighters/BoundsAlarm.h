// Warns a player who has left the arena, ever faster: he dies unless he is back in time.
#pragma once

#include "engine/object/World.h"

class OutOfBoundsArrow;
class Player;

class BoundsAlarm : public Component {
public:
    void Watch(); // each frame
    bool IsUrgent() const { return isOutOfBounds && outOfBoundsTimer < 0.5f * outOfBoundsDuration; }
    void StartOutOfBoundsEffect();
    void StopOutOfBoundsEffect();
    void ResetOutOfBoundsEffect() {}

    Ref<Player> player;
    Ref<OutOfBoundsArrow> arrow;
    bool isOutOfBounds = false;
    float outOfBoundsTimer = 0.0f; // seconds that he has left

    FIELDS(BoundsAlarm, player, arrow)

private:
    void CheckIfPlayerIsInBounds();
    void Warn(float passed);

    float outOfBoundsDuration = 3.0f;
};
