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
        rotObstacles.emplace_back(obstacle);
        startingRotationDuration.push_back(obstacle->rotatingDur);
        if (rotDurationDeltaMagnitude >= obstacle->rotatingDur)
            Log::Error("{0} swings the speed of {1} through a standstill", gameObject().Name(),
                       obstacle->gameObject().Name());
    }
}

void RotatingObstacleController::OnStep()
{
    movedFor += float(pace.StepsDue()) * Clock::Step;
    float swing = rotDurationDeltaMagnitude * std::sin(speedChangeRate * movedFor);
    for (size_t i = 0; i < rotObstacles.size(); ++i)
        if (rotObstacles[i])
            rotObstacles[i]->rotatingDur = std::max(startingRotationDuration[i] + swing, 0.1f);
}
