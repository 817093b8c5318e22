#include "tests/core/MatchFixture.h"

// A death without a player as the killer, for example by an explosion without an owner, must still end the
// round.
TEST_F(ScriptedMatch, ADeathWithoutAKillerAlsoEndsTheRound)
{
    MatchPlan plan;
    plan.fighters = 2;
    Begin(plan);
    Run(1.0);
    At(1).SetKiller(nullptr, Actor::KillerType::Explosion, 0.0f);
    At(1).Die(Actor::DeathType::explosion);
    RunUntil([&] { return game.gameState != GameState::Playing; }, 10.0);
}
