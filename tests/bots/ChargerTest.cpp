#include "fighters/Charger.h"
#include "bots/ChargerAI.h"
#include "tests/core/MatchFixture.h"

namespace {

struct Chargers : ScriptedMatch {
    Charger& Place(Vec2 at, float angle)
    {
        MatchPlan plan;
        plan.fighters = 2;
        plan.level = "Chopping_Board";
        Begin(plan);
        At(0).SetPosition2D({0.0f, 0.0f});
        At(1).SetPosition2D({-15.0f, 8.0f});
        Charger& charger = *Template::Find("Charger")->Make(nullptr, ToVec3(at, Actor::zPos)).Get<Charger>();
        charger.RotateSnapTo(Rotated({0.0f, 1.0f}, angle));
        charger.Get<ChargerAI>()->botDifficulty = BotDifficulty::hard;
        return charger;
    }
};

TEST_F(Chargers, NoticeAPlayerInFrontOfThemAndCharge)
{
    Charger& charger = Place({0.0f, -7.0f}, 0.0f);
    ChargerAI& brain = *charger.Get<ChargerAI>();
    RunUntil([&] { return !brain.playersInMemory.empty(); }, 3.0);
    RunUntil([&] { return charger.isLunging; }, 20.0);
}

TEST_F(Chargers, ForgetPlayersTheyHaveNotSeenForAWhile)
{
    Charger& charger = Place({0.0f, -7.0f}, 0.0f);
    ChargerAI& brain = *charger.Get<ChargerAI>();
    brain.SetEnabled(false);
    brain.BecomeAwareOfPlayer(At(0));
    EXPECT_TRUE(brain.IsAwareOfPlayer(At(0)));
    for (int i = 0; i < 60 * 4; ++i) {
        runner->Frame();
        brain.ForgetPlayerOverTime(At(0));
    }
    EXPECT_FALSE(brain.IsAwareOfPlayer(At(0)));
    brain.BecomeAwareOfPlayer(At(0));
    Kill(1, 0);
    EXPECT_FALSE(brain.IsAwareOfPlayer(At(0)));
}

} // namespace
