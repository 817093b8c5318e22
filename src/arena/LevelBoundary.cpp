// The boundary of the level. A powerup or sudden death shrinks it to a small square, and players who stay
// outside die. It doesn't grow back until the next round.
#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelBoundaryLine.h"
#include "arena/LevelManager.h"
#include "core/VectorExt.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"

std::array<Vec2, 4> LevelManager::GetBoxCorners(Vec3 worldPos, Vec3 eulerAngles, Vec2 size)
{
    std::array<Vec2, 4> corners{Vec2(-0.5f, -0.5f), Vec2(-0.5f, 0.5f), Vec2(0.5f, 0.5f), Vec2(0.5f, -0.5f)};
    for (Vec2& corner : corners)
        corner = Flat(VectorExt::RotatePointAroundPivot(ToVec3(Flat(worldPos) + corner * size),
                                                        ToVec3(Flat(worldPos)), eulerAngles));
    return corners;
}

Vec3 LevelManager::ClampPositionInBounds(Vec3 pos, Vec2 padding) const
{
    if (!levelBoundary || !level || !level->box)
        return pos;
    Vec3 turn = ToEuler(levelBoundary->gameObject().Rotation());
    Vec3 inside = VectorExt::RotatePointAroundPivot(pos, Vec3(0.0f), -turn);
    Vec2 room = level->box->size * 0.5f - padding;
    inside.x = std::max(std::min(inside.x, room.x), -room.x);
    inside.y = std::max(std::min(inside.y, room.y), -room.y);
    return VectorExt::RotatePointAroundPivot(inside, Vec3(0.0f), turn);
}

Vec2 LevelManager::GetRandomPointInLevelBounds(bool force) const
{
    const BoxCollider* boundary = levelBoundary;
    if (!boundary)
        return Vec2(0.0f);
    Random& random = Random::Synced();
    Vec2 half = boundary->size * 0.5f;
    if (force)
        ServerConfig::ins.setRandomSeed(2);
    float x = random.Range(-half.x, half.x);
    if (force)
        ServerConfig::ins.setRandomSeed(3);
    float y = random.Range(-half.y, half.y);
    Vec2 centre = boundary->Position2D();
    return centre + Rotated({x, y}, boundary->gameObject().Angle());
}

void LevelManager::ResetBoundary()
{
    levelBoundaryShrunkSize = Vec2(levelBoundaryShrunkWidth);
    levelBoundaryOwner = nullptr;
    const BoxCollider* box = level->box;
    if (levelBoundary && box) {
        levelBoundary->size = box->size;
        levelBoundary->offset = box->offset;
        levelBoundary->Reshape();
        levelBoundary->SetPosition(box->Position());
        levelBoundary->gameObject().SetRotation(box->gameObject().Rotation());
        levelBoundaryStartSize = box->size;
    }
    if (levelBoundaryLine) {
        levelBoundaryLine->HideGlow();
        levelBoundaryLine->StopFlash();
        levelBoundaryLine->gameObject().SetActive(!level->allowPlayersOutOfBounds);
        RedrawBoundary();
    }
    StopShrinkingLevelBoundary();
    if (shrinkingBoundsMarker)
        shrinkingBoundsMarker->Clear(); // removes rings that are left from the last round
}

void LevelManager::RedrawBoundary()
{
    const BoxCollider* boundary = levelBoundary;
    if (!levelBoundaryLine || !boundary)
        return;
    Vec3 centre = boundary->Position();
    levelBoundaryLine->SetLineCorners(
        GetBoxCorners(centre, ToEuler(boundary->gameObject().Rotation()), boundary->size));
    levelBoundaryLine->SetGlowSize(centre, boundary->size);
}

void LevelManager::StartShrinkingLevelBoundary(Vec3 targetPos, bool showMarker, Player* boundaryOwner,
                                               float secondsAgo)
{
    BoxCollider* boundary = levelBoundary;
    if (!boundary || !level)
        return;
    if (isLevelBoundaryShrinking && secondsAgo > 0.0f) {
        if (levelBoundaryShrinkTimer < secondsAgo)
            return; // the current shrinking has begun later, so it continues
        levelBoundaryShrinkTimer -= secondsAgo;
        PlaceShrinkingBoundary(*boundary);
    }
    levelBoundaryShrinkTimer = secondsAgo;
    shrinkIsDueAt.reset();
    isLevelBoundaryShrinking = true;
    levelBoundaryStartSize = boundary->size;
    levelBoundaryShrinkDuration = boundary->size.x / levelBoundaryShrinkSpeed;
    Vec3 turn = ToEuler(boundary->gameObject().Rotation());
    levelBoundaryStartCorners = GetBoxCorners(boundary->Position(), turn, boundary->size);

    if (levelBoundaryLine && level->allowPlayersOutOfBounds) {
        level->allowPlayersOutOfBounds = false;
        levelBoundaryLine->gameObject().SetActive(true);
    }
    if (levelBoundaryLine)
        levelBoundaryLine->Flash();
    RedrawBoundary();

    Vec3 target = ClampPositionInBounds(targetPos, levelBoundaryShrunkSize * 0.5f);
    levelBoundaryShrunkCorners = GetBoxCorners(target, turn, levelBoundaryShrunkSize);
    if (showMarker && shrinkingBoundsMarker) {
        Vec3 lift = levelBoundaryLine ? levelBoundaryLine->zOffset : Vec3(0.0f);
        shrinkingBoundsMarker->SetPosition(target + lift);
        shrinkingBoundsMarker->gameObject().SetRotation(boundary->gameObject().Rotation());
        shrinkingBoundsMarker->Play();
    }
    levelBoundaryOwner = boundaryOwner;
    AudioManager::PlayOneShotAt("event:/powerups/battle_royale", target);
}

void LevelManager::StopShrinkingLevelBoundary()
{
    isLevelBoundaryShrinking = false;
    if (shrinkingBoundsMarker)
        shrinkingBoundsMarker->Stop();
}

void LevelManager::PlaceShrinkingBoundary(BoxCollider& boundary)
{
    float share = shrinkCurve.At(levelBoundaryShrinkTimer / levelBoundaryShrinkDuration);
    boundary.size = Lerp(levelBoundaryStartSize, levelBoundaryShrunkSize, share);
    boundary.SetPosition(ToVec3(
        GetBoxCenterFromCorners(Lerp(levelBoundaryStartCorners[0], levelBoundaryShrunkCorners[0], share),
                                Lerp(levelBoundaryStartCorners[2], levelBoundaryShrunkCorners[2], share))));
}

void LevelManager::RunShrink()
{
    BoxCollider* boundary = levelBoundary;
    if (!isLevelBoundaryShrinking || !boundary)
        return;
    // Online this is real time, so that a client that stalls doesn't fall behind the others.
    levelBoundaryShrinkTimer += ServerConfig::ins.mRemoteMode ? GameClock().realDelta : GameClock().delta;
    if (const auto due = std::exchange(shrinkIsDueAt, {}))
        levelBoundaryShrinkTimer = std::clamp(float(GameClock().real - *due), 0.0f, levelBoundaryShrinkTimer);
    PlaceShrinkingBoundary(*boundary); // also if a late message started a shrinking that is already over
    if (levelBoundaryShrinkTimer >= levelBoundaryShrinkDuration)
        StopShrinkingLevelBoundary();
    boundary->Reshape();
    RedrawBoundary();
}
