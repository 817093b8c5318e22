// Answers questions about positions: whether they are in bounds or over a pit, and where fighters can
// respawn. Fighters call some of these functions in each physics step. Also opens the rest of the tutorial
// level when all players have hit their levers, or after a time limit.
#include "arena/Hill.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/Switch.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

bool LevelManager::IsInBounds(Vec2 point) const
{
    const Level* currentLevel = level;
    const BoxCollider* boundary = levelBoundary;
    if (!currentLevel || !boundary || currentLevel->allowPlayersOutOfBounds)
        return true;
    Vec2 inside = Flat(boundary->gameObject().WorldPose().ToLocal(ToVec3(point))) - boundary->offset;
    return std::abs(inside.x) < boundary->size.x * 0.5f && std::abs(inside.y) < boundary->size.y * 0.5f;
}

bool LevelManager::IsCloseToBoundaryEdge(Vec2 point) const
{
    const BoxCollider* boundary = levelBoundary;
    if (!boundary)
        return false;
    Vec2 inside = Flat(boundary->gameObject().WorldPose().ToLocal(ToVec3(point))) - boundary->offset;
    constexpr float near = 4.0f;
    return std::abs(inside.x) > boundary->size.x * 0.5f - near ||
           std::abs(inside.y) > boundary->size.y * 0.5f - near;
}

int LevelManager::HazardContactPoints(Vec2 position, float radius, bool includeObstacles) const
{
    constexpr float slant = 0.70710678f;
    // The upper point is farther out: from the camera's angle, a fighter covers part of the pit behind them.
    constexpr std::array<Vec2, 9> ring{Vec2(0.0f, 0.0f),     Vec2(0.0f, 1.25f),   Vec2(slant, slant),
                                       Vec2(1.0f, 0.0f),     Vec2(slant, -slant), Vec2(0.0f, -1.0f),
                                       Vec2(-slant, -slant), Vec2(-1.0f, 0.0f),   Vec2(-slant, slant)};
    int count = 0;
    bool isCentreOff = false;
    for (size_t i = 0; i < ring.size(); ++i) {
        Vec2 sample = hazardCollisionPoints[i] = position + ring[i] * radius;
        if (!Physics::AtPoint(sample, floorLayers)) {
            ++count;
            isCentreOff |= i == 0;
        }
    }
    if (isCentreOff && includeObstacles)
        for (size_t i = 1; i < ring.size(); ++i)
            count += Physics::AtPoint(hazardCollisionPoints[i], Layers::Obstacle) != nullptr;
    return count;
}

bool LevelManager::IsPositionOverHazard(Vec2 position, float radius) const
{
    return HazardContactPoints(position, radius, true) > 8;
}

bool LevelManager::IsPositionTouchingHazard(Vec2 position, float radius, int minContactPoints) const
{
    return HazardContactPoints(position, radius, true) > minContactPoints;
}

bool LevelManager::IsPointOnHazard(Vec2 point) const
{
    return !Physics::AtPoint(point, floorLayers);
}

bool LevelManager::CanIceSpawnAt(Vec2 point) const
{
    return !IsPointOnHazard(point);
}

bool LevelManager::CanFireSpawnAt(Vec2 point) const
{
    return !IsPointOnHazard(point) && !Physics::AtPoint(point, extinguishingLayers);
}

bool LevelManager::IsPositionOffCliff(Vec2 pos) const
{
    const Level* currentLevel = level;
    return currentLevel && currentLevel->isCloudLevel && !Physics::AtPoint(pos, Layers::Water);
}

Vec3 LevelManager::FindRandomPlayerRespawnPoint() const
{
    const GameManager& game = GameManager::Instance();
    const Level* currentLevel = level;
    if (!currentLevel || currentLevel->playerSpawnPoints.empty())
        return {0.0f, 0.0f, Actor::zPos};
    MatchType mode = SettingsManager::Instance().matchType;

    const Disc* goldenDisc = nullptr;
    if (mode == MatchType::GoldenDisc)
        for (const Disc* disc : game.activeDiscs)
            if (!goldenDisc && disc && disc->IsGoldenDisc())
                goldenDisc = disc;
    const Hill* hill = mode == MatchType::KingOfTheHill ? theHill.Get() : nullptr;

    auto& points = currentLevel->playerSpawnPoints;
    const GameObject* chosen = points[size_t(Random::Synced().Range(0, int(points.size()) - 1))];
    float best = -1.0f;
    for (const GameObject* point : points) {
        if (!point || (goldenDisc && glm::distance(point->Position(), goldenDisc->Position()) < 10.0f) ||
            (hill && glm::distance(point->Position(), hill->Position()) < hill->height * 0.5f))
            continue;
        float nearest = std::numeric_limits<float>::max();
        for (const Player* player : game.players) {
            if (player->IsDead())
                continue;
            Vec3 away = player->Position() - point->Position();
            nearest = std::min(nearest, glm::dot(away, away));
        }
        if (nearest > best) {
            best = nearest;
            chosen = point;
        }
    }
    return ToVec3(chosen ? chosen->Position2D() : Vec2(0.0f), Actor::zPos);
}

Vec3 LevelManager::FindNearestRespawnPoint(Vec3 pos) const
{
    Vec2 nearest = Flat(pos);
    float best = std::numeric_limits<float>::max();
    const Level* currentLevel = level;
    for (const GameObject* point :
         currentLevel ? currentLevel->playerSpawnPoints : std::vector<Ref<GameObject>>()) {
        float distance = point ? glm::distance(point->Position(), pos) : best;
        if (distance < best) {
            best = distance;
            nearest = point->Position2D();
        }
    }
    return ToVec3(nearest, Actor::zPos);
}

bool LevelManager::HaveAllHumansCompletedTutorial() const
{
    int completed = 0;
    for (const Player* player : GameManager::Instance().players)
        completed += player->playerType != PlayerType::Bot && player->hasCompletedTutorial;
    return completed >= SettingsManager::Instance().numPlayers;
}

void LevelManager::OnTutorialSwitchFlipped()
{
    if (!level || !HaveAllHumansCompletedTutorial() || ServerConfig::ins.mRemoteMode)
        return;
    for (Switch* lever : level->allSwitches)
        if (lever && lever->isActive)
            lever->ActivateAfterDelay(1.0f);
    for (Player* player : GameManager::Instance().players)
        player->hasCompletedTutorial = true;
}

void LevelManager::OnTutorialSwitchFlippedOpen()
{
    const GameManager& game = GameManager::Instance();
    if (level && game.gameState != GameState::Paused)
        for (Switch* lever : level->allSwitches)
            if (lever && lever->isActive)
                lever->ActivateAfterDelay(0.0f);
    for (Player* player : game.players)
        player->hasCompletedTutorial = true;
}

// Opens the tutorial level after ten seconds, so that nobody has to wait for a player who doesn't find the
// lever.
void LevelManager::RunTutorialClock()
{
    if (GameManager::Instance().gameState == GameState::Paused) // players may be reading the instructions
        return;
    mUseTime = SettingsManager::Instance().IsTeaching() ? 0.0f : mUseTime + GameClock().realDelta;
    if (!level || !level->isTutorialLevel || mUseTime <= 10.0f || HaveAllHumansCompletedTutorial())
        return;
    OnTutorialSwitchFlippedOpen();
    GameManager::Instance().events.lessonEnds.Raise();
}
