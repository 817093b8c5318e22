#include "core/GameManager.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/DecalManager.h"
#include "arena/GIFRecorder.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "arena/UICircleWipe.h"
#include "bots/PlayerAI.h"
#include "core/Roster.h"
#include "core/TimeKeeper.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Canvas.h"
#include "fighters/AlertBar.h"
#include "fighters/Player.h"
#include "input/HintBar.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "settings/DataManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/PowerupBar.h"

COMPONENT(GameManager)

GameManager::GameManager() = default;
GameManager::~GameManager() = default;

void GameManager::OnCreated()
{
    activeExplosives.reserve(128);
}

void GameManager::OnStart()
{
    // If there is a start-up scene, it calls Setup.
    if (World::Current().FindScene("LoadingScene"))
        return;
    if (!SettingsManager::Exists())
        gameObject().Add<SettingsManager>();
    if (!DataManager::Exists())
        gameObject().Add<DataManager>();
    if (!AudioManager::Exists())
        gameObject().Add<AudioManager>();
    Start(DelayedStart());
}

Sequence GameManager::DelayedStart()
{
    DataManager::Instance().LoadPlatformData();
    SettingsManager::Instance().LoadOptions();
    SettingsManager::Instance().LoadUnlockedItems(); // must be loaded before the end of a match saves them
    Setup();
    co_await NextFrame();
    events.gameReady.Raise();
}

void GameManager::Setup()
{
    DecalManager::Instance().Setup();
    ParticleManager::Instance().Setup();
    if (!testMode)
        gifRecorder = Camera3D::Instance().Get<GIFRecorder>();

    SettingsManager& settings = SettingsManager::Instance();
    if (levelNumberCanvas && !settings.trailerMode)
        levelNumberCanvas->SetEnabled(false);

    if (UIGameplay) {
        for (PowerupBar* bar : UIGameplay->GetAllInChildren<PowerupBar>(true)) {
            bar->SetIsDisplayed(false);
            powerupBars.push_back(bar);
        }
        for (HintBar* bar : UIGameplay->GetAllInChildren<HintBar>(true))
            hintBars.push_back(bar);
        for (AlertBar* bar : UIGameplay->GetAllInChildren<AlertBar>(true))
            alertBars.push_back(bar);
    }

    settings.ApplySoundOptions();
    settings.ApplyControllerOptions();
    settings.ApplyKeyBindings();
    CreatePools();
    if (victoryCircleWipe)
        victoryCircleWipe->Reset();
    if (transitionCircleWipe)
        transitionCircleWipe->Reset();
    canPlatformSaveGifs = true;
}

void GameManager::OnFrame()
{
    if (SettingsManager::Instance().debugMode)
        RunDevelopersKeys();
    if (gameState == GameState::Playing) {
        RunSuddenDeath();
        ReplaceMissingGoldenDisc();
    }
    if (IsInPlay())
        ListenForPlayers();
}

bool GameManager::IsInPlay()
{
    const GameState state = Instance().gameState;
    return state == GameState::Playing || state == GameState::TransitionIn ||
           state == GameState::TransitionOut;
}

void GameManager::RunDevelopersKeys()
{
    InputMapping& input = World::Current().Get<InputMapping>();
    if (input.WasKeyPressed(Key::H)) {
        Log::Info("Unlocking all hats...");
        int count = 0;
        while (Roster::Instance().UnlockHat())
            ++count;
        Log::Info("Unlocked {0} hats", count);
    }
    if (input.WasKeyPressed(Key::PageDown)) {
        Log::Info("Saving unlocked items to disk...");
        SettingsManager::Instance().SaveUnlockedItems();
    }
    SettingsManager::Instance().matchScoreGoal = 1;
}

// Starts sudden death when a round lasts too long: the arena shrinks.
void GameManager::RunSuddenDeath()
{
    SettingsManager& settings = SettingsManager::Instance();
    LevelManager& levels = LevelManager::Instance();
    // Online this counts real time, so that it is the same on all clients, even on one that stalls.
    roundTimer += ServerConfig::ins.mRemoteMode ? GameClock().realDelta : GameClock().delta;

    bool isDue = roundTimer > settings.MatchSettings.suddenDeathTime && !suddenDeathStarted &&
                 settings.matchType == MatchType::DeathMatch && levels.level &&
                 !levels.level->isTutorialLevel && !levels.isLevelBoundaryShrinking;
    if (isDue && OpponentsLeftStandingNow() >= 2) {
        suddenDeathStarted = true;
        // Online the server starts it: see FinalActionStart.
        if (!ServerConfig::ins.mRemoteMode)
            levels.StartShrinkingLevelBoundary(ToVec3(levels.GetRandomPointInLevelBounds(false)), true,
                                               nullptr);
    }
    if (levels.isLevelBoundaryShrinking && OpponentsLeftStandingNow() <= 1)
        levels.StopShrinkingLevelBoundary();
}

// Lets somebody join the match with a controller that nobody uses yet: its "Start" button takes over a bot.
// Not possible in demo matches.
void GameManager::ListenForPlayers()
{
    const SettingsManager& settings = SettingsManager::Instance();
    if (settings.showcaseMode || settings.numBots < 1 || gameState != GameState::Playing)
        return;
    for (const InputPlayer& inputPlayer : World::Current().Get<InputMapping>().Players()) {
        if (!inputPlayer.GetButtonDown("Start") || IsInputPlayerAlreadyAssigned(inputPlayer))
            continue;
        if (PlayerAI* bot = FindAvailableAI()) {
            Start(TakeOverAI(bot, inputPlayer.id));
            break;
        }
    }
}

void GameManager::Pause()
{
    if (ServerConfig::ins.mRemoteMode || gameState == GameState::Paused)
        return;
    PauseRecording(0.0f);
    lastState = gameState;
    gameState = GameState::Paused;
    TimeKeeper::Instance().PauseTime();
}

void GameManager::Unpause()
{
    // The pause menu and the instructions both call this at the end of a pause. The second call does nothing.
    if (ServerConfig::ins.mRemoteMode || gameState != GameState::Paused)
        return;
    gameState = lastState;
    TimeKeeper::Instance().UnPauseTime();
    UnPauseRecording();
}

Sequence GameManager::RaiseAndWait(const Event<Interludes&>& moment)
{
    Interludes shown;
    moment.Raise(shown);
    for (Sequence& each : shown)
        co_await std::move(each);
}

bool GameManager::DoesPlayerHaveValidJoystick(InputPlayer* inputPlayer) const
{
    if (!inputPlayer || inputPlayer->pads.empty())
        return false;
    const Pad* pad = World::Current().Get<InputMapping>().FindPad(inputPlayer->pads.front());
    if (pad && !pad->guid.empty())
        return true;
    Log::Info("Unknown controller detected");
    inputPlayer->pads.clear();
    return false;
}

bool GameManager::GetButtonDownAllPlayers(std::string_view actionName) const
{
    auto& players = World::Current().Get<InputMapping>().Players();
    return std::any_of(players.begin(), players.end(),
                       [&](const InputPlayer& player) { return player.GetButtonDown(actionName); });
}

float GameManager::GetAxisAllPlayers(std::string_view actionName) const
{
    for (const InputPlayer& player : World::Current().Get<InputMapping>().Players())
        if (float value = player.GetAxis(actionName); std::abs(value) > 0.1f)
            return value;
    return 0.0f;
}

bool GameManager::IsHost() const
{
    const PlayerManager& room = PlayerManager::Instance();
    int64_t host = ServerConfig::ins.mHostUserId;
    return host == -1 ? room.checkmyPlayerRoomIdIsMax() : room.checkPlayerIsMe(host);
}

bool GameManager::IsControlHost() const
{
    return !ServerConfig::ins.mRemoteMode || IsHost();
}

bool GameManager::GetOpenPowerSelect() const
{
    return ServerConfig::ins.mRemoteMode && ConfigDyncmicClient::ins.isOpenPowerSelect &&
           SettingsManager::Instance().teamMatch && ServerConfig::ins.mMatchType == MatchmakingType::Normal;
}

void GameManager::PauseRecording(float delay)
{
    if (!SettingsManager::Instance().GameOptions.recordReplays || !gifRecorder)
        return;
    pauseRecordingRoutine.Stop();
    if (delay <= 0.0f)
        gifRecorder->PauseRecording();
    else
        pauseRecordingRoutine = Start(PauseRecordingLater(delay));
}

Sequence GameManager::PauseRecordingLater(float delay)
{
    co_await WaitReal(delay);
    if (gifRecorder)
        gifRecorder->PauseRecording();
}

void GameManager::UnPauseRecording()
{
    // Leaving a match from the pause menu also ends the pause, but there is nothing left to record.
    if (!SettingsManager::Instance().GameOptions.recordReplays || !gifRecorder || !isRoundOpen)
        return;
    pauseRecordingRoutine.Stop();
    gifRecorder->UnPauseRecording();
}

void GameManager::PauseAndBakeRecording()
{
    if (!gifRecorder)
        return;
    gifRecorder->PauseRecording();
    gifRecorder->SaveRecordingToDisk();
}
