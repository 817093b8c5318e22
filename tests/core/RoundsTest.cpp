#include "arena/AudioManager.h"
#include "arena/GoldenTotem.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/Plant.h"
#include "arena/UICircleWipe.h"
#include "core/Entrant.h"
#include "core/Tags.h"
#include "engine/data/Log.h"
#include "engine/input/InputMapping.h"
#include "engine/render/RenderWorld.h"
#include "fighters/AlertBar.h"
#include "fighters/characters/CharacterPlayer.h"
#include "input/PlayerInput.h"
#include "online/MsgListener.h"
#include "online/UserInfo.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"
#include "throwables/Disc.h"
#include "throwables/Grenade.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

#include <gmock/gmock.h>
#include <set>

using testing::ElementsAre;

namespace {

struct Rounds : ScriptedMatch {
    static MatchPlan Plan(int fighters, GameMode mode = GameMode::death)
    {
        MatchPlan plan;
        plan.fighters = fighters;
        plan.mode = mode;
        return plan;
    }
    int Points(int row) { return scores.GetMatchScore(row).Points; }
    void BeginTieBreaker(const MatchPlan& plan) // between players 1 and 2
    {
        Begin(plan);
        for (int row : {1, 2})
            scores.GetMatchScore(row).Points = settings.matchScoreGoal;
        scores.matchWinners = {1, 2};
        game.EndRound(true);
        RunUntil([&] { return settings.tieBreaker; });
        RunTo(GameState::Playing);
    }
};

TEST_F(Rounds, EndOnlyOnceAndSomeTimeAfterTheLastDeath)
{
    Begin(Plan(3));
    Kill(0, 1);
    Run(1.0);
    Kill(0, 2); // two points now, and the delay before the round's end starts again
    Run(1.3);
    EXPECT_EQ(game.gameState, GameState::Playing);
    Run(0.3);
    EXPECT_EQ(game.gameState, GameState::Menu);
    EXPECT_EQ(Points(0), 2);

    // Further calls that would end this round have no effect.
    game.EndRound(true);
    game.CheckGameSettle();
    game.EndRound(false);
    RunTo(GameState::Playing);
    EXPECT_EQ(runner->report.rounds, 1);
    EXPECT_EQ(scores.roundNumber, 2);
    for (Player* player : game.players)
        EXPECT_TRUE(player->IsAlive());
}

TEST_F(Rounds, NeverEndWithANegativeScore)
{
    Begin(Plan(3));
    game.AddPlayerSuicide(At(1));
    EXPECT_EQ(scores.GetMatchScore(1).Net(), -1);
    game.EndRound(true);
    EXPECT_EQ(scores.GetMatchScore(1).Net(), 0);
}

TEST_F(Rounds, ArePlayedOnDifferentLevels)
{
    Begin(Plan(3));
    std::set<std::string> levels;
    for (int round = 0; round < 3; ++round) {
        EXPECT_TRUE(levels.insert(LevelManager::Instance().currentScene).second) << round;
        game.EndRound(true);
        RunTo(GameState::Loading);
        RunTo(GameState::Playing);
    }
}

TEST_F(Rounds, CanJumpToAGivenLevel)
{
    Begin(Plan(3));
    const LevelManager& levels = LevelManager::Instance();
    for (int wanted : {3, 7}) {
        game.Start(game.JumpToLevel(wanted));
        RunTo(GameState::Loading);
        RunTo(GameState::Playing);
        EXPECT_EQ(levels.currentScene, levels.levelAssets[size_t(wanted)].path);
        EXPECT_EQ(levels.GetCurrentLevelIndex(), wanted);
    }
    EXPECT_EQ(Points(0), 0);
}

// Online, each client's round timer starts at the end of the round's opening. So the opening must last
// equally long on all clients.
TEST_F(Rounds, OpenEquallyFastWhilePowerupAlertsAreShown)
{
    Begin(Plan(3));
    std::vector<double> lasted;
    for (int winner : {0, 1}) {
        for (int loser : {0, 1, 2})
            if (loser != winner)
                Kill(winner, loser);
        RunTo(GameState::TransitionIn);
        const double began = world.clock.game;
        for (Player* player : game.players)
            if (winner == 1)
                player->alertBar->ShowPowerup(PowerupType::Shield, 9.0f);
        RunTo(GameState::Playing);
        lasted.push_back(world.clock.game - began);
    }
    EXPECT_NEAR(lasted[0], lasted[1], 0.05);
}

TEST_F(Rounds, StatisticsArentCountedBetweenRounds)
{
    MatchPlan plan = Plan(2);
    plan.level = "Tea_Garden";
    plan.menus = MatchPlan::Menus::manual;
    Begin(plan);
    const PlayerMetadata& statistics = At(0).metadata;
    EXPECT_LT(statistics.MoveDistance, 1.0f); // the way from where the fighter was created doesn't count
    At(0).SetPosition2D(world.FindAll<Plant>().front()->Position2D());
    Run(0.5);
    const float hidden = statistics.TimeInPlants;
    EXPECT_GT(hidden, 0.0f);
    game.EndRound(true);
    Run(20.0); // the scores stay open
    EXPECT_EQ(statistics.TimeInPlants, hidden);
}

TEST_F(Rounds, NoDiscAppearsAndNoIceBreaksWhileTheScoresAreShown)
{
    MatchPlan plan = Plan(2);
    plan.menus = MatchPlan::Menus::manual;
    Begin(plan);
    At(0).RespawnDisc(3.0f, 1);
    At(1).Freeze();
    game.EndRound(true);
    RunUntil([] { return UIManager::Instance().IsCurrent(MenuType::RoundEnd); });
    Run(0.1);
    EXPECT_FALSE(At(1).IsFrozen());
    Run(5.0);
    EXPECT_EQ(At(0).HasDiscs(), 0);
}

TEST_F(Rounds, LeaveNothingInTheNextArena)
{
    Begin(Plan(3));
    Run(0.5);
    LevelManager::Instance().AttemptToSpawnPowerup(true);
    At(0).ThrowDisc();
    ASSERT_EQ(game.spawnedPowerups.size() + game.activeDiscs.size(), 2u);
    game.EndRound(true);
    RunTo(GameState::Playing);
    EXPECT_TRUE(game.spawnedPowerups.empty());
    EXPECT_TRUE(game.activeDiscs.empty());
}

TEST_F(Rounds, AnnounceThreeKillsAtOnceAsATripleKill)
{
    Begin(Plan(5));
    for (int victim : {1, 2, 3})
        Kill(0, victim);
    Run(0.5);
    EXPECT_EQ(At(0).alertBar->currentAlert, AlertBar::AlertType::TripleKill);
}

TEST_F(Rounds, UnderSurvivalRulesTheLastTeamStandingScores)
{
    Begin(Plan(4, GameMode::team));
    Kill(0, 1);
    Kill(0, 3);
    EXPECT_EQ(Points(1), 0);
    RunTo(GameState::Menu);
    EXPECT_EQ(Points(1), 1);
    EXPECT_EQ(Points(2), 0);
}

TEST_F(Rounds, NobodyScoresInTheWarmUp)
{
    for (VictoryCondition condition : {VictoryCondition::Kills, VictoryCondition::Survival}) {
        MatchPlan plan = Plan(3);
        plan.level = "Tea_Tray";
        plan.rules = [&](MatchSettings& rules) { rules.victoryConditionDeathMatch = condition; };
        Begin(plan);
        for (Player* player : game.players)
            player->hasCompletedTutorial = true;
        Kill(0, 1);
        Kill(0, 2);
        RunTo(GameState::Menu);
        EXPECT_EQ(Points(0), 0) << int(condition);
        runner->Leave();
    }
}

TEST_F(Rounds, OnlyKillsOfOpponentsScore)
{
    MatchPlan plan = Plan(6, GameMode::team);
    plan.rules = [](MatchSettings& rules) { rules.victoryConditionTeamUp = VictoryCondition::Kills; };
    Begin(plan);
    using Type = Actor::DeathType;
    struct Case {
        int killer, victim;
        Type how;
        int score; // of the first team, afterwards
    };
    for (auto [killer, victim, how, score] : {
             Case{0, 1, Type::disc, 1},
             Case{0, 3, Type::fall, 2},
             Case{0, 2, Type::disc, 1}, // a teammate
             Case{4, 4, Type::fall, 1}, // costs nothing, unlike other suicides
             Case{0, 0, Type::explosion, 0},
         }) {
        At(victim).SetKiller(&At(killer), Actor::KillerType::Push, 1.0f);
        At(victim).Die(how);
        EXPECT_EQ(scores.GetMatchScore(Teams::One).Net(), score) << killer << " kills " << victim;
        EXPECT_EQ(scores.DeathsOf(At(victim)), 1);
    }
}

TEST_F(Rounds, ADecisiveKillEndsTheMatchInSlowMotion)
{
    Begin(Plan(4));
    Kill(0, 2);
    Kill(0, 3);
    Run(1.3); // these deaths would soon end the round
    scores.GetMatchScore(0).Points = settings.matchScoreGoal - 1;
    Kill(0, 1);
    EXPECT_EQ(game.gameState, GameState::TransitionOut);
    Run(0.7);
    EXPECT_EQ(game.gameState, GameState::TransitionOut);
    EXPECT_NEAR(world.clock.Scale(), 0.015f, 1e-4f);
    RunUntil([&] { return runner->IsOver(); });
    EXPECT_THAT(scores.matchWinners, ElementsAre(0));
    EXPECT_EQ(runner->report.rounds, 1);
    EXPECT_EQ(world.clock.Scale(), 1.0f);
}

TEST_F(Rounds, PlayersWhoFallDuringTheVictorySceneDisappear)
{
    Begin(Plan(3));
    At(2).SetPosition2D({0.0f, 500.0f});
    Run(0.5);
    ASSERT_TRUE(At(2).isFalling);
    scores.GetMatchScore(0).Points = settings.matchScoreGoal - 1;
    Kill(0, 1);
    Run(1.5);
    EXPECT_EQ(game.gameState, GameState::TransitionOut);
    EXPECT_FALSE(At(2).isFalling);
    EXPECT_FALSE(At(2).character->IsVisible());
}

TEST_F(Rounds, APauseAfterTheWinningHitDoesntChangeTheReplay)
{
    settings.GameOptions.recordReplays = true;
    RenderWorld& screen = world.Get<RenderWorld>();
    screen.hasPainter = true;
    Begin(Plan(3));
    scores.GetMatchScore(0).Points = settings.matchScoreGoal - 1;
    Kill(0, 1);
    Run(1.0);
    EXPECT_FALSE(screen.captureRequests.empty()); // the replay is being recorded
    game.Pause();
    Run(3.0);
    EXPECT_EQ(game.gameState, GameState::Paused); // the scores wait, too
    game.Unpause();
    Run(0.1);
    screen.captureRequests.clear();
    Run(1.0);
    EXPECT_TRUE(screen.captureRequests.empty());
}

TEST_F(Rounds, OnlyTiedPlayersPlayTheTieBreaker)
{
    Begin(Plan(4));
    for (int row : {1, 2, 3})
        scores.GetMatchScore(row).Points = settings.matchScoreGoal;
    Kill(1, 0);
    Kill(2, 3);
    Suicide(1);
    scores.GetMatchScore(1).Suicides = 0;
    scores.matchWinners = {1, 2, 3}; // the last one has a point less
    RunUntil([&] { return settings.tieBreaker; });
    RunTo(GameState::Playing);
    EXPECT_FALSE(At(0).gameObject().IsActive());
    EXPECT_FALSE(At(3).gameObject().IsActive());
    EXPECT_TRUE(At(1).IsAlive() && At(2).IsAlive());
    EXPECT_EQ(game.OpponentsLeftStandingNow(), 2);

    Kill(2, 1);
    RunUntil([&] { return runner->IsOver(); });
    EXPECT_THAT(scores.matchWinners, ElementsAre(2));
}

TEST_F(Rounds, PlayersOutsideATieBreakerCanPauseIt)
{
    MatchPlan plan = Plan(4);
    plan.hasHuman = true;
    BeginTieBreaker(plan);
    Run(0.5);
    InputMapping& input = world.Get<InputMapping>();
    for (GameState state : {GameState::Paused, GameState::Playing}) {
        for (bool isDown : {true, false}) {
            input.KeyChanged(Key::P, isDown);
            runner->Frame();
        }
        EXPECT_EQ(game.gameState, state);
        Run(1.0);
    }
}

TEST_F(Rounds, TheMusicAlsoEndsWhenAFallDecidesATieBreaker)
{
    AudioManager& audio = AudioManager::Instance();
    for (const std::vector<int>& fallen : {std::vector{1}, std::vector{1, 2}}) {
        BeginTieBreaker(Plan(4));
        for (int player : fallen)
            Suicide(player);
        RunUntil([&] { return audio.menuMusic.IsPlaying(); });
        EXPECT_FALSE(audio.gameplayMusic.IsPlaying());
        EXPECT_EQ(audio.someoneHasWonThisMatch, fallen.size() == 1);
        runner->Leave();
    }
}

TEST_F(Rounds, TiedTeamsDontShareSpawnPoints)
{
    MatchPlan plan = Plan(4, GameMode::team);
    plan.level = "Leftovers"; // has a spawn point for each fighter
    Begin(plan);
    scores.matchWinners = {1, 2};
    game.EndRound(true);
    RunUntil([&] { return settings.tieBreaker; });
    RunTo(GameState::Playing);
    std::set<const GameObject*> places;
    for (const Player* player : game.players)
        places.insert(player->playerSpawnPoint);
    EXPECT_EQ(places.size(), 4u);
}

TEST_F(Rounds, SuddenDeathShrinksEachArenaUntilOnePlayerIsLeft)
{
    MatchPlan plan = Plan(3);
    plan.rules = [](MatchSettings& rules) { rules.suddenDeathTime = 2.0f; };
    Begin(plan);
    LevelManager& levels = LevelManager::Instance();
    for (int round = 0; round < 2; ++round) {
        RunTo(GameState::Playing);
        Run(1.9);
        EXPECT_FALSE(levels.isLevelBoundaryShrinking);
        Run(0.3);
        EXPECT_TRUE(game.suddenDeathStarted);
        EXPECT_TRUE(levels.isLevelBoundaryShrinking) << "round " << round;
        Kill(0, 1);
        Kill(0, 2);
        Run(0.1);
        EXPECT_FALSE(levels.isLevelBoundaryShrinking);
        RunTo(GameState::Loading);
    }
}

TEST_F(Rounds, HaveNoSuddenDeathInTheWarmUpOrForTheGoldenDisc)
{
    for (auto [mode, level] :
         {std::pair{GameMode::death, "Tea_Tray"}, {GameMode::golden, "Chopping_Board"}}) {
        MatchPlan plan = Plan(3, mode);
        plan.level = level;
        plan.rules = [](MatchSettings& rules) { rules.suddenDeathTime = 1.0f; };
        Begin(plan);
        Run(1.5);
        EXPECT_FALSE(LevelManager::Instance().isLevelBoundaryShrinking) << level;
        runner->Leave();
    }
}

TEST_F(Rounds, TheGoldenDiscRespawnsOnceAndItsHolderWins)
{
    Begin(Plan(3, GameMode::golden));
    auto golden = [&] {
        return std::count_if(game.activeDiscs.begin(), game.activeDiscs.end(),
                             [](const Disc* disc) { return disc && disc->IsGoldenDisc(); });
    };
    Run(0.4);
    EXPECT_EQ(golden(), 1);
    game.SpawnGoldenDisc(0.4f); // as after the death of its holder
    game.SpawnGoldenDisc(0.4f); // as when the disc is crushed at the same time
    Run(0.6);
    EXPECT_EQ(golden(), 2); // the old one, which this test never removed, and only one new one

    Kill(0, 1);
    Run(3.0);
    EXPECT_EQ(game.gameState, GameState::Playing);
    game.UpdateGoldenDiscScore(At(0), game.goldenGoalScore, true);
    game.UpdateGoldenDiscScore(At(0), game.goldenGoalScore, true);
    EXPECT_EQ(Points(0), 1);
    EXPECT_EQ(game.gameState, GameState::TransitionOut);
    RunTo(GameState::Menu);
    RunTo(GameState::TransitionIn);
    EXPECT_EQ(game.transitionCircleWipe->progress, 1.0f) << "the next arena is visible before the wipe opens";
    RunTo(GameState::Playing);
    EXPECT_EQ(runner->report.rounds, 1);
}

TEST_F(Rounds, TheGoldenDiscIsWonByHoldingItOrByKillsAsTheRulesSay)
{
    for (VictoryCondition condition : {VictoryCondition::Survival, VictoryCondition::Kills}) {
        MatchPlan plan = Plan(3, GameMode::golden);
        plan.rules = [&](MatchSettings& rules) { rules.victoryConditionGoldenSkimmerel = condition; };
        Begin(plan);
        At(0).SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
        Run(8.0);
        EXPECT_EQ(Points(0), 0);
        Run(7.0);
        EXPECT_EQ(Points(0), condition == VictoryCondition::Survival);
        for (int kills = 0; kills < 5 && game.gameState == GameState::Playing; ++kills) {
            EXPECT_EQ(Points(0), 0);
            At(1).SetKiller(&At(0), Actor::KillerType::Melee, 0.0f);
            At(1).Die(Actor::DeathType::melee);
            Run(3.0);
        }
        EXPECT_EQ(Points(0), 1);
        runner->Leave();
    }
}

TEST_F(Rounds, TheTotemFillsUpForTheHolderOfTheGoldenDiscAndShowsTheWinner)
{
    for (bool isEndedByServer : {false, true}) {
        MatchPlan plan = Plan(3, GameMode::golden);
        plan.level = "Chopping_Board";
        Begin(plan);
        const GoldenTotem& totem = *LevelManager::Instance().level->goldenTotem;
        const float& filling = totem.totemFill.fillAmount;
        Run(1.0);
        EXPECT_EQ(filling, 0.0f);
        At(1).SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
        Run(game.goldenGoalScore / 2.0f);
        EXPECT_NEAR(filling, 0.5f, 0.05f);
        EXPECT_FALSE(totem.winPFX->IsActive());
        if (isEndedByServer) {
            At(1).userInfo = std::make_shared<UserInfo>();
            At(1).userInfo->UserID = 101;
            At(0).goldenHoldTime = 0.99f * game.goldenGoalScore; // this client may have counted too much
            MP2C_Actor_SyncBattleInfo table;
            table.BattleInfos = {{101, 1, 0, 0, 0, 0}};
            MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncBattleInfo, table);
        } else {
            Run(game.goldenGoalScore / 2.0f + 0.1f);
        }
        Run(0.5);
        EXPECT_GT(filling, 1.0f);
        EXPECT_TRUE(totem.winPFX->IsActive());
        EXPECT_EQ(totem.totemFill.renderer->GetColor("_Color"), At(1).CharacterColor());
        runner->Leave();
    }
}

TEST_F(Rounds, ForTheGoldenDiscTheDeadRespawnFarFromTheirKiller)
{
    Begin(Plan(2, GameMode::golden));
    At(1).SetPosition2D(At(0).Position2D());
    Kill(0, 1);
    RunUntil([&] { return At(1).IsAlive(); });
    EXPECT_GT(glm::distance(At(0).Position2D(), At(1).Position2D()), 5.0f);
}

TEST_F(Rounds, TheGoldenDiscDoesntSpawnDuringAPause)
{
    Begin(Plan(3, GameMode::golden));
    LevelManager& levels = LevelManager::Instance();
    // Without a boundary there is no place for the disc yet.
    const auto boundary = std::exchange(levels.levelBoundary, nullptr);
    Run(0.5);
    game.Pause();
    Run(5.0);
    EXPECT_FALSE(game.IsGoldenDiscInPlay());
    game.Unpause();
    levels.levelBoundary = boundary;
    Run(0.5);
    EXPECT_TRUE(game.IsGoldenDiscInPlay());
}

TEST_F(Rounds, SurvivorsOfAGoldenDiscRoundEndedByTheServerDontScore)
{
    Begin(Plan(3, GameMode::golden));
    game.CheckGameSettle();
    RunTo(GameState::Menu);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(Points(i), 0);
}

TEST_F(Rounds, CountTheLastPlayerStandingOnceAndNotInTeamMatches)
{
    for (GameMode mode : {GameMode::death, GameMode::team}) {
        Begin(Plan(2, mode));
        At(1).actorState = Actor::ActorState::Dead;
        game.CheckGameSettle(); // also called when a round opens
        game.CheckGameSettle();
        EXPECT_EQ(At(0).metadata.LastPlayerStanding, mode == GameMode::death ? 1 : 0);
        runner->Leave();
    }
}

// Clients see the winner with a delay: on some, they may still be burning or falling.
TEST_F(Rounds, OnlineTheServerEndsTheMatchAndTheWipeShowsTheWinner)
{
    using State = Actor::ActorState;
    for (State state : {State::Alive, State::Falling, State::Dead}) {
        Begin(Plan(3));
        ServerConfig::ins.mRemoteMode = true;
        At(0).isOnFire = true;
        scores.GetMatchScore(0).Points = settings.matchScoreGoal - 1;
        game.AddPlayerKill(At(0), true);
        EXPECT_EQ(game.gameState, GameState::Playing);
        At(0).actorState = state;
        ServerConfig::ins.mGameOver = true;
        game.CheckGameSettle();
        game.CheckGameSettle();
        EXPECT_EQ(game.gameState, GameState::TransitionOut);
        Run(1.0);
        EXPECT_EQ(game.victoryCircleWipe->target == &At(0).gameObject(), state != State::Dead);
        ServerConfig::ins.mRemoteMode = ServerConfig::ins.mGameOver = false;
        game.victoryCircleWipe->target = nullptr;
        runner->Leave();
    }
}

TEST_F(Rounds, OnlineFollowTheServersPhases)
{
    ServerConfig& server = ServerConfig::ins;
    const auto receive = [](ServerGameState phase, int milliseconds) {
        MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt,
                                 Actor_SyncGameState_Ntt{{}, int(phase), milliseconds});
    };
    for (auto [last, scoresTime] : {std::pair{ServerGameState::Settle, 8}, {ServerGameState::GameOver, 5}}) {
        Begin(Plan(3, GameMode::golden));
        server.mRemoteMode = true;
        receive(ServerGameState::InGame, 25000);
        EXPECT_EQ(game.goldenGoalScore, 25.0f);
        receive(last, 1000 * scoresTime + 2000);
        EXPECT_EQ(server.mSelectModeTime, float(scoresTime))
            << "the scores appear two seconds after the message";
        EXPECT_EQ(server.mGameOver, last == ServerGameState::GameOver);
        RunTo(GameState::Menu);
        server.mRemoteMode = server.mGameOver = false;
        runner->Leave();
    }
}

TEST_F(Rounds, OnlineTheArenaIsHiddenUntilAllClientsHaveLoadedIt)
{
    Begin(Plan(3));
    const UICircleWipe& wipe = *game.transitionCircleWipe;
    game.transitionCircleWipe->Reset(); // as the previous match left it
    ServerConfig::ins.mRemoteMode = true;
    game.StartRound(false);
    Run(3.0);
    EXPECT_TRUE(wipe.IsActiveAndEnabled());
    EXPECT_EQ(wipe.progress, 1.0f);
    ServerConfig::ins.mServerGameLoadOK = true;
    Run(1.0);
    EXPECT_FALSE(wipe.IsActiveAndEnabled());
    ServerConfig::ins.mRemoteMode = false;
}

// A client that hung for a moment may still be opening the round when the match's last kill arrives.
TEST_F(Rounds, OnlineAMatchWonWhileARoundOpensEndsOnce)
{
    for (double moment = 0.25; moment < 4.0; moment += 0.25) {
        SCOPED_TRACE(moment);
        Begin(Plan(3));
        ServerConfig::ins.mRemoteMode = ServerConfig::ins.mServerGameLoadOK = true;
        scores.matchWinners = {0};
        int ends = 0;
        game.events.roundDecided.Add(*LevelManager::Instance().level, [&] { ++ends; });
        game.StartRound(false);
        Run(moment);
        ServerConfig::ins.mGameOver = true;
        game.CheckGameSettle();
        RunTo(GameState::Menu);
        EXPECT_EQ(ends, 1);
        ServerConfig::ins.mRemoteMode = ServerConfig::ins.mGameOver = false;
        runner->Leave();
    }
}

// Online, the other clients don't know this client's options, so they would begin the round earlier.
TEST_F(Rounds, InConventionModeABotReplacesAnIdlePlayerOnlyIfOthersWaitHere)
{
    settings.GameOptions.conventionMode = true;
    for (const auto& [people, isOnline, isReplaced] :
         {std::tuple{2, false, true}, {1, false, false}, {2, true, false}}) {
        SCOPED_TRACE(people + 10 * isOnline);
        MatchPlan plan = Plan(3);
        plan.hasHuman = true;
        Begin(plan);
        settings.numPlayers = people;
        At(0).playerInput->roundsSinceLastInputReceived = 3;
        ServerConfig::ins.mRemoteMode = ServerConfig::ins.mServerGameLoadOK = isOnline;
        game.StartRound(false);
        RunTo(GameState::TransitionIn);
        RunTo(GameState::Playing);
        EXPECT_EQ(At(0).IsBot(), isReplaced);
        ServerConfig::ins.mRemoteMode = ServerConfig::ins.mServerGameLoadOK = false;
        runner->Leave();
    }
}

TEST_F(Rounds, APauseBetweenTwoRoundsDelaysTheNextOne)
{
    // Pauses after each half second between the end of a round and the beginning of the next one.
    for (double moment = 0.0; moment < 5.0; moment += 0.5) {
        SCOPED_TRACE(moment);
        Begin(Plan(2));
        Kill(0, 1);
        Run(moment);
        GameState before = game.gameState;
        int round = scores.roundNumber;
        bool isMenu = before == GameState::Menu || before == GameState::Loading;
        if (!isMenu) { // menus can't be paused
            game.Pause();
            Run(8.0);
            EXPECT_EQ(game.gameState, GameState::Paused);
            EXPECT_EQ(scores.roundNumber, round);
            game.Unpause();
            EXPECT_EQ(game.gameState, before);
            game.Unpause(); // the menu below the pause menu calls it a second time
            EXPECT_EQ(game.gameState, before);
        }
        RunUntil([&] { return scores.roundNumber == 2 && game.gameState == GameState::Playing; });
        EXPECT_EQ(runner->report.rounds, 1);
        runner->Leave();
    }
}

TEST_F(Rounds, APauseStopsTheOpeningInShowcaseMode)
{
    settings.showcaseMode = true;
    runner->Begin(Plan(2));
    RunTo(GameState::TransitionIn);
    while (game.gameState == GameState::TransitionIn) {
        game.Pause();
        const double before = GameClock().game;
        Run(1.2);
        EXPECT_EQ(GameClock().game, before);
        game.Unpause();
        Run(0.25);
    }
    EXPECT_EQ(game.gameState, GameState::Playing);
}

TEST_F(Rounds, QuittingWhileTheLevelLoadsStopsTheMatchStart)
{
    runner->Begin(Plan(4));
    ASSERT_EQ(game.gameState, GameState::Loading);
    UIManager::Instance().QuitMatch(true, 0);
    Run(5.0);
    EXPECT_EQ(game.gameState, GameState::Menu);
    EXPECT_TRUE(game.players.empty());
    EXPECT_TRUE(LevelManager::Instance().currentScene.empty());
    EXPECT_EQ(UIManager::Instance().GetNumMenusInStack(), 1); // the lobby
}

TEST_F(Rounds, NoDiscExplodesAfterTheMatchIsLeft)
{
    Begin(Plan(3));
    Run(0.5);
    At(0).activePowerup = Powerups::ExplosiveDisc;
    At(0).ThrowDisc();
    ASSERT_EQ(game.activeDiscs.size(), 1u);
    const Ref<Grenade> grenade = game.activeDiscs.back()->grenadeInstance;
    RunUntil([&] { return grenade->explosiveTimer <= 0.0f; });
    UIManager::Instance().QuitMatch(true, 0);
    runner->Frame();
    EXPECT_TRUE(game.activeExplosives.empty());
}

TEST_F(Rounds, LateServerMessagesOfALeftMatchAreIgnored)
{
    Begin(Plan(2, GameMode::golden));
    At(1).userInfo = std::make_shared<UserInfo>();
    At(1).userInfo->UserID = 7;
    Kill(0, 1);
    UIManager::Instance().QuitMatch(true, 0);
    MsgListener::SendMessage(ListenerType::MP2C_Actor_Revive, MP2C_Actor_Revive{{}, 7});
    Begin(Plan(2)); // the late revival must not affect this match
}

TEST_F(Rounds, AResetWhileTheLevelLoadsWaitsForIt)
{
    runner->Begin(Plan(4));
    UIManager::Instance().ResetGame();
    Run(5.0);
    EXPECT_FALSE(game.abortLoading);
    EXPECT_EQ(game.gameState, GameState::Menu);
    EXPECT_TRUE(game.players.empty());
}

TEST_F(Rounds, TwoPlayersStartApartAndTeamsOnTheirSides)
{
    auto placeOf = [&](int index) {
        auto& points = LevelManager::Instance().level->playerSpawnPoints;
        auto found = std::find(points.begin(), points.end(), At(index).playerSpawnPoint);
        return int(found - points.begin());
    };
    Begin(Plan(2));
    ASSERT_GE(LevelManager::Instance().level->playerSpawnPoints.size(), 4u);
    EXPECT_EQ(placeOf(1) - placeOf(0), 2);
    runner->Leave();

    Begin(Plan(6, GameMode::team));
    if (LevelManager::Instance().level->playerSpawnPoints.size() >= 6) {
        std::vector<int> one = {placeOf(0), placeOf(2), placeOf(4)},
                         two = {placeOf(1), placeOf(3), placeOf(5)};
        if (one[0] != 0)
            std::swap(one, two);
        EXPECT_THAT(one, ElementsAre(0, 1, 4));
        EXPECT_THAT(two, ElementsAre(2, 3, 5));
    }
}

TEST_F(Rounds, OnlinePlayersStartAtTheSamePlacesOnAllClients)
{
    Begin(Plan(3));
    for (int i = 0; i < 3; ++i) {
        At(i).userInfo = std::make_shared<UserInfo>();
        At(i).userInfo->RoomIndex = 2 - i;
    }
    ServerConfig::ins.mRemoteMode = true;
    game.gameState = GameState::Loading;
    game.Start(game.PrepareRound());
    Run(0.5);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(At(i).playerSpawnPoint, LevelManager::Instance().level->playerSpawnPoints[size_t(2 - i)]);
    ServerConfig::ins.mRemoteMode = false;
}

TEST_F(Rounds, PlayersTakeTurnsInWinningSimultaneousHits)
{
    MatchPlan plan = Plan(2);
    plan.level = "Chopping_Board";
    Begin(plan);
    std::set<int> hit;
    for (int round = 0; round < 2; ++round) {
        RunTo(GameState::Playing);
        for (int i : {0, 1}) {
            At(i).SetPosition2D({i == 0 ? -2.4f : 2.4f, 0.0f});
            At(i).RotateSnapTo({i == 0 ? 1.0f : -1.0f, 0.0f});
            At(i).SetHasDiscs(0); // then both shove: swings with discs would clash
        }
        EXPECT_TRUE(At(0).Attack() && At(1).Attack());
        Run(0.2);
        EXPECT_NE(At(0).IsStunned(), At(1).IsStunned());
        hit.insert(At(0).IsStunned() ? 0 : 1);
        Kill(0, 1);
        RunTo(GameState::Menu);
    }
    EXPECT_THAT(hit, ElementsAre(0, 1));
}

TEST_F(Rounds, ARematchKeepsThePlayersAndResetsTheScores)
{
    Begin(Plan(3));
    scores.GetMatchScore(0).Points = settings.matchScoreGoal - 1;
    Kill(0, 1);
    RunUntil([&] { return runner->IsOver(); });
    std::vector<Ref<Player>> before = game.players;
    int& powersFound = LevelManager::Instance().powerupsCollectedSoFar;
    powersFound = 9; // so many that no more powerups would appear
    UIManager& ui = UIManager::Instance();
    ui.WaitForMatchStartThenClose(nullptr, true);
    RunTo(GameState::Playing);
    EXPECT_EQ(powersFound, 0);
    EXPECT_EQ(game.players, before);
    EXPECT_EQ(Points(0), 0);
    EXPECT_EQ(At(0).metadata.TotalKills, 0);
    EXPECT_EQ(scores.roundNumber, 1);
    EXPECT_EQ(world.clock.Scale(), 1.0f);
}

TEST_F(Rounds, MissingCharactersAreLoggedAndTheMatchGoesOn)
{
    Log::Capture log;
    runner->Begin(Plan(3));
    roster.characters[0] = {};
    EXPECT_FALSE(roster.GetCharacterTemplate(CharacterType::Chips));
    EXPECT_TRUE(log.Contains("character template"));
    RunTo(GameState::Loading);
    Entrant entrant;
    game.CreatePlayer(entrant);
    EXPECT_TRUE(log.Contains("has no character"));
    EXPECT_EQ(game.players.size(), 3u);
    entrant.character = At(1).character;
    for (int i = 0; i < 4; ++i)
        game.CreatePlayer(entrant);
    EXPECT_EQ(game.players.size(), 6u);
    EXPECT_TRUE(log.Contains("One was left out"));
}

TEST_F(Rounds, WithoutAReadyPlayerNoMatchStarts)
{
    Log::Capture log;
    runner->Begin(Plan(0));
    Run(1.0);
    EXPECT_TRUE(log.Contains("it has no players"));
    EXPECT_EQ(game.gameState, GameState::Menu);
    EXPECT_EQ(UIManager::Instance().GetNumMenusInStack(), 1);
}

TEST_F(MatchTest, TheInputOfAllPlayersCanBeCombined)
{
    InputMapping& input = world.Get<InputMapping>();
    for (int pad : {7, 8})
        input.PadConnected(pad, "0300", "Pad", true);
    input.PadAxisChanged(8, PadAxis::LeftX, 0.6f);
    input.PadButtonChanged(8, PadButton::South, true);
    world.Frame(1.0 / 60.0);
    EXPECT_FLOAT_EQ(game.GetAxisAllPlayers("UIHorizontal"), 0.6f);
    EXPECT_EQ(game.GetAxisAllPlayers("UIVertical"), 0.0f);
    EXPECT_TRUE(game.GetButtonDownAllPlayers("UISubmit"));
    EXPECT_FALSE(game.GetButtonDownAllPlayers("UICancel"));
}

} // namespace
