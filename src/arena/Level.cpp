#include "arena/Level.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Level)
COMPONENT(PowerupPosition)
COMPONENT(GoldenDiscPosition)

void Level::OnCreated()
{
    NotBuiltYet();
}

void Level::OnFrame()
{
    NotBuiltYet();
}

void Level::OnDisabled()
{
    NotBuiltYet();
}

void Level::Init(int)
{
    NotBuiltYet();
}

void Level::UpdateObstacles()
{
    NotBuiltYet();
}

Player::DisguiseType Level::GetNearestDisguse(Vec3, float) const
{
    NotBuiltYet();
    return {};
}

void Level::MakeStatuesReactToKill()
{
    NotBuiltYet();
}

PowerupPosition* Level::getPowerupPositionFromId(int) const
{
    NotBuiltYet();
    return {};
}

GoldenDiscPosition* Level::getGoldenDiscPositionFromId(int) const
{
    NotBuiltYet();
    return {};
}

void Level::SetAmbientLight()
{
    NotBuiltYet();
}

void Level::SetAmbientDark()
{
    NotBuiltYet();
}

Sequence Level::LightningStrike()
{
    NotBuiltYet();
    co_return;
}

void Level::LightningOn(float)
{
    NotBuiltYet();
}

void Level::LightningOff()
{
    NotBuiltYet();
}

void Level::PrepareFallingApart()
{
    NotBuiltYet();
}

void Level::PrepareLight()
{
    NotBuiltYet();
}

void Level::RunFallingApart()
{
    NotBuiltYet();
}

void Level::RunStorm()
{
    NotBuiltYet();
}
