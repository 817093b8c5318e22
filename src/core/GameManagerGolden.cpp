// Rounds for the golden disc: a player wins by holding it long enough, or by enough kills with it.
// Also counts the crowns of king of the hill.
#include "core/GameManager.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/GoldenTotem.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"

static GoldenTotem* FindTotem()
{
    const Level* level = LevelManager::Instance().level;
    return level ? level->goldenTotem : nullptr;
}

void GameManager::UpdateGoldenDiscScore(Player& player, float playerScore, bool isHoldingGoldenDisc)
{
    if (SettingsManager::Instance().matchType != MatchType::GoldenDisc || gameState != GameState::Playing)
        return;
    if (GoldenTotem* totem = isHoldingGoldenDisc ? FindTotem() : nullptr)
        totem->SetPlayerTime(player, playerScore, goldenGoalScore);
    // Online the server decides who wins.
    if (playerScore >= goldenGoalScore && !ServerConfig::ins.mRemoteMode)
        AddGoldenDiscPoint(player);
}

void GameManager::AddGoldenDiscPoint(Player& winningPlayer)
{
    Scoreboard::Instance().AddPoint(winningPlayer.playerID);
    gameState = GameState::TransitionOut;
    Start(EndGoldenDiscRound(winningPlayer));
    winningPlayer.WinMatch();
    if (GoldenTotem* totem = FindTotem())
        totem->WinRound(winningPlayer);
}

Sequence GameManager::EndGoldenDiscRound(Ref<Player> winningPlayer)
{
    gameState = GameState::TransitionOut;
    events.roundDecided.Raise();
    TimeKeeper::Instance().EndGoldenDiscRound();
    AudioManager::Instance().PlayOneShot("event:/ui/win_golden_skimmerel");
    co_await WaitReal(0.5f);
    while (gameState == GameState::Paused)
        co_await NextFrame();
    CloseVictoryWipe(winningPlayer, 0.33f);
    co_await WaitReal(2.0f);
    while (gameState == GameState::Paused)
        co_await NextFrame();
    PauseRecording(0.0f);
    co_await WaitReal(0.5f);
    while (gameState == GameState::Paused)
        co_await NextFrame();
    EndRound(false);
}

void GameManager::SpawnGoldenDisc(float delay)
{
    spawnGoldenDiscRoutine.Stop();
    spawnGoldenDiscRoutine = Start(SpawnGoldenDiscAfterDelay(delay));
}

Sequence GameManager::SpawnGoldenDiscAfterDelay(float delay)
{
    if (delay > 0.0f)
        co_await Wait(delay);
    ++GoldenDiscTimes;

    bool isOnline = ServerConfig::ins.mRemoteMode;
    LevelManager& levels = LevelManager::Instance();
    Vec3 point(0.0f);
    if (isOnline && levels.level && !levels.level->goldenDiscPositionPoints.empty()) {
        ServerConfig::ins.setRandomSeed(GoldenDiscTimes + 100);
        int marker = Random::Synced().Range(0, int(levels.level->goldenDiscPositionPoints.size()));
        point = ToVec3(levels.level->getGoldenDiscPositionFromId(marker)->Position2D(), Actor::zPos);
    } else {
        constexpr int attempts = 181;
        bool isFound = levels.FindSuitableDiscSpawnPoint(point);
        for (int i = 1; i < attempts && !isFound; ++i) {
            co_await NextFrame();
            while (gameState == GameState::Paused)
                co_await NextFrame();
            isFound = levels.FindSuitableDiscSpawnPoint(point);
        }
        if (!isFound)
            point = AnySpawnPoint();
    }

    if (!isOnline) {
        PlaceGoldenDisc(point, {});
        co_return;
    }
    if (IsGoldenDiscInPlay())
        co_return; // another client has spawned one meanwhile
    // All clients, including this one, place the disc when they receive this message.
    getMyPlayer().SendBrocastMsg(Action::SpawnGoldenDisc{Projectile::getStaticDiscId(), point});
}

static bool IsHeld(const std::vector<Ref<Player>>& players)
{
    return std::any_of(players.begin(), players.end(), [](const Player* player) {
        return player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding;
    });
}

bool GameManager::IsGoldenDiscInPlay() const
{
    return IsHeld(players) || std::any_of(activeDiscs.begin(), activeDiscs.end(), [](Disc* disc) {
               return disc && disc->isGoldenDisc && !disc->IsWayOutOfBounds();
           });
}

// Makes the host spawn a new golden disc when there has been none for some seconds. Usually the client of the
// player who lost the disc does that, but it may leave the match first. Also, if two players pick the disc up
// at the same moment, it can happen that neither keeps it.
void GameManager::ReplaceMissingGoldenDisc()
{
    constexpr float timeout = 4.0f;
    const bool isWatched = ServerConfig::ins.mRemoteMode && IsHost() &&
                           SettingsManager::Instance().matchType == MatchType::GoldenDisc;
    goldenDiscMissingFor =
        isWatched && !IsGoldenDiscInPlay() ? goldenDiscMissingFor + GameClock().delta : 0.0f;
    if (goldenDiscMissingFor < timeout)
        return;
    goldenDiscMissingFor = 0.0f;
    SpawnGoldenDisc(0.0f);
}

Vec3 GameManager::AnySpawnPoint() const
{
    const Level* level = LevelManager::Instance().level;
    if (!level || level->playerSpawnPoints.empty())
        return Vec3(0.0f);
    int index = Random::Synced().Range(0, int(level->playerSpawnPoints.size()) - 1);
    return level->playerSpawnPoints[size_t(index)]->Position();
}

void GameManager::ServerSpawnGoldenDisc(int discId, Vec3 point, Player& sender)
{
    if (!IsFinite(point)) {
        Log::Error("Ignored a golden disc with an invalid position");
        return;
    }
    // Ignore the message if a player holds or claims the disc: then the sender wasn't the last to have it.
    if (IsHeld(players) || std::any_of(players.begin(), players.end(), [](const Player* player) {
            return player->ClaimsOrHoldsGoldenDisc();
        }))
        return;
    for (const Ref<Disc>& old : std::vector(activeDiscs)) // at most one is golden
        if (old && old->isGoldenDisc)
            old->GetPickedUp(true, true);
    // The sender's client simulates the disc; the others show copies.
    if (Disc* disc = PlaceGoldenDisc(point, discId)) {
        disc->serverOwner = sender;
        disc->isRemote = !sender.IsControlledHere();
    }
}

Disc* GameManager::PlaceGoldenDisc(Vec3 point, std::optional<int> discId)
{
    if (!discTemplate)
        return nullptr;
    Disc* disc = ObjectPool::Spawn<Disc>(*discTemplate, point);
    if (discId)
        disc->setDiscId(*discId);
    else
        disc->setDiscId();
    disc->Init(Disc::Launch{.isDropped = true, .isGolden = true});
    activeDiscs.push_back(disc);
    Camera3D::Instance().Shake(0.2f, 0.2f);
    AudioManager::Instance().PlayOneShotAt("event:/powerups/spawn_golden_skimmerel", point);
    return disc;
}

void GameManager::AddKingOfTheHillCrown(int team)
{
    // King of the hill rounds have no end yet, so the crowns are only counted.
    if (team >= 0 && size_t(team) < crowns.size())
        ++crowns[size_t(team)];
}
