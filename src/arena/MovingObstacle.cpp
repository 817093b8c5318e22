#include "arena/MovingObstacle.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Renderer.h"

COMPONENT(MovingObstacle)
COMPONENT(MovingObstacleRollingPin)
COMPONENT(RotatingObstacleController)

void MovingObstacle::OnStart()
{
    NotBuiltYet();
}

void MovingObstacle::OnStep()
{
    NotBuiltYet();
}

void MovingObstacle::OnFrame()
{
    NotBuiltYet();
}

void MovingObstacle::OnDisabled()
{
    NotBuiltYet();
}

void MovingObstacle::Toggle(Actor*)
{
    NotBuiltYet();
}

void MovingObstacle::ToggleTargetPosition(Actor*, bool)
{
    NotBuiltYet();
}

void MovingObstacle::ToggleRotationDirection(Actor*)
{
    NotBuiltYet();
}

void MovingObstacle::SetNextRotationSpeed(const std::vector<float>&, Actor*)
{
    NotBuiltYet();
}

void MovingObstacle::PerformObstacleFlash(Color)
{
    NotBuiltYet();
}

void MovingObstacle::UpdatePaths()
{
    NotBuiltYet();
}

void MovingObstacle::Spin()
{
    NotBuiltYet();
}

void MovingObstacle::Arrive()
{
    NotBuiltYet();
}

void MovingObstacle::RunScanTimer()
{
    NotBuiltYet();
}

void MovingObstacle::TakeOver(Actor*)
{
    NotBuiltYet();
}

Sequence MovingObstacle::Flash()
{
    NotBuiltYet();
    co_return;
}

float MovingObstacle::SoundIntensity() const
{
    NotBuiltYet();
    return {};
}

void MovingObstacleRollingPin::OnFrame()
{
    NotBuiltYet();
}

void RotatingObstacleController::OnStart()
{
    NotBuiltYet();
}

void RotatingObstacleController::OnStep()
{
    NotBuiltYet();
}
