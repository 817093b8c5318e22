#include "arena/LevelBoundaryLine.h"

#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/animation/Tween.h"
#include "fighters/Player.h"

COMPONENT(LevelBoundaryLine)

void LevelBoundaryLine::OnStart()
{
    if (line)
        lineWidth = line->startWidth;
}

void LevelBoundaryLine::SetLineCorners(std::span<const Vec2> corners)
{
    if (corners.size() < 4) {
        Log::Info("SetBoundaryDimensions did not receive enough corners!");
        return;
    }
    if (!line)
        return;
    const Vec2 inwards[] = {
        {padding, padding}, {padding, -padding}, {-padding, -padding}, {-padding, padding}};
    line->points.resize(4);
    for (size_t i = 0; i < 4; ++i)
        line->points[i] = ToVec3(corners[i] + inwards[i]) + zOffset;
}

void LevelBoundaryLine::SetGlowSize(Vec3 position, Vec2 size)
{
    if (!glow || !glow->IsActive())
        return;
    glow->SetLocalScale({size.x - padding, size.y - padding, 10.0f});
    glow->SetPosition(ToVec3(Flat(position)));
}

void LevelBoundaryLine::HideGlow()
{
    if (glow)
        glow->SetActive(false);
}

void LevelBoundaryLine::Flash()
{
    isAnimating = true;
    if (glow)
        glow->SetActive(true);
    if (line) {
        Tween::Colour(*this, colorFlash, colorNear, 0.5f, [this](Color colour) {
            if (line)
                line->SetColor("_Color", colour);
        }).Then([this] { isAnimating = false; });
    }
}

void LevelBoundaryLine::StopFlash()
{
    Tween::KillAll(*this);
    isAnimating = false;
    if (line)
        line->SetColor("_Color", colorNormal);
}

void LevelBoundaryLine::OnFrame()
{
    if (!line)
        return;
    float frame = GameClock().delta;
    bool isShrinking = LevelManager::Instance().isLevelBoundaryShrinking;
    scrollOffset.x = std::fmod(scrollOffset.x - frame * scrollSpeed * (isShrinking ? -0.5f : 1.0f), 1.0f);
    line->SetVector("_MainTex_ST", {1.0f, 1.0f, scrollOffset.x, scrollOffset.y});
    if (!isAnimating && !GameManager::Instance().players.empty())
        line->SetColor("_Color", Lerp(line->GetColor(), WantedColor(), frame * 5.0f));
}

Color LevelBoundaryLine::WantedColor() const
{
    const LevelManager& levels = LevelManager::Instance();
    if (levels.isLevelBoundaryShrinking)
        return colorOutside;
    Color wanted = colorNormal;
    for (const Player* player : GameManager::Instance().players) {
        if (!player->IsAlive())
            continue;
        if (!levels.IsInBounds(player->Position2D()))
            return colorOutside;
        if (levels.IsCloseToBoundaryEdge(player->Position2D()))
            wanted = colorNear;
    }
    return wanted;
}
