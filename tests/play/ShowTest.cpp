#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "fighters/Player.h"
#include "settings/MatchSettings.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

// What chance has in store after some minutes of six bots that hold every powerup in turn: the same only
// while all that decides a match was the same.
std::pair<uint32_t, uint32_t> PlayWithShow(int seed, int showSeed)
{
    MatchRunner runner;
    MatchPlan plan;
    plan.seed = seed;
    plan.fighters = 6;
    plan.rules = [](MatchSettings& rules) { rules.matchLength = MatchLength::Long; };
    runner.Begin(plan);
    Random::Show().Seed(showSeed);
    for (int frame = 1; frame < 12000 && !runner.IsOver(); ++frame) {
        runner.Frame();
        if (frame % 90 == 0 && GameManager::IsPlaying())
            runner.Game().players[size_t(frame / 90) % 6]->StartPowerup(
                PowerupType(1 << (frame / 90 % 13 + 1)));
    }
    return {Random::Play().Next(), Random::Own().Next()};
}

} // namespace

TEST(Show, ItsChanceChangesNoMatch)
{
    UseGameContent();
    for (int seed = 1; seed <= 3; ++seed)
        EXPECT_EQ(PlayWithShow(seed, 1), PlayWithShow(seed, 2)) << "seed " << seed;
}
