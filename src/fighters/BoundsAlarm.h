// Warns a player outside of the arena with a pulse that gets faster. They die if they don't return in time.
#pragma once

#include "engine/object/World.h"

class OutOfBoundsArrow;
class Player;

class BoundsAlarm : public Component {
public:
    void Watch(); // called in each frame
    bool IsUrgent() const { return isOutOfBounds && outOfBoundsTimer < 0.5f * outOfBoundsDuration; }
    void StartOutOfBoundsEffect();
    void StopOutOfBoundsEffect();
    void ResetOutOfBoundsEffect() {}

    Ref<Player> player;
    Ref<OutOfBoundsArrow> arrow;
    bool isOutOfBounds = false;
    float outOfBoundsTimer = 0.0f; // seconds left to return

    FIELDS(BoundsAlarm, player, arrow)

private:
    void CheckIfPlayerIsInBounds();
    void Warn(float passed);

    float outOfBoundsDuration = 3.0f;
};
