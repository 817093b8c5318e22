// Whole matches, with a player or as an unattended showcase.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Roster.h"
#include "engine/input/InputMapping.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

namespace {

struct Session : MatchTest {
    Session() { Log::SetMinimumLevel(Log::Level::Warning); }
    ~Session() override { Log::SetMinimumLevel(Log::Level::Info); }

    void BeginPlay(const MatchPlan& plan)
    {
        runner->Begin(plan);
        for (double end = world.clock.real + 60.0;
             game.gameState != GameState::Playing && world.clock.real < end;)
            runner->Frame();
        ASSERT_EQ(game.gameState, GameState::Playing);
    }
    void PlayOn()
    {
        for (double end = world.clock.real + 3600.0; !runner->IsOver() && world.clock.real < end;)
            runner->Frame();
        ASSERT_TRUE(runner->IsOver());
    }
};

TEST_F(Session, FirstMatchHasATutorialAWinnerAndAHatThatIsStored)
{
    settings.UnlockedItems.totalProgress = 900;
    size_t hats = settings.UnlockedItems.hatTypesUnlockedSoFar.size();
    MatchPlan plan;
    plan.fighters = 6;
    plan.hasHuman = true;
    BeginPlay(plan);
    EXPECT_TRUE(LevelManager::Instance().level->isTutorialLevel);
    PlayOn();

    EXPECT_EQ(scores.matchWinners.size(), 1u);
    EXPECT_EQ(scores.GetMatchScore(scores.matchWinners[0]).Rank, 1);
    for (Player* player : game.players)
        EXPECT_FALSE(player->awards.empty());
    ASSERT_EQ(roster.nextHatsToUnlock.size(), 1u);
    auto [character, hat] = roster.nextHatsToUnlock[0];

    runner.reset(); // the game is closed and opened again
    runner = Open();
    SettingsManager::Instance().LoadUnlockedItems();
    EXPECT_TRUE(Roster::Instance().IsHatUnlockedForCharacter(character, hat));
    EXPECT_EQ(SettingsManager::Instance().UnlockedItems.hatTypesUnlockedSoFar.size(), hats + 1);

    plan.menus = MatchPlan::Menus::shown; // plays the next match with its menus
    EXPECT_TRUE(runner->Play(plan).winner);
}

TEST_F(Session, MatchesLeakNothingAndAreEqualForEqualSeeds)
{
    std::vector<MatchReport> reports;
    for (auto mode : {GameMode::death, GameMode::team, GameMode::golden, GameMode::death}) {
        MatchPlan plan;
        plan.mode = mode;
        plan.fighters = 4;
        plan.includeTutorial = false;
        reports.push_back(runner->Play(plan));
        const MatchReport& report = reports.back();
        EXPECT_TRUE(report.winner);
        EXPECT_EQ(report.objects, reports.front().objects);
        EXPECT_EQ(report.sequences, 0);
        EXPECT_EQ(report.pooled, 0);
        EXPECT_EQ(report.notANumber, 0);
    }

    runner.reset();
    runner = Open();
    MatchPlan plan;
    plan.fighters = 4;
    plan.includeTutorial = false;
    MatchReport again = runner->Play(plan);
    EXPECT_EQ(again.scores, reports.front().scores);
    EXPECT_EQ(again.gameSeconds, reports.front().gameSeconds);
}

TEST_F(Session, ShowcasePlaysByItselfAndReturnsToTheLobby)
{
    settings.showcaseMode = true;
    MatchPlan plan;
    plan.includeTutorial = false;
    runner->Begin(plan);
    settings.matchScoreGoal = 3;
    PlayOn();
    EXPECT_FALSE(settings.showcaseMode);
    EXPECT_TRUE(game.players.empty());
    EXPECT_EQ(game.gameState, GameState::Menu);
    EXPECT_TRUE(UIManager::Instance().IsCurrent(MenuType::Lobby));
}

TEST_F(Session, ASecondPadTakesOverABot)
{
    MatchPlan plan;
    plan.hasHuman = true;
    plan.includeTutorial = false;
    BeginPlay(plan);
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "first", "First pad", false);
    input.PadConnected(2, "second", "Second pad", true);
    runner->Frame();
    EXPECT_EQ(game.gameState, GameState::Paused); // a newly connected pad pauses the match
    UIManager::Instance().PopMenu();
    UIManager::Instance().Unpause();

    float strongest = 0.0f;
    input.onRumble = [&strongest](int, float strength) { strongest = std::max(strongest, strength); };
    input.PadButtonChanged(2, PadButton::Start, true);
    for (int i = 0; i < 5; ++i)
        runner->Frame();
    input.onRumble = nullptr;
    EXPECT_GT(strongest, 0.0f); // the vibration tells the player that they have joined
    auto taken = std::find_if(game.players.begin() + 1, game.players.end(),
                              [](Player* player) { return player->Get<LocalController>(); });
    ASSERT_NE(taken, game.players.end());
    EXPECT_EQ((*taken)->playerType, PlayerType::Human);
    EXPECT_FALSE((*taken)->Get<PlayerAI>());
    EXPECT_EQ(settings.numPlayers, 2);

    // The fighter now follows the second pad. Start was pressed to join: neither its release nor a quick
    // second press may pause the match.
    for (bool isDown : {false, true, false}) {
        input.PadButtonChanged(2, PadButton::Start, isDown);
        for (int i = 0; i < 3; ++i)
            runner->Frame();
    }
    input.PadAxisChanged(2, PadAxis::LeftX, 1.0f);
    for (int i = 0; i < 5; ++i)
        runner->Frame();
    EXPECT_EQ(game.gameState, GameState::Playing);
    EXPECT_GT((*taken)->playerInput->inputMove.x, 0.9f);
    EXPECT_EQ(game.players[0]->playerInput->inputMove, Vec2(0.0f));
}

TEST_F(Session, EscapePausesAndResumes)
{
    MatchPlan plan;
    plan.hasHuman = true;
    plan.includeTutorial = false;
    BeginPlay(plan);
    InputMapping& input = world.Get<InputMapping>();
    auto press = [&] {
        input.KeyChanged(Key::Escape, true);
        runner->Frame();
        input.KeyChanged(Key::Escape, false);
        world.Run(0.2);
    };
    press();
    double pausedAt = TimeKeeper::Instance().timeCounter;
    world.Run(1.0);
    EXPECT_EQ(game.gameState, GameState::Paused);
    EXPECT_EQ(TimeKeeper::Instance().timeCounter, pausedAt);
    press();
    EXPECT_EQ(game.gameState, GameState::Playing);
    world.Run(0.2);
    EXPECT_GT(TimeKeeper::Instance().timeCounter, pausedAt);
}

} // namespace
