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
#include "fighters/Hat.h"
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
#include "throwables/Powerup.h"
#include "throwables/PowerupBar.h"
#include "throwables/VFXRico.h"

COMPONENT(GameManager)

GameManager::GameManager() = default;
GameManager::~GameManager() = default;

void GameManager::OnCreated()
{
    activeExplosives.reserve(128);
}

void GameManager::OnStart()
{
    // With the start-up scene there, its sequence calls Setup.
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
    SettingsManager::Instance().LoadUnlockedItems(); // before a match's end stores them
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
        MissGoldenDisc();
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

// A round that lasts too long ends in an arena that shrinks.
void GameManager::RunSuddenDeath()
{
    SettingsManager& settings = SettingsManager::Instance();
    LevelManager& levels = LevelManager::Instance();
    // Online it is the same for all, also for a phone that stalls.
    roundTimer += ServerConfig::ins.mRemoteMode ? GameClock().realDelta : GameClock().delta;

    bool isDue = roundTimer > settings.MatchSettings.suddenDeathTime && !suddenDeathStarted &&
                 settings.matchType == MatchType::DeathMatch && levels.level &&
                 !levels.level->isTutorialLevel && !levels.isLevelBoundaryShrinking;
    if (isDue && OpponentsLeftStandingNow() >= 2) {
        suddenDeathStarted = true;
        // Online the server says when and where.
        if (!ServerConfig::ins.mRemoteMode)
            levels.StartShrinkingLevelBoundary(Deep(levels.GetRandomPointInLevelBounds(false)), true,
                                               nullptr);
    }
    if (levels.isLevelBoundaryShrinking && OpponentsLeftStandingNow() <= 1)
        levels.StopShrinkingLevelBoundary();
}

// "Start" on a free controller takes over a bot, unless they play for whoever looks.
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
    // Both the pause menu and the instructions end a pause: the second one finds nothing to do.
    if (ServerConfig::ins.mRemoteMode || gameState != GameState::Paused)
        return;
    gameState = lastState;
    TimeKeeper::Instance().UnPauseTime();
    UnPauseRecording();
}

Sequence GameManager::Show(const Event<Interludes&>& moment)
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
           SettingsManager::Instance().teamMatch && ServerConfig::ins.mMatchType == 0;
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
    // Whoever leaves the match in a pause ends that, too.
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
