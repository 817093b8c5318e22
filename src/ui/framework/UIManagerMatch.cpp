// The part of UIManager that starts, pauses and leaves matches, runs demo matches, and reacts when the server
// or the connection to it is gone.
#include "arena/AudioManager.h"
#include "arena/CameraFX.h"
#include "arena/LevelManager.h"
#include "arena/UICircleWipe.h"
#include "core/Entrant.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/input/TextInput.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Touches.h"
#include "fighters/Player.h"
#include "input/LocalController.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/RunForever.h"
#include "online/ServerConfig.h"
#include "services/Reporter.h"
#include "settings/DataManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UILoadingOverlay.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuTips.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIMenuSplash.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/widgets/UIEventSystemPlayerSwapper.h"

namespace {

// Whether somebody touches the screen, walks or types, or has pressed any key or button.
bool IsAnyoneActive()
{
    World& world = World::Current();
    const InputPlayer& anyone = world.Get<InputMapping>().SystemPlayer();
    return !world.Get<Touches>().Held().empty() || world.Get<TextInput>().HasNewInput() ||
           anyone.GetAnyButtonDown() || anyone.GetAxis(SettingsManager::Action_ID_MoveHorizontal) != 0.0f ||
           anyone.GetAxis(SettingsManager::Action_ID_MoveVertical) != 0.0f;
}

// Whether the people who play here can only watch until the next round.
bool AreAllPlayersDead()
{
    const auto& players = GameManager::Instance().players;
    return GameManager::IsInPlay() && std::none_of(players.begin(), players.end(), [](const Player* player) {
               return player->IsPlayedHere() && player->IsAlive() && player->gameObject().IsActive();
           });
}

// Returns the player who presses "Start" while their fighter is inactive, for example in a tie-breaker
// between other players. Null if there is none. Active fighters react to "Start" themselves.
InputPlayer* InactivePlayerPressingStart()
{
    for (const Player* player : GameManager::Instance().players) {
        const auto* device = player->gameObject().IsActive() ? nullptr : player->Get<LocalController>();
        InputPlayer* buttons = device ? device->inputPlayer() : nullptr;
        if (buttons && buttons->GetButtonDown(SettingsManager::Action_ID_Start))
            return buttons;
    }
    return nullptr;
}

// Opens the pause menu as soon as the round has opened. `driver` is the id of the player who asked for it.
Sequence PauseOnceOpen(int driver)
{
    co_await Until([] { return GameManager::Instance().gameState != GameState::TransitionIn; });
    UIManager::Instance().Pause(World::Current().Get<InputMapping>().Find(driver));
}

} // namespace

SequenceHandle UIManager::WaitForMatchStartThenClose(GameObject* button, bool rematch)
{
    matchStart.Stop();
    return matchStart = Start(StartMatch(button, rematch));
}

Sequence UIManager::StartMatch(Ref<GameObject> button, bool rematch)
{
    ServerConfig::ins.mGameRounds = 0;
    if (uiLoadingOverlay && !rematch)
        co_await uiLoadingOverlay->TransitionIn(button, true);
    std::vector<Entrant> entrants;
    if (auto* lobby = rematch ? nullptr : GetMenu<UIMenuLobby>(MenuType::Lobby))
        entrants = lobby->Entrants();
    GameManager& game = GameManager::Instance();
    co_await game.StartMatch(rematch, entrants);
    if (game.gameState != GameState::Menu) { // otherwise it failed to start, and the menus stay open
        if (showcaseOverlay)
            showcaseOverlay->SetActive(SettingsManager::Instance().showcaseMode);
        PopAllMenus();
        CloseOverlays();
    } else {
        SettingsManager::Instance().showcaseMode = false; // the next match needn't be a demo match
    }
    if (uiLoadingOverlay)
        uiLoadingOverlay->Reset();
}

// Notices stay open until the player has read them. A question is closed along with its menu.
void UIManager::CloseOverlays()
{
    const auto isNotice = [](UIMenuBase& menu) {
        const auto* toast = As<UIMenuToast>(&menu);
        return toast ? !toast->IsQuestion() : menu.MenuID == MenuType::Tips || menu.MenuID == MenuType::Alert;
    };
    auto overlays = menuOverlays;
    for (UIMenuBase* menu : overlays)
        if (menu && !isNotice(*menu))
            RemoveOverlayMenu(menu, false);
}

void UIManager::QuitMatch(bool isExit, int typeId)
{
    GameManager& game = GameManager::Instance();
    if (isExit && typeId == 1)
        ReportExit();
    matchStart.Stop();
    SettingsManager::Instance().showcaseMode = false; // demo matches can be left with the pause menu, too
    if (showcaseOverlay)
        showcaseOverlay->SetActive(false);
    ServerConfig::ins.ExitGame();
    PlayerManager::Instance().ClearPlayer();
    game.StopAllSequences();
    AudioManager::Instance().StopGameplayMusic();
    AudioManager::Instance().PlayMenuMusic(false);
    LevelManager::Instance().StopAllSequences();
    game.ExitMatch();
    game.CleanUpPlayers();
    if (auto* scores = As<UIMenuRoundEnd>(FindMenu(MenuType::RoundEnd)))
        scores->ResetScores();
    PopAllMenus();
    RemoveAllOverlayMenu(true);
    Unpause();
    game.gameState = GameState::Menu;

    // A transition may have covered the screen when the match was left.
    for (UICircleWipe* wipe : {game.transitionCircleWipe.Get(), game.victoryCircleWipe.Get()})
        if (wipe)
            wipe->Reset();
    Show(screenTransitionCanvas, false);
    if (uiLoadingOverlay)
        uiLoadingOverlay->Reset();

    auto* lobby = GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (!lobby)
        return;
    if (!isExit)
        lobby->Clear();
    PushMenu(*lobby, true);
    lobby->ResetAllPlayers();
    lobby->ReturnToRoom();
}

void UIManager::ResetGame()
{
    GameManager& game = GameManager::Instance();
    if (game.gameState != GameState::Loading)
        return CompleteResetGame();
    game.abortLoading = true;
    Start(ResetAfterLoading());
}

Sequence UIManager::ResetAfterLoading()
{
    // Loading checks abortLoading after each step.
    GameManager& game = GameManager::Instance();
    while (game.abortLoading && game.gameState == GameState::Loading)
        co_await NextFrame();
    game.abortLoading = false;
    CompleteResetGame();
}

void UIManager::CompleteResetGame()
{
    GameManager& game = GameManager::Instance();
    SettingsManager& settings = SettingsManager::Instance();
    LevelManager::Instance().StopAllSequences();
    game.ExitMatch();
    game.CleanUpPlayers();
    PopAllMenus();
    CloseOverlays();
    if (uiLoadingOverlay)
        uiLoadingOverlay->Reset();
    game.Unpause();
    game.gameState = GameState::Menu;

    DataManager::Instance().LoadPlatformData();
    settings.LoadSystemLanguage();
    settings.ApplySoundOptions();
    settings.ApplyGraphicsOptions();
    settings.ApplyControllerOptions();
    Init();
    game.StopAllSequences();
}

void UIManager::ReportExit() const
{
    const ServerConfig& server = ServerConfig::ins;
    const std::string event = server.mEvent + "Points_Leave";
    const char* mode = Reporter::MatchLabel();
    Reporter::Event(event, mode);
    Reporter::Event(event, "Scores", std::to_string(server.mGameRounds));
    Reporter::Event(event, "Rank", std::to_string(server.mGameRank));
    if (PlayerManager::Instance().IsTeamGame())
        Reporter::Event(server.mEvent + "Points_TeamLeave", mode);
    if (server.mTeachLevel)
        Reporter::Event("Guide_Quit");
}

// Whether a menu can be opened over the match. Not while an online round opens: it doesn't wait for the menu,
// and its titles and touch controls would cover it.
bool UIManager::CanOpenOverMatch() const
{
    return ServerConfig::ins.mRemoteMode ? GameManager::IsPlaying() : GameManager::IsInPlay();
}

void UIManager::Pause(InputPlayer* drivingPlayer)
{
    const UIMenuBase* pause = FindMenu(MenuType::Pause);
    if (ServerConfig::ins.mRemoteMode && GameManager::Instance().gameState == GameState::TransitionIn)
        Start(PauseOnceOpen(drivingPlayer ? drivingPlayer->id : -1));
    if (!CanOpenOverMatch() || IsMenu(pause) || GameManager::Instance().gameState == GameState::Paused)
        return;
    AudioManager::Instance().SetMusicFilter(true);
    GameManager::Instance().Pause();
    CameraFX::Instance().Blur();
    AudioManager::PlayOneShot("event:/ui/show");
    if (eventSystemPlayerSwapper)
        eventSystemPlayerSwapper->AssignSpecificPlayerToEventSystem(drivingPlayer);
    if (UIMenuBase* menu = GetMenu(MenuType::Pause))
        PushMenu(*menu, true);
    // The player may leave the match. Prepares only what the lobby shows first: the rest would remove
    // pictures from the atlas that the fight still needs.
    if (const auto* lobby = As<UIMenuLobby>(FindMenu(MenuType::Lobby)))
        World::Current().Get<RenderWorld>().Preload(*lobby->mainView);
    IgnorePressesIfShared();
}

// Ignores presses for a moment if several people may be holding a device. The others may not have seen the
// new menu yet: they still fight, or want to join.
void UIManager::IgnorePressesIfShared() const
{
    World& world = World::Current();
    const std::vector<InputPlayer>& players = world.Get<InputMapping>().Players();
    if (SettingsManager::Instance().numPlayers > 1 ||
        std::any_of(players.begin() + 1, players.end(),
                    [](const InputPlayer& other) { return !other.pads.empty(); }))
        world.Get<Touches>().IgnorePresses(unexpectedMenuDelay);
}

void UIManager::Unpause()
{
    AudioManager::Instance().SetMusicFilter(false);
    GameManager::Instance().Unpause();
    CameraFX::Instance().UnBlur();
    AssignAllPlayersToEventSystem();
}

void UIManager::ClosePause()
{
    const auto isCovered = [this] {
        return IsMenu(FindMenu(MenuType::Pause)) || IsMenu(FindMenu(MenuType::Instructions));
    };
    if (!isCovered())
        return;
    while (isCovered())
        PopMenu(true);
    Unpause();
}

// Passes "back" on to the current menu. During play it opens the pause menu. Any press ends a demo match.
void UIManager::ListenForBack()
{
    const SettingsManager& settings = SettingsManager::Instance();
    InputMapping& input = World::Current().Get<InputMapping>();
    const Touches& touches = World::Current().Get<Touches>();
    if (settings.showcaseMode && GameManager::Instance().gameState != GameState::Paused) {
        if (IsAnyoneActive())
            ExitShowcase();
        return;
    }
    if (AreKeysForPlay()) { // only Escape: other keys for "back" control fighters
        InputPlayer* inactivePlayer = InactivePlayerPressingStart();
        if ((inactivePlayer || input.WasKeyPressed(Key::Escape)) && GameManager::IsInPlay() &&
            !settings.IsTeaching() && !touches.HasScreenChanged())
            Pause(inactivePlayer);
        return;
    }
    UIMenuBase* current = GetCurrentMenu();
    if (!current)
        return;
    // During a match "Start" works like "back". So does the button that opens the instructions, while they
    // are open. The pause menu reacts to "Start" and Escape even while a controller's banner keeps keys and
    // pads from the menus.
    const Selection& selection = World::Current().Get<Selection>();
    const GameManager& game = GameManager::Instance();
    const bool isPause = current->MenuID == MenuType::Pause;
    const bool isMatch = game.gameState != GameState::Menu || current->MenuID == MenuType::RoundEnd;
    const bool isMenuButton =
        isMatch && (game.GetButtonDownAllPlayers("Start") ||
                    (current->MenuID == MenuType::Instructions && game.GetButtonDownAllPlayers("UISelect")));
    const bool isAsked = selection.WasBackPressed() || (isPause && input.WasKeyPressed(Key::Escape)) ||
                         (isMenuButton && (isPause || selection.AcceptsKeys()));
    // After a change of the screen the press may have been meant for a menu that has just closed.
    if (isAsked && !touches.HasScreenChanged())
        current->OnBack();
}

void UIManager::RunDevelopersKeys()
{
    if (!SettingsManager::Instance().debugMode ||
        !World::Current().Get<InputMapping>().WasKeyPressed(Key::Insert))
        return;
    if (auto* unlocked = GetMenu<UIMenuUnlocked>(MenuType::Unlocked)) {
        unlocked->UnlockHat(CharacterType::Bacon, HatType::Glasses);
        AddOverlayMenu(unlocked);
    }
}

// In convention mode, starts a demo match when nobody has been active for a while.
void UIManager::RunIdleTimer()
{
    const SettingsManager& settings = SettingsManager::Instance();
    if (!settings.GameOptions.conventionMode || settings.showcaseMode)
        return;
    if (std::exchange(skipIdleFrame, false))
        return;
    if (IsAnyoneActive())
        idleTimer = 0.0f;
    const auto* title = As<UIMenuSplash>(FindMenu(MenuType::Splash));
    const auto* lobby = As<UIMenuLobby>(FindMenu(MenuType::Lobby));
    const bool isInLobby = lobby && IsCurrent(MenuType::Lobby);
    const bool isSearching = isInLobby && lobby->view == UIMenuLobby::View::Waiting;
    if (isSearching || IsMatchStarting() || (title && title->IsLoading()) || AreAllPlayersDead())
        return;
    idleTimer += GameClock().realDelta;
    const bool isFirstMenu = IsCurrent(MenuType::Splash) || IsCurrent(MenuType::Main) ||
                             (isInLobby && lobby->view == UIMenuLobby::View::Main);
    if (idleTimer > (isFirstMenu ? idleTimeBeforeShowcase : idleTimeBeforeLeaving)) {
        if (!isFirstMenu)
            ReturnToLobby();
        StartShowcase();
    }
}

// Closes the match, the party and the menus that the last player has abandoned.
void UIManager::ReturnToLobby()
{
    LoginHelper::LeaveGame(); // also ends a search or a vote; does nothing in local play
    if (auto* lobby = As<UIMenuLobby>(FindMenu(MenuType::Lobby)))
        lobby->LeaveRoom();
    ServerConfig::ins.mAgainMatchGame = true; // the lobby opens without its advert
    QuitMatch(false, 0);
}

void UIManager::StartShowcase()
{
    idleTimer = 0.0f;
    SettingsManager& settings = SettingsManager::Instance();
    settings.showcaseMode = true;
    ServerConfig::ins.SwitchToLocalPlay();
    auto* lobby = GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (!lobby)
        return;
    settings.SetOwnRulesAside();
    settings.SelectMatchType(GameMode::death);
    settings.SelectVictoryCondition(0);
    settings.numPlayers = 0;
    settings.numBots = 4;
    settings.botDifficulty = BotDifficulty::medium;
    settings.MatchSettings.includeTutorial = false;
    settings.matchScoreGoal = 5;
    lobby->ResetAllPlayers();
    for (int i = 0; i < settings.numBots; ++i)
        lobby->AddBot(nullptr);
    WaitForMatchStartThenClose(nullptr, false);
}

void UIManager::ExitShowcase()
{
    SettingsManager::Instance().botDifficulty = BotDifficulty::easy;
    ServerConfig::ins.mAgainMatchGame = true; // the lobby opens without its advert
    QuitMatch(false, 0);
}

Sequence UIManager::StartTeach()
{
    co_await WaitReal(0.1f);
    SettingsManager& settings = SettingsManager::Instance();
    if (!settings.GameOptions.teachMode)
        co_return;
    ServerConfig::ins.SwitchToLocalPlay();
    ServerConfig::ins.mTeachLevel = true;
    auto* lobby = GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (!lobby)
        co_return;
    settings.SetOwnRulesAside();
    settings.SelectMatchType(GameMode::death);
    settings.SelectVictoryCondition(0);
    settings.numPlayers = 1;
    settings.numBots = 3;
    settings.botDifficulty = BotDifficulty::easy;
    settings.MatchSettings.includeTutorial = true;
    settings.matchScoreGoal = ConfigDyncmicClient::ins.GameConfig_TeachScore;
    lobby->ResetAllPlayers();
    lobby->uiPlayers[0]->setSelect(0, false);
    lobby->uiPlayers[0]->setPlayerReady(true);
    for (int i = 0; i < settings.numBots; ++i)
        lobby->AddBot(nullptr);
    // Generates the fighters' shapes while the screen is being covered. Before other matches, the lobby has
    // already shown them.
    World::Current().Get<RenderWorld>().Preload(*lobby->slots);
    const SequenceHandle start = WaitForMatchStartThenClose(nullptr, false);
    co_await start;
}

void UIManager::ShowTips(const std::string& tips, std::function<void()> call)
{
    auto* notice = GetMenu<UIMenuTips>(MenuType::Tips);
    if (!notice)
        return;
    // The same notice may come again with each message that can't be sent.
    const bool isNew = !notice->IsOpen() || !notice->msg || notice->msg->text != tips;
    // Ignores presses for a moment: the player may still be fighting, or pressing buttons of another menu.
    if (isNew && !World::Current().Get<TextInput>().IsOn())
        World::Current().Get<Touches>().IgnorePresses(unexpectedMenuDelay);
    AddOverlayMenu(notice);
    notice->setTips(tips, std::move(call));
}

void UIManager::ContinueTyping(TextField& line) const
{
    if (!IsCurrent(MenuType::Tips))
        line.BeginEditWithKeyboard();
}

void UIManager::OnNetDisconnect()
{
    ServerConfig& server = ServerConfig::ins;
    if (!server.mRemoteMode || server.mStopServer)
        return;
    server.mConnect = server.mLogin = false;
    LoginHelper::Dispose();
    PlayerManager::Instance().LeaveRoom(); // the server removes disconnected players from their party
    ShowTips(Localization::Text("Txt_Game_LostConnection"), [this] {
        ServerConfig::ins.mAgainMatchGame = true;
        ServerConfig::ins.mReConnect = true;
        QuitMatch(false, 0);
    });
}

void UIManager::OnKicked()
{
    // Computers that were cloned after the game had been played on one of them have the same device id.
    Log::Error("The server has closed the connection because another game has logged in with the same device "
               "id. If that is another player's, one of you has to add this to the command that starts the "
               "game: --data ~/second");
    if (!ServerConfig::ins.mRemoteMode || ServerConfig::ins.mStopServer)
        return;
    ShowTips(Localization::Text("Txt_Game_LostConnection"), [this] {
        ServerConfig::ins.mAgainMatchGame = true;
        QuitMatch(false, 0);
    });
}

void UIManager::OnForceUpdate()
{
    ServerConfig& server = ServerConfig::ins;
    server.mStopServer = true;
    if (server.mLogin) {
        server.mConnect = server.mLogin = false;
        LoginHelper::Dispose();
    }
    // If the client has started during the maintenance, VersionBlocker already covers the game with a notice.
    // The notice about a new version hides that one, and may let the player go on.
    if (ConfigDyncmicClient::ins.isStopServer && !RunForever::VersionOut)
        return;
    ShowTips(Localization::Text("Txt_Game_ServerUnder"),
             [] { World::Current().Get<Screen>().wantsToQuit = true; });
}
