// Decides when and where powerups appear, and which ones.
//
// The number of powerups in a match is limited, and the limit grows with each round. At most two appear in a
// round, one after the other, far from the player who has most powerups. Online the server decides when they
// appear, and sends random seeds with which all clients choose the same position and powerup.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Chance.h"
#include "core/EnumExt.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "core/VectorExt.h"
#include "engine/render/RenderWorld.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Powerup.h"
#include "throwables/PowerupKind.h"

namespace {

constexpr size_t maxRemovedKinds = 4; // number of collected kinds that are excluded for a while
constexpr size_t maxPowerupsPerRound = 2;
constexpr int maxAttemptsPerRound = 7;

int FighterCount(int limit)
{
    const SettingsManager& settings = SettingsManager::Instance();
    return std::clamp(settings.numPlayers + settings.numBots, 0, limit);
}

} // namespace

void LevelManager::BuildPossiblePowerups()
{
    const SettingsManager& settings = SettingsManager::Instance();
    constexpr int notInGoldenDisc = Powerups::ShrinkingBounds | Powerups::TeleportDisc |
                                    Powerups::ControlledDisc | Powerups::ExtraDisc |
                                    Powerups::DashThroughWalls | Powerups::MoveFaster;
    int allowed = settings.MatchSettings.availablePowerups;
    if (settings.matchType == MatchType::GoldenDisc)
        allowed &= ~notInGoldenDisc;

    possiblePowerups.clear();
    usefulPowerups.clear();
    removedPowerups.clear();
    for (PowerupType kind : powerupProbabilities)
        if (EnumExt::HasPowerup(allowed, kind))
            possiblePowerups.push_back(kind);
}

void LevelManager::SetPowerupPace()
{
    const SettingsManager& settings = SettingsManager::Instance();
    PowerupSpawnFrequency frequency = settings.MatchSettings.powerupSpawnFrequency;
    bool isGolden = settings.matchType == MatchType::GoldenDisc;
    float fighters = float(std::max(FighterCount(5), 1));

    powerupSpawnDelay = 8.0f / (fighters * 0.5f) * (isGolden ? 4.0f : 1.0f);
    powerupsSpawnedThisRound = 0;
    powerupSpawnAttemptsThisRound = 0;
    timeOfLastPowerupSpawnAttempt = std::numeric_limits<float>::max();

    float grown = float(matchIndex - lastMatchIndexBeforePowerupsSpawn) * 0.35f * float(FighterCount(4));
    powerupsCollectedThreshold = grown;
    if (isGolden)
        powerupsCollectedThreshold =
            float(FighterCount(5)) * 4.0f + (frequency == PowerupSpawnFrequency::Fast ? grown : 0.0f);
    int kinds = int(possiblePowerups.size() + removedPowerups.size());
    powerupsCollectedThreshold *= std::clamp(float(kinds / 10), 0.38f, 1.0f);

    if (frequency == PowerupSpawnFrequency::Slow) {
        powerupsCollectedThreshold *= 0.8f;
        powerupSpawnDelay *= 1.5f;
    } else if (frequency == PowerupSpawnFrequency::Fast) {
        powerupSpawnDelay *= 0.75f;
        powerupsCollectedThreshold *= 1.33f;
        lastMatchIndexBeforePowerupsSpawn = 1;
    }
    Log::Info("Load new level: {0}", matchIndex);
    Log::Info("powerupsCollectedThreshold: {0}, powerupSpawnDelay: {1}", powerupsCollectedThreshold,
              powerupSpawnDelay);
}

// Creates the powerups of a round and prepares their icons in advance, so that the game doesn't stall when
// they appear.
void LevelManager::PreparePowerups()
{
    const Template* prefab = powerupPrefab;
    const bool areAny =
        ServerConfig::ins.mRemoteMode || powerupsCollectedThreshold > float(powerupsCollectedSoFar);
    if (!prefab || !areAny || possiblePowerups.empty())
        return;
    auto& waiting = GameManager::Instance().preparedPowerups;
    std::erase(waiting, nullptr);
    while (waiting.size() < maxPowerupsPerRound)
        waiting.emplace_back(prefab->MakeInactive(nullptr));
    RenderWorld& scene = World::Current().Get<RenderWorld>();
    scene.Preload(*waiting.front());
    for (PowerupType type : possiblePowerups)
        if (const PowerupKind* kind = PowerupKind::Find(type); kind && scene.hasPainter)
            scene.toPreload.sprites.emplace_back(kind->icon);
}

// The first powerup of a round appears earlier than the others, by a third of the usual delay.
void LevelManager::StartSpawningPowerups()
{
    timeOfLastPowerupSpawnAttempt = GetRandomisedTimeOfLastPowerupSpawnAttempt() - powerupSpawnDelay * 0.34;
}

double LevelManager::GetRandomisedTimeOfLastPowerupSpawnAttempt() const
{
    return GameClock().game + powerupSpawnDelay * Random::Synced().Range(0.0f, 0.5f);
}

void LevelManager::RunPowerupClock()
{
    if (Powerup* lying = GameManager::Instance().activePowerup;
        lying && !lying->IsTaken() && !IsAnyPowerupAllowed())
        lying->Shatter(); // it could only contain ShrinkingBounds, which isn't allowed any more
    if (SettingsManager::Instance().MatchSettings.availablePowerups == Powerups::None ||
        GameClock().game - timeOfLastPowerupSpawnAttempt <= powerupSpawnDelay)
        return;
    if (!ServerConfig::ins.mRemoteMode)
        AttemptToSpawnPowerup(false);
    timeOfLastPowerupSpawnAttempt = GetRandomisedTimeOfLastPowerupSpawnAttempt();
}

void LevelManager::AttemptToSpawnPowerup(bool force)
{
    GameManager& game = GameManager::Instance();
    if (force)
        Log::Info("服务器刷新道具");
    else if (powerupsCollectedThreshold <= float(powerupsCollectedSoFar) ||
             int(game.spawnedPowerups.size()) >= maxSpawnedPowerups || !IsAnyPowerupAllowed() ||
             game.OpponentsLeftStandingNow() < 2 || powerupsSpawnedThisRound >= int(maxPowerupsPerRound) ||
             powerupSpawnAttemptsThisRound >= maxAttemptsPerRound)
        return;

    bool areAllFull = std::all_of(game.players.begin(), game.players.end(), [this](const Player* player) {
        return player->powerupHistory.size() >= possiblePowerups.size();
    });
    if (possiblePowerups.size() <= 3 && areAllFull) {
        Log::Info("All possible powerups collected by all players!");
        return;
    }

    const Template* prefab = powerupPrefab;
    if (FindSuitablePowerupSpawnPoint(powerupSpawnPoint) && prefab) {
        if (game.preparedPowerups.empty())
            game.preparedPowerups.emplace_back(prefab->MakeInactive(nullptr));
        GameObject& object = *game.preparedPowerups.back();
        game.preparedPowerups.pop_back();
        object.SetLocalPosition(ToVec3(powerupSpawnPoint));
        object.SetActive(true);
        object.ForgetPastPoses();
        Powerup& powerup = *object.Get<Powerup>();
        powerup.setId();
        game.activePowerup = powerup;
        game.spawnedPowerups.emplace_back(object);
        ++powerupsSpawnedThisRound;
        if (force)
            powerup.power = SelectRandomPower(nullptr, nullptr);
        Log::Info("Spawned powerup!");
    }
    ++powerupSpawnAttemptsThisRound;
}

bool LevelManager::FindSuitablePowerupSpawnPoint(Vec2& point)
{
    point = Vec2(0.0f);
    const Level* currentLevel = level;
    const BoxCollider* boundary = levelBoundary;
    if (!currentLevel)
        return false;
    Random& random = Random::Synced();
    if (ServerConfig::ins.mRemoteMode && !currentLevel->powerupPositionPoints.empty()) {
        random.Seed(ServerConfig::ins.mPowerUpPosSeed);
        const PowerupPosition* marker = currentLevel->getPowerupPositionFromId(
            random.Range(0, int(currentLevel->powerupPositionPoints.size())));
        point = marker ? marker->Position2D() : point;
        return marker;
    }
    const GameObject* playerWithMost = Scoreboard::Instance().GetPlayerWithMostPowerups(true);
    if (!boundary || !playerWithMost)
        return false;

    Vec2 away = Flat(VectorExt::RotatePointAroundPivot(-Normalized(playerWithMost->Position()), Vec3(0.0f),
                                                       -ToEuler(currentLevel->gameObject().Rotation())));
    for (int attempt = 0; attempt < 20; ++attempt) {
        float across = random.Range(3.0f, boundary->size.x * 0.5f - 3.0f);
        float up = random.Range(3.0f, boundary->size.y * 0.5f - 3.0f);
        Vec2 candidate = Flat(boundary->gameObject().WorldPose().Point({away.x * across, away.y * up, 0.0f}));
        if (IsSpawnPointClear(candidate)) {
            point = candidate;
            return true;
        }
    }
    return false;
}

bool LevelManager::IsSpawnPointClear(Vec2 point) const
{
    return HazardContactPoints(point, 3.0f, true) == 0 &&
           !Physics::InCircle(point, 3.0f, powerupSpawnAvoidLayersClose) &&
           !Physics::InCircle(point, 8.0f, powerupSpawnAvoidLayersFar);
}

PowerupType LevelManager::SelectRandomPower(Player* player, Powerup* collectedPowerup)
{
    Random& random = Random::Synced();
    usefulPowerups = possiblePowerups;
    if (usefulPowerups.empty())
        return Powerups::None;
    auto draw = [&random](const PoolVector<PowerupType>& kinds) {
        return random.Range(0, int(kinds.size()));
    };

    if (ServerConfig::ins.mRemoteMode) {
        random.Seed(ServerConfig::ins.mPowerUpTypeSeed);
        PowerupType power = usefulPowerups[size_t(draw(usefulPowerups))];
        random.Seed(ServerConfig::ins.mPowerUpTypeSeed + 1);
        return random.Range(0, 100) < 8 ? Powerups::ReverseInputs : power;
    }

    bool mayShrink = IsShrinkingBoundsPowerupAllowed(collectedPowerup);
    auto isUseless = [&](PowerupType kind) {
        if (kind == Powerups::ShrinkingBounds && !mayShrink)
            return true;
        return player && (player->HasPowerup(kind) ||
                          (kind == Powerups::SlimeDisc && player->HasPowerup(Powerups::FireDisc)) ||
                          (kind == Powerups::ExtraDisc && player->HasDiscs() + player->pendingDiscs > 1));
    };
    PowerupType power = Powerups::None;
    while (power == Powerups::None && !usefulPowerups.empty()) {
        int index = draw(usefulPowerups);
        if (isUseless(usefulPowerups[size_t(index)]))
            usefulPowerups.erase(usefulPowerups.begin() + index);
        else
            power = usefulPowerups[size_t(index)];
    }
    if (power == Powerups::None) {
        // The player can't use any of the possible kinds, but gets one of them anyway. ShrinkingBounds is
        // only among them if it is allowed.
        usefulPowerups = possiblePowerups;
        if (!mayShrink)
            std::erase(usefulPowerups, Powerups::ShrinkingBounds);
        if (usefulPowerups.empty())
            return Powerups::None;
        power = usefulPowerups[size_t(draw(usefulPowerups))];
    }

    const SettingsManager& settings = SettingsManager::Instance();
    float held = player ? float(EnumExt::CountSetFlags(uint64_t(player->activePowerup))) : 0.0f;
    if (!settings.GameOptions.conventionMode &&
        EnumExt::HasPowerup(settings.MatchSettings.availablePowerups, Powerups::ReverseInputs) &&
        Chance::PercentageTrue(5.0f + 0.25f * held))
        return Powerups::ReverseInputs;
    ++powerupsCollectedSoFar;
    return power;
}

bool LevelManager::IsShrinkingBoundsPowerupAllowed(const Powerup* collectedPowerup) const
{
    bool isOnMovingFloor = collectedPowerup && collectedPowerup->gameObject().Parent();
    return SettingsManager::Instance().matchType == MatchType::DeathMatch && !isOnMovingFloor &&
           !isLevelBoundaryShrinking && !GameManager::Instance().suddenDeathStarted;
}

// Whether a powerup can contain anything at the moment. Always true online, where its kind is chosen as it
// appears.
bool LevelManager::IsAnyPowerupAllowed() const
{
    return ServerConfig::ins.mRemoteMode || IsShrinkingBoundsPowerupAllowed(nullptr) ||
           possiblePowerups.size() != 1 || possiblePowerups.front() != Powerups::ShrinkingBounds;
}

void LevelManager::CyclePossiblePowerups(PowerupType power)
{
    if (SettingsManager::Instance().matchType == MatchType::GoldenDisc || possiblePowerups.size() < 5)
        return;
    auto found = std::find(possiblePowerups.begin(), possiblePowerups.end(), power);
    if (found != possiblePowerups.end())
        possiblePowerups.erase(found);
    removedPowerups.push_back(power);
    if (removedPowerups.size() > maxRemovedKinds) {
        possiblePowerups.push_back(removedPowerups.front());
        removedPowerups.erase(removedPowerups.begin());
    }
}
