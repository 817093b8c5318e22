#include "app/MatchRunner.h"
#include "arena/Debris3D.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "engine/object/Template.h"
#include "fighters/Player.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

// What chance has in store after two minutes of six bots that hold every powerup in turn: the same only while
// all that decides a match was the same. In the other show sparks fly elsewhere, and hats all the time.
std::pair<uint32_t, uint32_t> Play(int seed, bool isOtherShow)
{
    MatchRunner runner;
    MatchPlan plan;
    plan.seed = seed;
    plan.mode = MatchPlan::Mode(seed % 3);
    plan.fighters = 6;
    runner.Begin(plan);
    Random::Show().Seed(isOtherShow);
    for (int frame = 1; frame < 8000 && !runner.IsOver(); ++frame) {
        runner.Frame();
        if (!GameManager::IsPlaying())
            continue;
        Player& player = *runner.Game().players[size_t(frame / 90) % 6];
        if (frame % 90 == 0)
            player.StartPowerup(PowerupType(1 << (frame / 90 % 13 + 1)));
        if (isOtherShow && frame % 6 == 0) {
            GameObject& hat = Template::Find("HatDebris")->Make();
            hat.SetPosition(player.Position());
            hat.Get<Debris3D>()->ApplyForce({1.0f, 0.0f, 0.0f});
        }
    }
    return {Random::Play().Next(), Random::Own().Next()};
}

} // namespace

TEST(Show, ChangesNoMatch)
{
    UseGameContent();
    for (int seed = 1; seed <= 3; ++seed)
        EXPECT_EQ(Play(seed, false), Play(seed, true)) << "seed " << seed;
}
