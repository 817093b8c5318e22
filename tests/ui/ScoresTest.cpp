// The screens from the end of a round to the next match, in local matches and as the server controls them.
#include "arena/LevelManager.h"
#include "core/Scoreboard.h"
#include "engine/data/StoredFiles.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LivePicture.h"
#include "engine/ui/Selection.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ConfigDyncmicClient.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/UserInfo.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "throwables/ChoisePowerUp.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/rank/UIMenuMatchEndRankTips.h"
#include "ui/screens/SettleUIPlayer.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/screens/UIScoreRow.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIPlayerIcon.h"
#include "ui/widgets/UISelectButton.h"

namespace {

struct ScoreScreens : ScriptedMatch {
    // Meanwhile closes the menus that show unlocked items, as soon as they can be closed.
    template <class Condition>
    void RunUntil(Condition condition, double seconds = 30.0)
    {
        ScriptedMatch::RunUntil(
            [&] {
                auto* gift = As<UIMenuUnlocked>(ui.GetCurrentMenu());
                if (gift && gift->continueButton->IsActive())
                    gift->UIResponse_Close();
                return condition();
            },
            seconds);
    }
    UIManager& ui = UIManager::Instance();
    Scoreboard& board = Scoreboard::Instance();

    void Begin(int fighters, GameMode mode = GameMode::death)
    {
        MatchPlan plan;
        plan.fighters = fighters;
        plan.mode = mode;
        plan.menus = MatchPlan::Menus::manual;
        ScriptedMatch::Begin(plan);
    }
    UIMenuRoundEnd& Scores() { return *ui.GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd); }
    UIMenuMatchEnd& End() { return *ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd); }
    UIScoreRow& Row(size_t index) { return *Scores().uiScoreRows[index]; }
    void RunToMenu(MenuType type, double seconds = 30.0)
    {
        RunUntil([&] { return ui.IsCurrent(type); }, seconds);
    }
    static bool CanBePressed(const UIButton* button)
    {
        return button->IsActiveAndEnabled() && button->isInteractable;
    }
    void PressContinue()
    {
        RunUntil([&] { return CanBePressed(Scores().continueButton); });
        Scores().continueButton->Click();
    }
    static int CountLitPoints(const UIScoreRow& row)
    {
        return int(std::count_if(row.uiScorePoints.begin(), row.uiScorePoints.end(),
                                 [](const UIScorePoint* point) { return point->isActive; }));
    }
    // Turns a match that was begun locally into an online one, as the server's messages would.
    void GoOnline()
    {
        for (size_t i = 0; i < game.players.size(); ++i) {
            auto user = std::make_shared<UserInfo>();
            user->UserID = 100 + int64_t(i);
            user->RoomIndex = int(i);
            game.players[i]->userInfo = user;
        }
        ServerConfig::ins.mRemoteMode = true;
    }
    static void SendMap(int map)
    {
        MsgListener::SendMessage(ListenerType::MP2C_Actor_MapChange_Ntt,
                                 MP2C_Actor_MapChange_Ntt{{}, MapInfo{map, 77}});
    }
    static bool IsIn(int map)
    {
        const LevelManager& levels = LevelManager::Instance();
        return levels.currentScene == levels.matchPlaylist[size_t(map) % levels.matchPlaylist.size()]->path;
    }
};

TEST_F(ScoreScreens, PointsAreAddedOneByOneAndLostOnesRemoved)
{
    Begin(4);
    board.GetMatchScore(2) = {.Points = 1, .Suicides = 1};
    for (int victim : {1, 2, 3})
        Kill(0, victim);
    RunToMenu(MenuType::RoundEnd);
    EXPECT_LT(Scores().wrapper->Get<CanvasGroup>()->alpha, 0.1f); // the menu fades in
    ASSERT_EQ(Row(0).uiScorePoints.size(), size_t(settings.matchScoreGoal));

    RunUntil([&] { return Row(0).rowScore.Total == 1; });
    double first = world.clock.real;
    EXPECT_EQ(CountLitPoints(Row(0)), 1);
    RunUntil([&] { return Row(0).rowScore.Total == 2; });
    EXPECT_NEAR(world.clock.real - first, Row(0).incrementWaitTime, 0.04);
    EXPECT_EQ(Row(2).rowScore.Total, 0); // rows count one after another
    RunUntil([&] { return Row(2).rowScore.Total == 1; });
    RunUntil([&] { return Row(2).rowScore.Total == 0; });
    EXPECT_EQ(CountLitPoints(Row(2)), 0);
    EXPECT_EQ(Row(2).uiScorePoints[0]->image->sprite, Row(2).uiScorePoints[0]->skullSprite);

    RunUntil([&] { return CanBePressed(Scores().continueButton); });
    EXPECT_TRUE(Row(0).HasCrown());
    EXPECT_FALSE(Row(1).HasCrown() || Row(2).HasCrown() || Row(3).HasCrown());
    Scores().continueButton->Click();
    RunTo(GameState::Playing);
    EXPECT_EQ(game.players.size(), 4u);
    EXPECT_FALSE(ui.IsMenu(&Scores()));
}

TEST_F(ScoreScreens, OnlyLeadersWearCrownsAndNobodyIfMostShareTheLead)
{
    Begin(4);
    for (const auto& [points, crowns] : {std::pair(std::array{1, 1, 1, 0}, "----"),
                                         {std::array{2, 1, 1, 0}, "X---"},
                                         {std::array{2, 2, 1, 0}, "XX--"},
                                         {std::array{2, 2, 3, 0}, "--X-"}}) {
        for (int i = 0; i < 4; ++i)
            board.GetMatchScore(i).Points = points[size_t(i)];
        game.EndRound(true);
        RunToMenu(MenuType::RoundEnd);
        RunUntil([&] { return CanBePressed(Scores().continueButton); });
        std::string worn;
        for (size_t i = 0; i < 4; ++i)
            worn += Row(i).HasCrown() ? 'X' : '-';
        EXPECT_EQ(worn, crowns);
        PressContinue();
        RunTo(GameState::Playing);
    }
}

TEST_F(ScoreScreens, ATeamKillAfterAForgivenOneCostsAPoint)
{
    Begin(3);
    const auto shown = [&](MatchScore counted) {
        board.GetMatchScore(0) = counted;
        Row(0).FindTarget();
        const SequenceHandle tally = game.Start(Row(0).TallyRow());
        RunUntil([&] { return !tally.IsRunning(); });
        return Row(0).rowScore.Total;
    };
    EXPECT_EQ(shown({.Points = 1, .TeamKills = 1}), 0);
    // The suicide made the score negative, so the scoreboard has removed the team kill.
    EXPECT_EQ(shown({.Points = 1, .Suicides = 1}), 0);
    EXPECT_EQ(shown({.Points = 2, .Suicides = 1, .TeamKills = 1}), 0);

    // On a client that stalled, the next round can begin in the middle of the tally.
    const MatchScore last = board.GetMatchScore(0) = {.Points = 3, .Suicides = 2, .TeamKills = 1};
    Row(0).FindTarget();
    SequenceHandle cut = game.Start(Row(0).TallyRow());
    Run(2.5 * Row(0).incrementWaitTime);
    EXPECT_EQ(Row(0).rowScore.Total, 1);
    cut.Stop();
    EXPECT_EQ(shown(last), 0);
}

TEST_F(ScoreScreens, TheWinnerGetsACrownAndARematchCanStart)
{
    Begin(3);
    settings.UnlockedItems.totalProgress = 3200;
    // A short match adds 800, which completes the fourth 1000 and so unlocks one item.
    settings.MatchSettings.matchLength = MatchLength::Short;
    Row(1).rowScore = {settings.matchScoreGoal - 1, 0, 0, settings.matchScoreGoal - 1, 0};
    board.GetMatchScore(1).Points = settings.matchScoreGoal - 1;
    Kill(1, 0);
    Kill(1, 2);
    At(0).metadata.TotalKills = 30; // in rounds that others have won
    RunToMenu(MenuType::RoundEnd);
    RunUntil([&] { return Row(1).HasCrown(); });
    EXPECT_LT(Row(0).canvasGroup->alpha, 0.6f);
    EXPECT_EQ(Row(1).canvasGroup->alpha, 1.0f);
    PressContinue();

    RunToMenu(MenuType::MatchEnd);
    RunUntil([&] { return End().uiPlayers[2]->canvasGroup->alpha == 1.0f; });
    for (size_t i = 0; i < 6; ++i)
        EXPECT_EQ(End().uiPlayers[i]->gameObject().IsActive(), i < 3);
    EXPECT_EQ(Roster::Instance().nextHatsToUnlock.size(), 1u);
    RunUntil([&] { return ui.IsCurrent(MenuType::Unlocked); });
    RunUntil([&] { return End().settleBackGround->IsActive(); });
    EXPECT_EQ(End().settleUIPlayers[1]->SettleScores[0]->text, "1");
    for (size_t i = 0; i < 3; ++i)
        EXPECT_EQ(End().settleUIPlayers[i]->MVPIcon->isVisible, i == 1) << "the winner is the best player";
    EXPECT_FALSE(End().settleUIPlayers[1]->btn->gameObject().IsActive()); // local fighters can't be followed

    RunUntil([&] { return CanBePressed(End().rematchButton); });
    Ref<Player> winner = game.players[1];
    End().rematchButton->Click();
    RunTo(GameState::Playing);
    EXPECT_EQ(game.players[1], winner);
    EXPECT_EQ(winner->metadata.TotalKills, 0);
    EXPECT_EQ(Row(1).rowScore.Total, 0);
    EXPECT_FALSE(ui.IsMenu(&End()));
}

TEST_F(ScoreScreens, TheResultsOfTeamsShowBothAndTheBestPlayer)
{
    Begin(4, GameMode::team);
    At(1).metadata.TotalKills = 5;
    At(1).metadata.Deaths = 6;
    At(2).metadata.TotalKills = 4;
    ui.PushMenu(End(), true);
    End().ContinueShowSettleUI();
    Run(0.1);
    for (const auto& [rows, team] :
         {std::pair(&End().settleRedUIPlayers, Teams::One), {&End().settleBlueUIPlayers, Teams::Two}})
        for (size_t i = 0; i < 2; ++i) {
            const SettleUIPlayer& row = *(*rows)[i];
            EXPECT_EQ(row.player->team, team);
            EXPECT_EQ(row.MVPIcon->isVisible, row.player == &At(2));
        }
}

TEST_F(ScoreScreens, QuittingLeavesOnlyTheLobbyOpen)
{
    Begin(2, GameMode::team);
    Kill(0, 1);
    RunToMenu(MenuType::RoundEnd);
    EXPECT_FALSE(Scores().quitButton->IsActive());
    world.Get<InputMapping>().KeyChanged(Key::Escape, true);
    Run(0.1);
    EXPECT_TRUE(Scores().quitButton->IsActive());
    Scores().UIResponse_Quit();
    Run(1.0);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_EQ(ui.GetNumMenusInStack(), 1);
    EXPECT_EQ(game.gameState, GameState::Menu);
}

TEST_F(ScoreScreens, OptionsChangedDuringARoundAreStoredAfterIt)
{
    const auto isStored = [] {
        const std::string options = StoredFiles::Read(StoredFiles::Folder() / "options.json").value_or("");
        return options.find("\"musicVolume\":3") != std::string::npos;
    };
    Begin(2);
    RunTo(GameState::Playing);
    SettingsManager::Instance().ChangeOptions().musicVolume = 3;
    Run(1.0);
    EXPECT_FALSE(isStored());
    Kill(0, 1);
    RunToMenu(MenuType::RoundEnd);
    EXPECT_TRUE(isStored());
}

TEST_F(ScoreScreens, TheReplayPictureIsReleasedBeforeTheNextRound)
{
    Begin(4, GameMode::golden);
    const auto& picture = Scores().replayScreen->picture = std::make_shared<const Picture>(1, 1);
    game.EndRound(true);
    PressContinue();
    EXPECT_TRUE(picture);
    RunTo(GameState::Playing);
    EXPECT_FALSE(picture);
}

TEST_F(ScoreScreens, APlayerWhoReplacesABotIsShownAsHuman)
{
    Begin(3);
    game.Start(game.TakeOverAI(At(2).Get<PlayerAI>(), 1)); // with the second pad
    Run(0.1);
    game.EndRound(true);
    RunToMenu(MenuType::RoundEnd);
    EXPECT_EQ(Row(1).playerIcon->playerType, PlayerType::Bot);
    EXPECT_EQ(Row(2).playerIcon->playerType, PlayerType::Human);
    ui.PushMenu(End(), true);
    End().ContinueShowSettleUI();
    Run(0.1);
    EXPECT_EQ(End().settleUIPlayers[2]->playerName->text, Row(2).playerIcon->text->text);
}

TEST_F(ScoreScreens, HoldingThrowHidesNoScoresWithoutAReplay)
{
    Begin(2);
    game.EndRound(true);
    RunToMenu(MenuType::RoundEnd);
    RunUntil([&] { return CanBePressed(Scores().continueButton); });
    world.Get<InputMapping>().KeyChanged(Key::K, true);
    Run(1.0);
    EXPECT_GT(Scores().wrapper->Get<CanvasGroup>()->alpha, 0.9f);
}

TEST_F(ScoreScreens, OnlineTheServerStartsTheCardChoiceAndTheNextMap)
{
    Begin(3);
    GoOnline();
    ServerConfig::ins.mSelectModeTime = 6.0f;
    MP2C_Actor_SyncBattleInfo table;
    table.BattleInfos = {{100, 0, 2, 0, 0, 0}, {999, 0, 5, 0, 0, 0}, {102, 0, 1, 0, 0, 3}}; // 999 has left
    board.TakeServerScores(table);
    EXPECT_EQ(board.DeathsOf(At(2)), 3); // this client has seen none of them
    game.CheckGameSettle();
    RunToMenu(MenuType::RoundEnd);
    RunUntil([&] { return Row(0).rowScore.Total == 1; });
    EXPECT_EQ(board.GetMatchScore(2).Total, 1)
        << "the totals must be complete at once, as the next round may interrupt the counting";
    RunUntil([&] { return Row(0).rowScore.Total == 2; });
    EXPECT_EQ(board.GetMatchScore(0).Total, 2);
    Run(3.0);
    EXPECT_FALSE(Scores().continueButton->gameObject().IsActive());
    EXPECT_TRUE(Scores().textTime->gameObject().IsActive());

    Actor_SyncGameState_Ntt phase;
    phase.GameState = int(ServerGameState::Power);
    phase.IParam = 9999;
    phase.LParam = 1;
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    runner->Frame();
    EXPECT_TRUE(Scores().powerUpCard->gameObject().IsActive());
    EXPECT_EQ(Scores().curPowerIndex, 2);
    EXPECT_EQ(Scores().textTime->text, "8");

    MP2C_Actor_MapChange_Ntt next;
    next.MapInfo = MapInfo{3, 77};
    MsgListener::SendMessage(ListenerType::MP2C_Actor_MapChange_Ntt, next);
    // Sent twice, but begins one round.
    MsgListener::SendMessage(ListenerType::MP2C_Actor_MapChange_Ntt, next);
    RunUntil([&] { return !ui.IsMenu(&Scores()); });
    EXPECT_EQ(ServerConfig::ins.mMapId, 3);
    EXPECT_EQ(ServerConfig::ins.mSeed, 77);
    EXPECT_EQ(board.roundNumber, 2);
}

// The client was still loading a round, for example behind an advert, when the others finished it.
TEST_F(ScoreScreens, OnlineSlowClientsSkipARoundThatIsOver)
{
    Begin(3);
    GoOnline();
    game.EndRound(true);
    RunToMenu(MenuType::RoundEnd);
    for (int map : {3, 5}) {
        SendMap(map);
        RunUntil([&] { return IsIn(map); });
        SendMap(map + 1); // the others finished that round before this client had loaded it
        RunTo(GameState::TransitionIn);
        EXPECT_TRUE(IsIn(map + 1));
        const int round = board.roundNumber;
        SendMap(map + 1);
        Run(3.0);
        EXPECT_TRUE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Loading)))
            << "the client must wait for the others";
        EXPECT_EQ(board.roundNumber, round);
    }
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt,
                             Actor_SyncGameState_Ntt{{}, int(ServerGameState::InGame), 12000});
    RunTo(GameState::Playing);
    EXPECT_FALSE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Loading)));
}

TEST_F(ScoreScreens, OnlineClientsLoadingAtTheEndSeeTheResults)
{
    Begin(3);
    GoOnline();
    game.EndRound(true);
    RunToMenu(MenuType::RoundEnd);
    SendMap(3);
    RunUntil([&] { return IsIn(3); });
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt,
                             Actor_SyncGameState_Ntt{{}, int(ServerGameState::GameOver), 8000, 100});
    RunToMenu(MenuType::MatchEnd);
}

TEST_F(ScoreScreens, ButtonsPressedToFightDontQuitTheMatch)
{
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "abc", "Pad", false);
    Begin(2);
    Kill(0, 1);
    RunToMenu(MenuType::RoundEnd);
    Run(0.1);
    using enum PadButton;
    for (PadButton button : {East, Start, South, South, South}) {
        for (const bool isDown : {true, false}) {
            input.PadButtonChanged(1, button, isDown);
            Run(0.1);
        }
        EXPECT_EQ(Scores().quitButton->IsActive(), button != East);
    }
    Run(0.3);
    EXPECT_TRUE(ui.IsCurrent(MenuType::RoundEnd));
}

TEST_F(ScoreScreens, KeysSelectAPowerupCard)
{
    Begin(3);
    GoOnline();
    ServerConfig::ins.mSelectModeTime = 60.0f;
    const auto pressRight = [&] {
        for (bool isDown : {true, false}) {
            world.Get<InputMapping>().KeyChanged(Key::Right, isDown);
            Run(0.1);
        }
    };
    pressRight(); // during the round: the next menu shows the focus
    game.EndRound(true);
    RunToMenu(MenuType::RoundEnd);
    Run(10.0);
    Actor_SyncGameState_Ntt phase;
    phase.GameState = int(ServerGameState::Power);
    phase.IParam = 60000;
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    ui.ShowToast(ToastType::IdolTips, "I follow you", 60.0f); // must not take the keys' input
    Run(3.0);
    const ChoisePowerUp& cards = *Scores().powerUpCard;
    ASSERT_EQ(cards.finallyPowerUp, Powerups::None);
    PowerupType before = Powerups::None;
    for (int press = 0; press < 3; ++press) { // the first press shows the focus
        pressRight();
        EXPECT_NE(std::exchange(before, cards.finallyPowerUp), cards.finallyPowerUp) << press;
    }
    world.Get<Selection>().Select(nullptr); // as when the toast had the focus and closes
    Run(0.1);
    EXPECT_EQ(cards.finallyPowerUp, before);
    world.Get<Selection>().HideFocus(); // as when the toast was closed with the mouse
    world.Get<Selection>().Select(nullptr);
    pressRight();
    EXPECT_EQ(cards.finallyPowerUp, before);
    // The player has missed a round, and gets new cards.
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    Run(3.0);
    EXPECT_EQ(cards.finallyPowerUp, Powerups::None);
    // A press before all cards are shown selects its card as soon as they are.
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    Run(1.6);
    pressRight();
    EXPECT_EQ(cards.finallyPowerUp, Powerups::None);
    Run(1.0);
    EXPECT_NE(cards.finallyPowerUp, Powerups::None);
    Scores().replayFrames = {std::make_shared<const Picture>(1, 1)};
    world.Get<InputMapping>().KeyChanged(Key::K, true); // the throw key, still held from the round
    Run(1.0);
    EXPECT_GT(Scores().wrapper->Get<CanvasGroup>()->alpha, 0.9f);
}

TEST_F(ScoreScreens, KeysDontLeaveTheTutorialWhileItsCardsAreShown)
{
    Begin(3);
    ConfigDyncmicClient::ins.ShowPowerUpCardTime = 1;
    ServerConfig::ins.mTeachLevel = true;
    game.EndRound(true);
    RunUntil([&] { return CanBePressed(Scores().continueButton); });
    Person keys(world, Person::By::Keys);
    keys.GoBack("Quit"); // shows the button that leaves the match
    ASSERT_TRUE(Scores().quitButton->IsActive());
    ASSERT_TRUE(keys.Press("Continue"));
    for (int press = 0; press < 8; ++press) // before the cards appear, and after that
        keys.Submit();
    ASSERT_TRUE(ui.IsCurrent(MenuType::RoundEnd));
    EXPECT_NE(Scores().powerUpCard->finallyPowerUp, Powerups::None);
}

TEST_F(ScoreScreens, SavingTheReplayDoesntInterruptTheCardChoice)
{
    Begin(3);
    ConfigDyncmicClient::ins.ShowPowerUpCardTime = 1;
    ServerConfig::ins.mTeachLevel = true;
    game.EndRound(true);
    PressContinue();
    ASSERT_TRUE(Scores().powerUpCard->gameObject().IsActive());
    Scores().OnReplayProcessingDone();
    EXPECT_FALSE(CanBePressed(Scores().continueButton));
    RunTo(GameState::Playing);
}

TEST_F(ScoreScreens, OnlineTotalsAreNeverNegative)
{
    Begin(3);
    GoOnline();
    for (int round = 0; round < 2; ++round) {
        MP2C_Actor_SyncBattleInfo table; // the first player has a suicide, then wins a point
        table.BattleInfos = {{100, round, round, 1 - round, 0, 0}, {101, 0, 0, 0, 0, 0}};
        board.TakeServerScores(table);
        Row(0).FindTarget();
        EXPECT_EQ(board.GetMatchScore(0).Total, round);
    }
}

TEST_F(ScoreScreens, OnlineResultsNeedNoCountdownAndCloseThemselves)
{
    for (int match = 0; match < 2; ++match) {
        Begin(3);
        GoOnline();
        ServerConfig::ins.mSelectModeTime = 0.0f; // less than a second was left
        ServerConfig::ins.mGameOver = true;
        ServerConfig::ins.mWinPlayerId = 101;
        game.CheckGameSettle();
        RunToMenu(MenuType::MatchEnd);
        EXPECT_EQ(board.matchWinners, std::vector<int>{1});
        EXPECT_FALSE(ServerConfig::ins.mGameOver);
        RunUntil([&] { return CanBePressed(End().rematchButton); }, 60.0);
        EXPECT_EQ(game.players[1]->userInfo->Rank, 2); // a tie: the higher index in the room ranks better
        Run(14.5);
        EXPECT_TRUE(ui.IsCurrent(MenuType::MatchEnd));
        RunToMenu(MenuType::Lobby, 1.0);
        EXPECT_TRUE(world.Get<Touches>().IgnoresPresses())
            << "a press that was meant for the results must not count";
        // The lobby has reset it, and therefore showed no advert.
        EXPECT_FALSE(ServerConfig::ins.mAgainMatchGame);
    }
}

TEST_F(ScoreScreens, LeavingTheAwardsResetsTheFiguresForTheLobby)
{
    Begin(2);
    GoOnline();
    ServerConfig::ins.mGameOver = true;
    ServerConfig::ins.mWinPlayerId = 100;
    game.CheckGameSettle();
    RunToMenu(MenuType::MatchEnd);
    const UIPlayer& loser = *End().uiPlayers[1];
    RunUntil([&] { return loser.character.Get(); });
    const Template* figure = Roster::Instance().GetCharacterTemplate(loser.character->characterType);
    ui.QuitMatch(false, 0); // as when the player accepts a friend's invitation
    UIPlayer& own = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby)->uiPlayers[0];
    for (int copy = 0; copy < 6; ++copy) { // uses every copy in the pool
        own.SetCharacterModel(figure, 0);
        EXPECT_TRUE(own.character->faceplate->isVisible) << copy;
        EXPECT_TRUE(own.character->anim) << copy;
        EXPECT_NE(own.character->currentFacialExpression, FacialExpression::sad) << copy;
    }
}

TEST_F(ScoreScreens, OnlineTheResultsShowWhomThePlayerFollows)
{
    constexpr int64_t Ann = 7;
    PlayerManager::Instance().Listen();
    Begin(3);
    GoOnline();
    game.players[1]->userInfo->AccountID = Ann;
    ServerConfig::ins.mGameOver = true;
    game.CheckGameSettle();
    RunUntil([&] { return ui.IsMenu(&End()) && End().settleBackGround->IsActive(); }, 60.0);
    const std::string& caption = End().settleUIPlayers[1]->btn->text->text;
    const std::string offer = caption;
    C_FriendData person;
    person.AccountID = Ann;
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendAdd, D2C_SyncFriendAdd{{}, 0, person});
    EXPECT_NE(caption, offer);
    // As when the player unfollows them on their card.
    MsgListener::SendMessage(ListenerType::D2C_SyncFriendRemove, D2C_SyncFriendRemove{{}, 0, Ann});
    EXPECT_EQ(caption, offer);
}

// The client stalled during the scores, or loads slowly.
TEST_F(ScoreScreens, OnlineClientsThatMissTheLastRoundSeeTheWinner)
{
    const auto sendState = [](ServerGameState state, int milliseconds, int64_t parameter) {
        MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt,
                                 Actor_SyncGameState_Ntt{{}, int(state), milliseconds, parameter});
    };
    for (bool hasBegunToLoad : {false, true}) {
        SCOPED_TRACE(hasBegunToLoad ? "while the round is loading" : "during the scores");
        Begin(3);
        GoOnline();
        game.CheckGameSettle();
        RunToMenu(MenuType::RoundEnd);
        Run(hasBegunToLoad ? 10.0 : 0.0);
        MsgListener::SendMessage(ListenerType::MP2C_Actor_MapChange_Ntt,
                                 MP2C_Actor_MapChange_Ntt{{}, MapInfo{3, 77}});
        if (hasBegunToLoad)
            runner->Frame();
        sendState(ServerGameState::GameOver, 8000, 101);
        if (hasBegunToLoad) {
            RunTo(GameState::TransitionIn);
            sendState(ServerGameState::InGame, 12000, 1000);
        }
        RunToMenu(MenuType::MatchEnd);
        EXPECT_EQ(board.matchWinners, std::vector<int>{1});
        ServerConfig::ins.mRemoteMode = false;
        runner->Leave();
    }
}

TEST_F(ScoreScreens, TheRankPanelIsShownIfTheServerSendsTheNewRank)
{
    PlayerManager& store = PlayerManager::Instance();
    for (bool isSettled : {true, false}) {
        Begin(3);
        GoOnline();
        ServerConfig::ins.mMatchType = MatchmakingType::Ranked;
        ServerConfig::ins.mGameOver = true;
        ServerConfig::ins.mWinPlayerId = 100;
        game.CheckGameSettle();
        RunToMenu(MenuType::Loading, 60.0);
        const double begun = world.clock.real;
        Run(2.0);
        if (isSettled)
            store.settleRank = std::make_shared<D2C_SettleRank>();
        GameObject& ranks = End().uiMenuMatchEndRankTips->gameObject();
        RunUntil([&] { return End().rankTipsContinue->IsActive() || End().settleBackGround->IsActive(); });
        EXPECT_EQ(ranks.IsActive(), isSettled);
        EXPECT_FALSE(ui.IsCurrent(MenuType::Loading));
        if (isSettled) {
            Run(0.1);
            Person keys(world, Person::By::Keys);
            keys.Push(Way::Down); // shows the focus
            EXPECT_EQ(world.Get<Selection>().Selected(), End().rankTipsContinue);
            EXPECT_TRUE(keys.Press("Continue"));
            keys.Submit(); // a quick second press must not reach the rematch button
            EXPECT_TRUE(End().rematchButton->IsSelected());
        } else {
            EXPECT_NEAR(world.clock.real - begun, 10.0, 0.2);
        }
        Run(0.5);
        EXPECT_TRUE(End().settleBackGround->IsActive());
        EXPECT_FALSE(ranks.IsActive());
        End().UIResponse_Quit();
        EXPECT_EQ(store.settleRank, nullptr);
    }
}

TEST_F(ScoreScreens, AfterAMatchKeysGetTheButtonsToGoOnWith)
{
    Begin(3);
    GoOnline();
    ConfigDyncmicClient::ins.RankConfig = {{"", 0, 5, 0}, {"", 1, 100, 5}};
    ServerConfig::ins.mMatchType = MatchmakingType::Ranked;
    ServerConfig::ins.mGameOver = true;
    ServerConfig::ins.mWinPlayerId = 100;
    game.CheckGameSettle();
    RunToMenu(MenuType::MatchEnd, 60.0);
    PlayerManager::Instance().settleRank =
        std::make_shared<D2C_SettleRank>(D2C_SettleRank{{}, 0, 0, 0, 0, 0, 10, 3, 13, 0});

    const Selection& selection = world.Get<Selection>();
    ScriptedMatch::RunUntil([&] { return ui.IsCurrent(MenuType::Unlocked) && selection.AcceptsKeys(); });
    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down); // shows the focus
    EXPECT_EQ(selection.Selected(), ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked)->continueButton);

    RunUntil([&] { return End().uiMenuMatchEndRankTips->contexts[1]->IsActive(); });
    Run(1.0);
    for (int press = 0; press < 3; ++press) // the first one closes the page for the new tier
        keys.Submit();
    EXPECT_FALSE(End().uiMenuMatchEndRankTips->contexts[1]->IsActive());
    RunUntil([&] { return End().rankTipsContinue->IsActive(); });
    ASSERT_TRUE(ui.IsCurrent(MenuType::MatchEnd));
    Run(1.0);
    keys.Submit();
    EXPECT_TRUE(End().settleBackGround->IsActive());
    EXPECT_TRUE(End().rematchButton->IsSelected());
    End().UIResponse_Quit();
    ConfigDyncmicClient::ins.RankConfig.clear();
}

} // namespace
