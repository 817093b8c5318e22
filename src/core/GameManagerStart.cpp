// From the start of a match to the play of a round: creates the players, loads a level, prepares the round,
// and lets the players appear one by one. GameManagerEnd.cpp continues from there.
//
// Waits in game time stop by themselves while the game is paused. After every other wait, a sequence has to
// check for a pause and wait for its end.
#include "core/GameManager.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/CameraFX.h"
#include "arena/GIFRecorder.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/UICircleWipe.h"
#include "bots/PlayerAI.h"
#include "core/Entrant.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/data/Random.h"
#include "fighters/AlertBar.h"
#include "fighters/Player.h"
#include "input/HintBar.h"
#include "input/PlayerInput.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/RoundStart.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/ServerEnums.h"
#include "services/Reporter.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/PowerupBar.h"

namespace {

void HideNames(const std::vector<Ref<Player>>& players, bool hide)
{
    for (Player* player : players)
        if (player->playerName)
            player->playerName->SetActive(!hide);
}

} // namespace

Sequence GameManager::StartMatch(bool rematch, const std::vector<Entrant>& entrants)
{
    if (!ServerConfig::ins.mRemoteMode)
        Reporter::ModeEvent("Points_Enter", Reporter::MatchLabel());

    SettingsManager& settings = SettingsManager::Instance();
    ServerConfig::ins.mServerGameLoadOK = false;
    GoldenDiscTimes = 0;
    goldenDiscMissingFor = 0.0f;
    TimeKeeper::Instance().ResetTimeScale();
    Scoreboard::Instance().matchWinners.clear();
    Scoreboard::Instance().matchScores.clear(); // otherwise a new fighter could wear the last leader's crown
    settings.tieBreaker = false;
    matchTimer = 0.0f;

    if (rematch)
        ResetPlayers();
    else
        CreatePlayers(entrants);
    if (players.empty())
        co_return;

    if (settings.matchType == MatchType::GoldenDisc)
        settings.SetupGoldenDisc();
    else if (settings.matchType == MatchType::KingOfTheHill)
        settings.SetupKingOfTheHill();
    Scoreboard::Instance().InitMatchScores();
    events.matchBegins.Raise();
    if (rematch)
        LevelManager::Instance().powerupsCollectedSoFar = 0; // a rematch continues the playlist
    else
        LevelManager::Instance().BuildMatchPlaylist(false);

    co_await LoadNextRound();
    if (gameState != GameState::Loading) // loading was aborted
        co_return;
    AudioManager::Instance().PlayGameplayMusic();
    StartRound(rematch);
}

void GameManager::ResetPlayers()
{
    for (Player* player : players) {
        player->gameObject().SetActive(true);
        player->Init(Player::Entry::Match);
        player->DisableActor(); // otherwise it would touch things in the next level before it is placed
        player->WipeMetadata();
    }
}

void GameManager::CreatePlayers(const std::vector<Entrant>& entrants)
{
    for (const Entrant& entrant : entrants)
        CreatePlayer(entrant);
    if (players.empty())
        Log::Error("The match can't start: it has no players");
    else
        Listen();
}

Sequence GameManager::LoadNextRound()
{
    ConfigDyncmicClient::ins.ADBannerClose = false;
    gameState = GameState::Loading;
    int map = 0;
    do { // repeat if the other clients went on to the next level while this one loaded
        map = ServerConfig::ins.mMapId;
        co_await LevelManager::Instance().LoadNewLevel();
    } while (!IsLoadingAborted() && map != ServerConfig::ins.mMapId);
    if (gameState == GameState::Loading)
        co_await PrepareRound();
}

// Whether loading has to stop, because the game is being reset or the match was left. A reset waits until
// this has set the state to Menu.
bool GameManager::IsLoadingAborted()
{
    if (abortLoading) {
        gameState = GameState::Menu;
        Log::Info("Aborted loading here");
    }
    return gameState != GameState::Loading;
}

Sequence GameManager::PrepareRound()
{
    LevelManager& levels = LevelManager::Instance();
    SettingsManager& settings = SettingsManager::Instance();
    bool isOnline = ServerConfig::ins.mRemoteMode;

    if (isOnline) {
        // The round starts when all clients have loaded it. It may already have started without this one.
        ServerConfig::ins.mServerGameLoadOK =
            ServerConfig::ins.mServerGameState == int(ServerGameState::InGame);
        RoundStart::Reset();
    }
    if (FilterObj)
        FilterObj->SetActive(true);
    suddenDeathStarted = false;
    roundTimer = 0.0f;
    lastGoldenPlayer = nullptr;
    goldenGoalScore = settings.goalTimeStart;
    crowns = {};
    if (IsLoadingAborted())
        co_return;

    spawnPointOffset = isOnline ? 0 : Random::Synced().Range(0, 2);
    co_await levels.InitNewLevel(spawnPointOffset);
    if (IsLoadingAborted())
        co_return;

    PlacePlayers();
    levels.StartMovingObjects();
    ++Scoreboard::Instance().roundNumber;
    isRoundOpen = true;
    CameraFX::Instance().ResetCamera();
    events.arenaReady.Raise();
    if (victoryCircleWipe)
        victoryCircleWipe->Reset();
}

void GameManager::PlacePlayers()
{
    // Spawn points in the order of use, for each team, so that both start in their own half of the arena.
    static constexpr int teamSpawns[2][6] = {{0, 1, 4, 5, 3, 2}, {2, 3, 5, 4, 1, 0}};

    const SettingsManager& settings = SettingsManager::Instance();
    static const std::vector<Ref<GameObject>> none;
    const Level* level = LevelManager::Instance().level;
    const std::vector<Ref<GameObject>>& points = level ? level->playerSpawnPoints : none;
    if (points.empty())
        Log::Error("The level has no spawn points, so all players start in its middle");

    int teamA = Random::Synced().Range(Teams::One, Teams::Two + 1);
    int nextIndex = 0, placed = 0;
    int placedOfTeam[2] = {0, 0};
    const auto takesPart = [&settings](const Player* player) {
        return !settings.tieBreaker || Scoreboard::Instance().IsMatchWinner(*player);
    };
    const bool areTwo = std::count_if(players.begin(), players.end(), takesPart) == 2;

    for (size_t i = 0; i < players.size(); ++i) {
        Player* player = players[i];
        if (!takesPart(player)) {
            player->actorState = Actor::ActorState::Dead;
            player->DisableColliders();
            player->gameObject().SetActive(false);
            continue;
        }

        int index = nextIndex;
        if (areTwo && points.size() >= 4)
            index = spawnPointOffset + 2 * placed;
        if (settings.teamMatch && points.size() >= 6) {
            int side = player->team == teamA ? 0 : 1;
            if (placedOfTeam[side] < 6)
                index = teamSpawns[side][placedOfTeam[side]];
            ++placedOfTeam[side];
        }
        if (ServerConfig::ins.mRemoteMode && player->userInfo)
            index = player->userInfo->RoomIndex;
        if (!points.empty() && (index < 0 || size_t(index) >= points.size())) {
            Log::Error("spawnIndex is greater than spawn point count!");
            index = 0;
        }
        nextIndex = index + 1;
        ++placed;

        PlacePlayer(*player, points.empty() ? nullptr : points[size_t(index)].Get());
        if (i < hintBars.size())
            hintBars[i]->Init(*player);
        if (player->playerInput)
            player->playerInput->Init(i < hintBars.size() ? hintBars[i].Get() : nullptr);
        if (i < alertBars.size())
            alertBars[i]->Init(*player);
        if (auto* bot = player->Get<PlayerAI>())
            bot->Init();
    }
    DecideWhoIsHitFirst();
}

// If two fighters hit each other in the same physics step, the one whose contact is handled first dies, and
// can't hit back. Contacts are handled in the order in which the volumes were enabled. So this reverses the
// order in every second round, or the last player in the list would win more matches.
void GameManager::DecideWhoIsHitFirst()
{
    if (Scoreboard::Instance().roundNumber % 2 == 0)
        return;
    for (size_t i = players.size(); i-- > 0;)
        if (Collider* volume = players[i]->damageCollider; volume->IsEnabled()) {
            volume->SetEnabled(false);
            volume->SetEnabled(true);
        }
}

void GameManager::PlacePlayer(Player& player, GameObject* spawnPoint)
{
    player.gameObject().SetParent(nullptr);
    player.gameObject().SetActive(true);
    player.SetPosition(ToVec3(spawnPoint ? spawnPoint->Position2D() : Vec2(0.0f), Actor::zPos));
    player.playerSpawnPoint = spawnPoint;
    player.gameObject().ForgetPastPoses();
    player.Init(Scoreboard::Instance().roundNumber == 0 ? Player::Entry::Match : Player::Entry::Round);
    player.isFocus = true;
}

void GameManager::StartRound(bool rematch)
{
    gameState = GameState::TransitionIn;
    Start(StartRoundSequence(rematch));
}

// Waits until all clients have loaded the round, because it starts for all at the same time.
Sequence GameManager::WaitForOthers()
{
    const bool& areReady = ServerConfig::ins.mServerGameLoadOK;
    const double messageDue = GameClock().real + 1.0;
    while (!areReady && GameClock().real < messageDue)
        co_await NextFrame();
    if (!areReady)
        co_await RaiseAndWait(events.othersStillLoading);
    while (!areReady)
        co_await NextFrame();
}

// Asks the server how long the round has been running, since its first message may have been delayed, or have
// waited while the phone slept.
Sequence GameManager::SyncRoundStart()
{
    constexpr int questions = 3;
    const auto isOpening = [this] {
        return gameState == GameState::TransitionIn &&
               ServerConfig::ins.mServerGameState == int(ServerGameState::InGame);
    };
    for (int i = 0; i < questions && isOpening(); ++i) {
        RoundStart::RequestRunningTime();
        while (!RoundStart::HasReply() && isOpening())
            co_await NextFrame();
    }
}

Sequence GameManager::StartRoundSequence(bool rematch)
{
    SettingsManager& settings = SettingsManager::Instance();
    LevelManager& levels = LevelManager::Instance();
    bool isOnline = ServerConfig::ins.mRemoteMode;
    bool isDemo = settings.showcaseMode || settings.trailerMode;

    if (isOnline) {
        if (transitionCircleWipe)
            transitionCircleWipe->Cover(); // it is still open before the first round
        co_await WaitForOthers();
        Start(SyncRoundStart());
        HideNames(players, false);
    }
    const double opensAt = openingWaitEnds = GameClock().game;
    if (transitionCircleWipe)
        Start(transitionCircleWipe->TransitionOut());
    AudioManager::Instance().SetGameplayMusicState(AudioManager::GameplayMusicState::Match);
    co_await WaitInOpening(0.1f);

    Camera3D::Instance().AddAllSceneryToCamera();
    co_await SpawnPlayers();

    if (isDemo) {
        TimeKeeper::Instance().PauseTime();
        co_await WaitReal(1.0f);
        while (gameState == GameState::Paused)
            co_await NextFrame();
        TimeKeeper::Instance().UnPauseTime();
        openingWaitEnds = GameClock().game; // otherwise the next wait would make up for this second
    }
    co_await RaiseAndWait(events.roundOpens);

    gameState = GameState::Playing;
    // The round may already be running for the others, if this client got the message late, slept, or took
    // too long to load. Then it has to catch up.
    if (isOnline) {
        const double sinceStart = GameClock().real - RoundStart::EstimatedTime();
        roundTimer = float(std::max(sinceStart - (openingWaitEnds - opensAt), 0.0));
        levels.levelBoundaryShrinkTimer += roundTimer; // the arena may already be shrinking
    }
    HideNames(players, true);
    // Reports this client as present: until then, other clients decide whether its fighters are hit.
    for (Player* player : players)
        if (isOnline && player->userInfo && player->IsControlledHere())
            LoginHelper::SendSwitchFouces(player->userInfo->UserID, 1);
    for (Player* player : players)
        if (!settings.tieBreaker || Scoreboard::Instance().IsMatchWinner(*player))
            player->Go();
    for (PowerupBar* bar : powerupBars)
        bar->HideBar(0.2f);
    if (settings.GameOptions.recordReplays && gifRecorder)
        gifRecorder->StartRecording();
    if (settings.matchType == MatchType::GoldenDisc && IsControlHost())
        SpawnGoldenDisc(0.25f);

    bool isTutorial = levels.level && levels.level->isTutorialLevel;
    bool isFirstLevel = !rematch && !settings.MatchSettings.includeTutorial && levels.matchIndex == 1;
    if (!settings.IsTeaching() && settings.GameOptions.showButtonHints && !isDemo &&
        (isTutorial || isFirstLevel)) {
        co_await Wait(0.3f);
        co_await RaiseAndWait(events.instructionsNeeded);
    }

    levels.StartSpawningPowerups();
    Camera3D::Instance().fieldOfView = 14.0f;
    Camera3D::Instance().ResetFOV(0.15f);

    co_await RaiseAndWait(events.playBegins);
    if (isOnline && ServerConfig::ins.mGameOver)
        CheckGameSettle();
    Reporter::ModeEvent("Points_Stage_Entry", Reporter::MatchLabel());
}

// Waits, but shorter by as much as the opening's last wait has ended late, which is up to a frame. Otherwise
// the opening would last longer on slow machines, and online their players would start to fight late.
Sequence GameManager::WaitInOpening(float gameSeconds)
{
    openingWaitEnds += double(std::max(gameSeconds, Clock::Step)); // a wait of 0 s takes a frame, too
    co_await Wait(float(openingWaitEnds - GameClock().game));
}

Sequence GameManager::SpawnPlayers()
{
    // The leader of the match appears first.
    Player* leader = nullptr;
    if (!SettingsManager::Instance().teamMatch) {
        auto leads = [](Player* player) { return Scoreboard::Instance().IsLeadingPlayer(*player); };
        auto found = std::find_if(players.begin(), players.end(), leads);
        leader = found == players.end() ? nullptr : found->Get();
    }
    if (leader)
        co_await SpawnPlayer(leader);
    for (size_t i = 0; i < players.size(); ++i)
        if (players[i] != leader)
            co_await SpawnPlayer(players[i]);
}
