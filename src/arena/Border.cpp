#include "arena/Border.h"

#include "arena/LevelManager.h"
#include "core/ColorExt.h"
#include "core/GameManager.h"
#include "fighters/Player.h"

COMPONENT(Border)
COMPONENT(TempHazard)
COMPONENT(Obstacle)

void Border::OnStart()
{
    borderRenderer = Get<Renderer>();
}

void Border::OnFrame()
{
    const LevelManager& levels = LevelManager::Instance();
    playersNearBorder = 0;
    for (const Player* player : GameManager::Instance().players)
        playersNearBorder += !levels.IsInBounds(player->Position2D() * 1.33f);
    targetAlpha = playersNearBorder > 0 ? 0.6f : 0.2f;
    if (currentAlpha == targetAlpha)
        return;
    currentAlpha = Lerp(currentAlpha, targetAlpha, 5.0f * GameClock().delta);
    if (borderRenderer)
        ColorExt::SetAlpha(*borderRenderer, currentAlpha);
}
