// The choice of mode, teams and rules between lobby and match, alone or by vote in an online room.
#include "settings/MatchSettings.h"
#include "engine/data/Localization.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Toggle.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "tests/ui/MenuFaults.h"
#include "throwables/Powerup.h"
#include "tools/art/SvgDrawer.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMatchSettingModifiersModule.h"
#include "ui/screens/UIMatchSettingPlayer.h"
#include "ui/screens/UIMatchSettingTeamsModule.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/widgets/UISliderButton.h"

#include <set>

using MatchSetting = UIMatchSettingModule::MatchSetting;

namespace {

struct ModeChoice : MatchTest {
    UIManager& ui = UIManager::Instance();
    UIMenuLobby& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    UIMenuMatchSettings& menu = *ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);

    ~ModeChoice() override
    {
        ServerConfig::ins = {};
        PlayerManager::Instance().ClearPlayer();
    }
    void Open(bool isOnline, int bots = 0)
    {
        ui.PushMenu(lobby, true);
        ServerConfig::ins.mRemoteMode = isOnline;
        for (int i = 0; i < bots; ++i)
            lobby.AddBot(nullptr);
        ui.PushMenu(menu, false);
        world.Run(0.5);
    }
    std::vector<int> Teams() const
    {
        std::vector<int> teams;
        for (UILobbyPlayer* slot : lobby.uiPlayers)
            teams.push_back(slot->team);
        return teams;
    }
    static void SendVotes(const MP2C_Actor_SyncModeVote_Ntt& votes)
    {
        MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncModeVote_Ntt, votes);
    }
};

TEST_F(ModeChoice, PreselectsADeathMatchAndBalancesTeams)
{
    Open(false, 3);
    EXPECT_TRUE(menu.fightButton->IsActive());
    EXPECT_EQ(menu.curSelectIndex, GameMode::death);
    EXPECT_FALSE(menu.selectButtons[0]->IsActive() || menu.textShowTime->gameObject().IsActive());

    menu.OnClickMode(GameMode::team);
    EXPECT_TRUE(settings.teamMatch);
    std::vector<int> teams = Teams();
    EXPECT_EQ(std::count(teams.begin(), teams.end(), Teams::One), 2);
    EXPECT_EQ(std::count(teams.begin(), teams.end(), Teams::Two), 1);
    menu.OnClickMode(GameMode::golden);
    EXPECT_EQ(settings.matchType, MatchType::GoldenDisc);
    EXPECT_EQ(Teams(), std::vector<int>(6, Teams::None));

    menu.OnClickBack();
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    ui.PushMenu(menu, false);
    EXPECT_EQ(menu.curSelectIndex, GameMode::death);
    menu.OnClickToFight();
    menu.OnClickToFight(); // a second click has no effect
    for (int i = 0; i < 1200 && game.gameState != GameState::Playing; ++i)
        world.Frame(1.0 / 60.0);
    EXPECT_EQ(game.gameState, GameState::Playing);
    EXPECT_EQ(game.players.size(), 3u);
    EXPECT_FALSE(ui.IsMenu(&menu));
}

TEST_F(ModeChoice, TheFightButtonHasTheFocusAfterGoingBackByKeys)
{
    Open(false, 3);
    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down);
    ASSERT_TRUE(keys.Press("BTN_BACK"));
    ui.PushMenu(menu, false);
    EXPECT_EQ(world.Get<Selection>().Selected(), menu.fightButton);
}

TEST_F(ModeChoice, KeysMoveAlongTheLowestRowToTheFightButton)
{
    const Control* more = menu.gameObject().Find("Wrapper/GameMode/More")->Get<Control>();
    for (int bots : {2, 0}) {
        settings.numBots = bots;
        Open(false);
        const Control* next = more->FindNext(Way::Right);
        if (bots > 0) {
            EXPECT_EQ(next, menu.hardestBots);
            next = next->FindNext(Way::Right);
        }
        EXPECT_EQ(&next->gameObject(), menu.fightButton);
        ui.PopAllMenus();
    }
}

TEST_F(ModeChoice, TheNextPageSlidesInWithoutJumping)
{
    Open(false, 3);
    const UIRect& back = *menu.backButton->Get<UIRect>();
    const float rest = back.LocalToScreen(Vec2(0.0f)).x;
    menu.UIResponse_Proceed();
    float last = 10000.0f;
    for (int frame = 0; frame < 30; ++frame) {
        world.Frame(1.0 / 60.0);
        const float now = back.LocalToScreen(Vec2(0.0f)).x;
        EXPECT_LE(now, last + 0.01f) << frame;
        EXPECT_GE(now, rest - 0.01f) << frame;
        last = now;
    }
    EXPECT_NEAR(last, rest, 0.01f);
}

TEST_F(ModeChoice, ChoosingTheBotDifficultyOpensTheNextPage)
{
    Open(false, 1);
    const MatchSetting before = menu.GetCurrentMatchSettingModuleType();
    menu.UIResponse_BotDifficulty(int(BotDifficulty::impossible));
    EXPECT_EQ(settings.botDifficulty, BotDifficulty::impossible);
    EXPECT_NE(menu.GetCurrentMatchSettingModuleType(), before);

    menu.GoToLobby();
    world.Run(0.5);
    EXPECT_EQ(ui.GetCurrentMenu(), &lobby);
    EXPECT_EQ(lobby.GetNumBotUIPlayers(), 0) << "the bots must be removed";
}

TEST_F(ModeChoice, TheHardestBotsCanBeSwitchedOnAndOff)
{
    settings.botDifficulty = BotDifficulty::easy;
    settings.numBots = 2;
    Open(false, 2);
    for (auto by : {Person::By::Finger, Person::By::Keys, Person::By::Pad}) {
        Person person(world, by);
        world.Run(5.0); // the banner for a new pad closes
        if (by != Person::By::Finger)
            person.Push(Way::Up); // the first press after a touch only shows the focus
        for (auto expected : {BotDifficulty::impossible, BotDifficulty::easy}) {
            EXPECT_TRUE(person.Press("Switch")) << NameOf(by);
            EXPECT_EQ(settings.botDifficulty, expected) << NameOf(by);
        }
    }
    menu.hardestBots->Set(true);
    menu.OnClickBack();
    EXPECT_EQ(lobby.difficulties->chosen, int(BotDifficulty::impossible)) << "none of its three is marked";
    lobby.difficulties->Choose(int(BotDifficulty::medium));
    ui.PushMenu(menu, false);
    EXPECT_FALSE(menu.hardestBots->isOn);
    EXPECT_TRUE(menu.hardestBots->gameObject().IsActive());

    menu.OnClickBack();
    settings.numBots = 0;
    ui.PushMenu(menu, false);
    EXPECT_FALSE(menu.hardestBots->gameObject().IsActive());
}

TEST_F(ModeChoice, WithoutPlayersItStaysOpen)
{
    Open(false);
    menu.OnClickToFight();
    world.Run(3.0);
    EXPECT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
    EXPECT_TRUE(menu.fightButton->IsActive());
}

TEST_F(ModeChoice, AnOnlineRoomShowsVotesAndTeamsFromTheServer)
{
    ServerConfig::ins.mSelectModeTime = 9.0f;
    for (int i = 0; i < 4; ++i)
        PlayerManager::Instance().AddPlayer({100 + i, i, GamerBundle{i, "Friend", i, 0}, 0, 0});
    Open(true);
    EXPECT_EQ(menu.meSelectIndex, GameMode::team); // the team match is preselected
    EXPECT_FALSE(menu.backButton->IsActive());
    EXPECT_EQ(menu.textShowTime->text, "8");

    struct Case {
        std::vector<int> votes;
        GameMode leader;
    };
    for (const Case& test : {Case{{2, 2, 1}, GameMode::death},
                             {{1, 2, 2}, GameMode::team},
                             {{0, 1, 3}, GameMode::golden},
                             {{0, 4}, GameMode::team},
                             {{}, GameMode::death}}) {
        MP2C_Actor_SyncModeVote_Ntt votes;
        votes.VoteData = test.votes;
        SendVotes(votes);
        EXPECT_EQ(menu.curSelectIndex, test.leader);
    }

    MP2C_Actor_SyncTeam_Ntt teams;
    teams.Team0 = {101, 103, 999};
    teams.Team1 = {100, 102};
    MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncTeam_Ntt, teams);
    EXPECT_EQ(menu.uiPlayersLeft[0]->playerID, 1);
    EXPECT_EQ(menu.uiPlayersRight[1]->playerID, 2);

    Actor_SyncGameState_Ntt phase;
    phase.GameState = int(ServerGameState::TeamSelect);
    phase.IParam = 9999;
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    EXPECT_EQ(menu.showTeamTime, 9.0f);
    EXPECT_TRUE(settings.teamMatch);

    MP2C_Actor_LeaveGame_Ntt left;
    left.UserID = 103;
    MsgListener::SendMessage(ListenerType::MP2C_Actor_LeaveGame_Ntt, left);
    EXPECT_TRUE(PlayerManager::Instance().players[3]->isBot);
}

TEST_F(ModeChoice, OnlineChoicesHaveAFocusForKeysDespiteAToast)
{
    for (int i = 0; i < 4; ++i)
        PlayerManager::Instance().AddPlayer({100 + i, i, GamerBundle{i, "Friend", i, 0}, 0, 0});
    Open(true);
    ui.ShowToast(ToastType::IdolTips, "I follow you", 60.0f);
    world.Run(1.0);
    Person(world, Person::By::Keys).Push(Way::Down);
    const Selection& selection = world.Get<Selection>();
    ASSERT_TRUE(selection.Selected() && selection.Selected()->IsUnder(*menu.modes));
    Actor_SyncGameState_Ntt phase;
    phase.GameState = int(ServerGameState::TeamSelect);
    phase.IParam = 8000;
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
    world.Run(0.1);
    ASSERT_TRUE(selection.Selected());
    EXPECT_EQ(selection.Selected()->Name(), "ARW_Left");
    EXPECT_FALSE(world.Get<Touches>().IsIntended(*selection.Selected()->Get<Control>()))
        << "a press that was meant for a mode must not choose a team";
    MP2C_Actor_SyncTeam_Ntt teams;
    teams.Team0 = {100, 101};
    MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncTeam_Ntt, teams);
    world.Run(0.1);
    EXPECT_FALSE(selection.Selected())
        << "the left team is full; one more press must not change to the right one";

    // In the vote for the mode of the next match, the keys have a focus at once, too.
    menu.currentMatchSettingModule->Disable();
    ui.PopAllMenus();
    ServerConfig::ins.mServerGameState = int(ServerGameState::ModeVote);
    Open(true);
    ASSERT_TRUE(selection.Selected());
    EXPECT_TRUE(selection.Selected()->IsUnder(*menu.modes));
    Person(world, Person::By::Keys).Push(Way::None);
    EXPECT_FALSE(menu.hasChosen) << "a press that was meant for the lobby must not vote";
    Person(world, Person::By::Keys).Push(Way::None);
    EXPECT_TRUE(menu.hasChosen);
}

} // namespace

TEST_F(ModeChoice, RulesAreKeptAfterARestartAndCanBeReset)
{
    settings.RestoreDefaultMatchSettings();
    lobby.fightReady = true;
    lobby.OnClickToOpenSingleMode(); // also switches the warm-up round off
    Open(false, 2);
    auto& rules = *menu.GetMatchSettingModule(MatchSetting::Rules)->Get<UIMatchSettingRulesModule>();
    auto& lines = *menu.GetMatchSettingModule(MatchSetting::Modifiers)->Get<UIMatchSettingModifiersModule>();
    menu.UIResponse_Proceed();
    EXPECT_FALSE(rules.modifiedMatchSettingsBadge->IsActive());
    menu.UIResponse_Modifiers();
    EXPECT_FALSE(lines.friendlyFire->gameObject().IsActive()); // only for team matches
    EXPECT_FALSE(menu.fightButton->IsActive());

    lines.matchLength->SetValue(0, true);
    lines.victoryCondition->SetValue(1, true);
    lines.powerupSpawnFreq->SetValue(2, true);
    lines.pullBack->SetValue(0, true);
    lines.suddenDeath->SetValue(1, true);
    lines.availablePowerups->SetValue(2, true);
    EXPECT_TRUE(lines.powerupToggleRow->IsActive());
    lines.powerupToggles[3]->OnSubmit(By::Touch);
    menu.OnClickBack();
    EXPECT_EQ(menu.currentMatchSettingModule, &rules);
    EXPECT_TRUE(rules.modifiedMatchSettingsBadge->IsActive());
    menu.OnClickBack();
    EXPECT_EQ(menu.newTexts[0]->Get<LocalizedText>()->term, "mode_survival_about");
    world.Run(0.3);

    settings.MatchSettings = {};
    settings.LoadModifiedMatchSettings();
    const MatchSettings& now = settings.MatchSettings;
    EXPECT_EQ(now.matchLength, MatchLength::Short);
    EXPECT_EQ(now.victoryConditionDeathMatch, VictoryCondition::Survival);
    EXPECT_EQ(now.powerupSpawnFrequency, PowerupSpawnFrequency::Fast);
    EXPECT_FALSE(now.canRetrieveDiscs);
    EXPECT_EQ(now.suddenDeathTime, 30.0f);
    EXPECT_EQ(now.availablePowerups, Powerup::AllPowerups() & ~Powerups::Shield);

    menu.UIResponse_Modifiers();
    lines.UIResponse_RestoreDefault();
    EXPECT_EQ(now.suddenDeathTime, 180.0f); // the default, although the setting can't show it
    EXPECT_FALSE(lines.powerupToggleRow->IsActive());
    menu.OnClickBack();
    EXPECT_FALSE(rules.modifiedMatchSettingsBadge->IsActive());
}

TEST_F(ModeChoice, HoldingAKeyRestoresTheDefaultRules)
{
    Open(false);
    menu.UIResponse_Modifiers();
    auto& page = *menu.currentMatchSettingModule->Get<UIMatchSettingModifiersModule>();
    page.matchLength->SetValue(2, true);
    const GameObject& button = *page.gameObject().Find("Restore");
    world.Get<InputMapping>().KeyChanged(Key::K, true);
    world.Run(0.9);
    EXPECT_NEAR(button.Find("Face/Fill")->Get<Image>()->fillAmount, 0.9f, 0.05f);
    EXPECT_EQ(page.matchLength->value, 2);
    world.Run(0.15);
    EXPECT_EQ(page.matchLength->value, 1);
    const Color& edge = button.Find("Edge")->Get<Image>()->color;
    EXPECT_GT(std::min({edge.r, edge.g, edge.b, edge.a}), 0.8f);
}

TEST_F(ModeChoice, TheHelpExplainsTheValueOfTheFocusedRule)
{
    Open(false, 2);
    menu.UIResponse_Modifiers();
    auto& page = *menu.currentMatchSettingModule->Get<UIMatchSettingModifiersModule>();
    const GameObject& help = *page.gameObject().Find("Help");
    Selection& selection = world.Get<Selection>();
    selection.Select(&page.matchLength->gameObject());
    selection.Select(&page.homing->gameObject());
    EXPECT_TRUE(help.IsActive());
    for (int value : {0, 1}) {
        page.homing->SetValue(value, true);
        EXPECT_EQ(help.Get<Text>()->text, Localization::Text(value == 0 ? "help_nohoming" : "help_homing"));
    }
    page.pullBack->SetValue(0, true); // a setting without the focus
    EXPECT_EQ(help.Get<Text>()->text, Localization::Text("help_homing"));
    selection.Select(nullptr);
    EXPECT_FALSE(help.IsActive());
}

// Touch works where the arrows would be, even while only the setting with the keys' focus shows them.
TEST_F(ModeChoice, TouchChangesARuleUnlessItScrolls)
{
    Open(false, 2);
    menu.UIResponse_Modifiers();
    auto& page = *menu.currentMatchSettingModule->Get<UIMatchSettingModifiersModule>();
    page.availablePowerups->SetValue(2, true); // more settings than fit, so the page scrolls
    Person(world, Person::By::Keys).Push(Way::Down);
    UISliderButton& rule = *page.autoBalance;
    EXPECT_FALSE(rule.leftArrow->gameObject().IsActive());
    Touches& touches = world.Get<Touches>();
    for (const auto& [arrow, way, value] :
         {std::tuple(rule.leftArrow, 0.0f, 0), {rule.rightArrow, 60.0f, 0}, {rule.rightArrow, 0.0f, 1}}) {
        const Vec2 at = MiddleOf(arrow->gameObject());
        touches.Down(1, at);
        for (float share : {0.0f, 0.25f, 1.0f}) {
            world.Run(0.1);
            touches.Move(1, at + Vec2(0.0f, share * way));
        }
        touches.Up(1, at + Vec2(0.0f, way));
        world.Run(1.0);
        EXPECT_EQ(rule.value, value) << way;
        EXPECT_TRUE(page.homing->leftArrow->gameObject().IsActive());
    }
}

TEST_F(ModeChoice, BotsBalanceTheTeamsAfterThePlayersChoice)
{
    Open(false, 3);
    lobby.uiPlayers[0]->SetReadyState(UILobbyPlayer::ReadyState::Ready);
    menu.OnClickMode(GameMode::team);
    menu.UIResponse_Proceed();
    auto& page = *menu.currentMatchSettingModule->Get<UIMatchSettingTeamsModule>();
    EXPECT_EQ(Teams(), std::vector<int>(6, Teams::None));
    EXPECT_EQ(page.members[Teams::None].size(), 4u);
    EXPECT_FALSE(page.continueButton->IsActive());

    page.SetTeamRight();
    world.Run(2.0);
    EXPECT_EQ(Teams(), (std::vector<int>{2, 1, 1, 2, 0, 0}));
    EXPECT_TRUE(page.continueButton->IsActive());
    page.ToggleBotTeams();
    world.Run(2.0);
    EXPECT_FALSE(page.continueButton->IsActive()) << "all players are in one team";
    page.SetTeamLeft();
    world.Run(0.5);
    EXPECT_TRUE(page.continueButton->IsActive());
    page.SetTeamRight();
    EXPECT_FALSE(page.continueButton->IsActive())
        << "the button must disappear at once, or it could still be pressed";
    page.ToggleBotTeams();
    world.Run(0.1);
    menu.OnClickBack(); // while the bots still change sides
    EXPECT_TRUE(world.Get<Selection>().AcceptsKeys());
    std::vector<int> teams = Teams();
    EXPECT_EQ(std::count(teams.begin(), teams.end(), Teams::One), 2);
    EXPECT_TRUE(menu.fightButton->IsActive());
}

TEST_F(ModeChoice, TheContinueButtonGetsTheFocusBackOnceBotsHaveChangedTeams)
{
    Open(false, 3);
    lobby.uiPlayers[0]->SetReadyState(UILobbyPlayer::ReadyState::Ready);
    menu.OnClickMode(GameMode::team);
    menu.UIResponse_Proceed();
    auto& page = *menu.currentMatchSettingModule->Get<UIMatchSettingTeamsModule>();
    page.SetTeamLeft();
    world.Run(2.0);
    Person(world, Person::By::Keys).Push(Way::Down); // shows the focus
    world.Get<Selection>().Select(page.continueButton);
    world.Run(0.1);
    page.ToggleBotTeams();
    world.Run(2.0);
    EXPECT_EQ(world.Get<Selection>().Selected(), page.continueButton);
}

TEST_F(ModeChoice, KeysReachEveryRule)
{
    DrawSpritesFrom(FindContentFolder());
    Open(false, 3);
    auto& lines = *menu.GetMatchSettingModule(MatchSetting::Modifiers)->Get<UIMatchSettingModifiersModule>();
    Person person(world, Person::By::Keys);
    person.Push(Way::Down);
    for (GameMode mode : {GameMode::death, GameMode::team, GameMode::golden}) {
        menu.OnClickMode(mode);
        menu.UIResponse_Modifiers();
        EXPECT_TRUE(lines.matchLength->IsSelected());
        const std::vector<UISliderButton*> rules = lines.gameObject().GetAllInChildren<UISliderButton>();
        std::set<const GameObject*> passed; // moving down goes through the first column, then the second
        for (size_t i = 0; i < rules.size(); ++i, person.Push(Way::Down))
            passed.insert(world.Get<Selection>().Selected());
        for (const UISliderButton* rule : rules)
            EXPECT_TRUE(passed.contains(&rule->gameObject()))
                << NameOf(mode) << ", " << rule->gameObject().Name();
        for (int powerups : {1, 2}) {
            lines.availablePowerups->SetValue(powerups, true);
            world.Run(0.5);
            EXPECT_EQ(MenuFaults(menu.gameObject()), std::vector<std::string>()) << NameOf(mode);
        }
    }
}
