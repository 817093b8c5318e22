// The trail of fire or ice that some discs leave. It starts at some distance from the thrower, which is
// longer if they run after the disc, and it has no gaps at any speed.
#include "arena/AudioManager.h"
#include "arena/CellManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "fighters/Actor.h"
#include "throwables/Disc.h"

void Disc::UpdateFireAndIce()
{
    bool willBurst = HasPower(Powerups::MultiDisc) && !isMiniDisc;
    bool mayBurn = HasPower(Powerups::FireDisc) && !HasPower(Powerups::ExplosiveDisc) && !willBurst;
    bool mayFreeze = HasPower(Powerups::SlimeDisc) && !willBurst;
    if (!mayBurn && !mayFreeze)
        return;

    bool isFar = true, begins = false;
    if (owner) {
        Vec2 away = Position2D() - owner->Position2D();
        float chase = glm::dot(Normalized(owner->velocity), Normalized(away)) * glm::length(owner->velocity);
        float threshold = 2.0f * minDistanceFromOwner + 10.0f * chase / owner->speedLimit;
        bool isFlying = movement == Movement::Throwing || movement == Movement::Returning ||
                        movement == Movement::Controlled || orbitIsCharged;
        isFar = glm::length(away) > threshold;
        begins = isFlying && isFar && glm::length(velocity) > 9.0f;
    }
    bool ends = movement == Movement::Dropped || !isFar;

    if (mayBurn) {
        LevelManager* levels = LevelManager::Find();
        bool isDark = levels && levels->level && levels->level->isDarkLevel;
        if (begins && !isDark)
            isBurning = true;
        else if (ends)
            isBurning = false;
    }
    if (mayFreeze) {
        if (begins && !isSliming) {
            isSliming = true;
            iceLoop = AudioManager::PlayLooping("event:/environment/icecell_loop", &gameObject());
        } else if (!begins && ends && isSliming) {
            isSliming = false;
            AudioManager::StopLooping(iceLoop, true);
        }
    }
}

void Disc::MoveProjectile()
{
    Ref<Disc> alive = this;
    Projectile::MoveProjectile();
    if (!alive)
        return;
    float moved = glm::length(moveAmount) * Clock::Step;
    if (HasPower(Powerups::FireDisc))
        fireDistance += moved;
    else if (HasPower(Powerups::SlimeDisc))
        slimeDistance += moved;
    if (isBurning && fireDistance > distanceBetweenFireCells)
        LayCells(true);
    if (isSliming) {
        AudioManager::SetEventInstanceParameter(iceLoop, "velocity",
                                                std::max(0.0f, glm::length(velocity) / speedLimit));
        if (slimeDistance > distanceBetweenSlimeCells)
            LayCells(false);
    }
}

void Disc::LayCells(bool fire)
{
    CellManager* cells = CellManager::Find();
    if (!cells)
        return;
    auto lay = [&](Vec2 place) {
        if (fire)
            cells->RegisterCell(CellManager::CellType::Fire, place, 1.25f, owner, true);
        else
            cells->RegisterCell(CellManager::CellType::Ice, place, 4.0f, owner, true);
    };
    lay(Position2D());
    (fire ? fireDistance : slimeDistance) = 0.0f;
    float moved = glm::length(moveAmount) * Clock::Step, gap = distanceBetweenFireCells;
    if (moved <= 2.0f * gap)
        return;
    Vec2 back = -Normalized(moveAmount);
    for (float behind = gap;; behind += gap) {
        lay(Position2D() + back * behind);
        if (behind >= moved)
            return;
    }
}
