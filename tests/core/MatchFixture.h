// Fixtures for tests that play matches. Each test has a world of its own.
#pragma once

#include "app/MatchRunner.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/data/StoredFiles.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/DataManager.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

struct MatchTest : testing::Test {
    static std::unique_ptr<MatchRunner> Open()
    {
        UseGameContent();
        return std::make_unique<MatchRunner>();
    }

    std::unique_ptr<MatchRunner> runner = Open();
    World& world = runner->world;
    GameManager& game = runner->Game();
    Roster& roster = Roster::Instance();
    Scoreboard& scores = Scoreboard::Instance();
    SettingsManager& settings = SettingsManager::Instance();
};

// A match whose fighters stand still, and die only when the test kills them.
struct ScriptedMatch : MatchTest {
    // Starts a match with disabled bots, and runs it until its first round is in play.
    void Begin(MatchPlan plan)
    {
        plan.includeTutorial = false;
        runner->Begin(plan);
        for (Player* player : game.players)
            if (auto* bot = player->Get<PlayerAI>())
                bot->SetEnabled(false);
        RunTo(GameState::Playing);
    }

    void Run(double seconds) { world.Run(seconds); }
    void RunTo(GameState state, double seconds = 30.0)
    {
        RunUntil([&] { return game.gameState == state; }, seconds);
    }
    template <class Condition>
    void RunUntil(Condition condition, double seconds = 30.0)
    {
        for (double end = world.clock.real + seconds; !condition() && world.clock.real < end;)
            runner->Frame();
        EXPECT_TRUE(condition());
    }

    Player& At(int index) { return *game.players[size_t(index)]; }
    void Kill(int killer, int victim)
    {
        At(victim).SetKiller(&At(killer), Actor::KillerType::Disc, 0.0f);
        At(victim).Die(Actor::DeathType::disc);
    }
    void Suicide(int victim)
    {
        At(victim).SetKiller(nullptr, Actor::KillerType::Suicide, 0.0f);
        At(victim).Die(Actor::DeathType::fall);
    }
};
