#include "arena/MovingObstacle.h"

#include "engine/data/Log.h"

COMPONENT(MovingObstacleRollingPin)
COMPONENT(RotatingObstacleController)

void MovingObstacleRollingPin::OnFrame()
{
    MovingObstacle::OnFrame();
    if (roller)
        roller->SetLocalRotation(roller->LocalRotation() *
                                 TurnZ(GameClock().delta * spinFactor * angularVelocity()));
}

void RotatingObstacleController::OnStart()
{
    for (MovingObstacle* obstacle : gameObject().GetAllInChildren<MovingObstacle>(true)) {
        obstacle->speedController = this;
        if (rotDurationDeltaMagnitude >= obstacle->rotatingDur)
            Log::Error("{0}: rotDurationDeltaMagnitude must be smaller than the rotatingDur of {1}",
                       gameObject().Name(), obstacle->gameObject().Name());
    }
}

float RotatingObstacleController::DurationAt(double now, float startingRotationDuration) const
{
    const float swing = rotDurationDeltaMagnitude * float(std::sin(double(speedChangeRate) * now));
    return std::max(startingRotationDuration + swing, 0.1f);
}
