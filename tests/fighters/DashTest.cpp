#include "core/VectorExt.h"
#include "engine/data/Random.h"
#include "engine/render/RenderWorld.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"
#include "tests/fighters/FighterFixture.h"
#include "throwables/Disc.h"

class DashRules : public FighterTest {
protected:
    DashRules() { Floor({0, 0}, {200, 200}); }

    Player& WallBreaker(Vec2 at)
    {
        Player& player = Fighter(at);
        player.StartPowerup(PowerupType::DashThroughWalls);
        player.RotateSnapTo({1, 0});
        return player;
    }
    Disc* Throw(Player& player, Vec2 way)
    {
        player.RotateSnapTo(way);
        player.attacksLeft = player.HasDiscs();
        return player.ThrowDisc() ? player.thrownDiscs.back().Get() : nullptr;
    }
};

TEST_F(DashRules, EveryFighterHasADashDistance)
{
    int fighters = 0;
    for (const std::string& name : Template::AllNames()) {
        GameObject& made = Template::Find(name)->MakeInactive(nullptr);
        if (const Actor* actor = made.Get<Actor>()) {
            ++fighters;
            EXPECT_GT(actor->dashDistance, 0.0f) << name << " has no dashDistance";
            EXPECT_GT(actor->dashDistanceInvulnerable, 0.0f) << name << " has no dashDistanceInvulnerable";
        }
        made.DestroyNow();
    }
    EXPECT_GE(fighters, 2);
}

TEST_F(DashRules, ADashCoversTheFightersDashDistance)
{
    Player& player = Fighter({0, 0});
    ASSERT_TRUE(player.Dash(Vec2(1, 0)));
    while (player.IsDashing())
        Run(Clock::Step);
    EXPECT_NEAR(player.Position().x, player.dashDistance, 0.5f);
}

TEST_F(DashRules, ADashThatEndsInsideAWallGoesOnUntilItIsThrough)
{
    Wall({8, 0}, {12, 100}); // twice as thick as a dash is long
    struct Case {
        const char* what;
        std::function<void(Player&)> meanwhile;
    };
    const Case cases[] = {
        {"one dash", [](Player&) {}},
        {"the powerup is lost during the dash", [](Player& player) { player.ClearPowerups(); }},
        {"a second dash during the first one",
         [](Player& player) { player.canDash = true, player.Dash(Vec2(1, 0)); }},
    };
    float y = -20.0f;
    for (auto& [what, meanwhile] : cases) {
        SCOPED_TRACE(what);
        Player& player = WallBreaker({0.5f, y += 10.0f});
        ASSERT_TRUE(player.Dash(Vec2(1, 0)));
        Run(0.1f);
        meanwhile(player);
        Run(1.0f);
        EXPECT_TRUE(player.IsAlive());
        EXPECT_GT(player.Position().x, 14.0f);
        EXPECT_LT(player.Position().x, 22.0f);
        EXPECT_FALSE(player.insidesCollider->IsEnabled());

        // The wall is solid again.
        player.playerInput->inputMove = {-1, 0};
        Run(1.0f);
        EXPECT_GT(player.Position().x, 14.0f);
    }
}

TEST_F(DashRules, AFighterBehindAWallDoesntStopADashThroughIt)
{
    Wall({8, 0}, {12, 100});
    Player& player = WallBreaker({0.5f, 0});
    Fighter({15.1f, 0});
    Wall({17.2f, 0}, {2, 100}); // right behind the other fighter
    ASSERT_TRUE(player.Dash(Vec2(1, 0)));
    Run(1.0f);
    EXPECT_GT(player.Position().x, 14.0f);
    EXPECT_FALSE(player.IsDashing() || player.IsStunned());
}

TEST_F(DashRules, NoDashLeavesTheArenaThroughItsRim)
{
    Template::Find("Rim")->Make(&round->level->gameObject());
    for (float start : {19.0f, 18.6f, 17.0f, 15.0f, 13.5f}) {
        Player& player = WallBreaker({start, 0});
        ASSERT_TRUE(player.Dash(Vec2(1, 0)));
        Run(0.8f);
        EXPECT_LT(player.Position().x, 19.6f) << "from " << start;
        EXPECT_FALSE(player.IsDashing());
        player.SetPosition2D({-10.0f, 0.0f});
        player.gameObject().SetActive(false);
    }
}

// A fighter who is immune to slow motion covers several units in one physics step.
TEST_F(DashRules, ADashDuringSlowMotionDoesntSkipOverTheRim)
{
    Template::Find("Rim")->Make(&round->level->gameObject());
    for (float scale : {0.4f, 0.2f, 0.1f}) {
        for (float start = 13.0f; start < 19.2f; start += 0.1f) {
            Player& player = WallBreaker({start, 0});
            player.StartPowerup(PowerupType::TimeImmune);
            TimeKeeper::Instance().StopSlowMo();
            TimeKeeper::Instance().targetScale = scale;
            Run(0.1f);
            ASSERT_FLOAT_EQ(player.timeScaler, 1.0f / scale);
            player.SetPosition2D({start, 0});
            ASSERT_TRUE(player.Dash(Vec2(1, 0)));
            Run(0.8f);
            EXPECT_LT(player.Position().x, 19.6f) << "from " << start << " at " << scale;
            player.SetPosition2D({-10.0f, 0.0f});
            player.gameObject().SetActive(false);
        }
    }
}

TEST_F(DashRules, ASecondDashInsideTheRimDoesntLeaveTheArena)
{
    Template::Find("Rim")->Make(&round->level->gameObject());
    Player& player = WallBreaker({17.0f, 0});
    ASSERT_TRUE(player.Dash(Vec2(1, 0)));
    float furthest = 0.0f;
    for (int i = 0; i < 60; ++i) {
        Step();
        furthest = std::max(furthest, player.Position().x);
        if (i < 30 && Physics::InCircle(player.Position2D(), 0.3f, Layers::Obstacle))
            player.canDash = true, player.Dash(Vec2(1, 0));
    }
    EXPECT_GT(furthest, 19.2f);
    EXPECT_LT(furthest, 19.6f);
}

TEST_F(DashRules, ADashAcrossACornerOfTheRimEnds)
{
    Template::Find("Rim")->Make(&round->level->gameObject());
    Player& player = WallBreaker({0, 0});
    for (float degrees = 0.0f; degrees < 360.0f; degrees += 10.0f) {
        player.SetPosition2D({18.8f, 10.8f});
        ASSERT_TRUE(player.Dash(VectorExt::VectorFromAngle(degrees)));
        Run(1.0f);
        EXPECT_FALSE(player.IsDashing()) << degrees;
    }
}

// Dashes into the corners, where a fighter enters two walls of the rim at once and other fighters stand in
// the way. --gtest_random_seed=1, 2 and so on try other dashes.
TEST_F(ScriptedMatch, NoDashThroughWallsLeavesAnyLevelWithARim)
{
    int dashes = 0;
    Random dice(uint64_t(GTEST_FLAG_GET(random_seed)) + 7);
    const std::vector<LevelAsset> all = LevelManager::Instance().levelAssets;
    for (const LevelAsset& asset : all) {
        LevelManager::Instance().levelAssets = all; // a plan with a level removes all others from the list
        MatchPlan plan;
        plan.fighters = std::min(asset.maxPlayers, 6);
        plan.level = asset.path.substr(asset.path.find('/') + 1);
        SCOPED_TRACE(plan.level);
        Begin(plan);
        std::array<Collider*, 128> walls;
        Vec2 rim(0.0f);
        for (Collider* wall : Physics::InBox(Vec2(0.0f), Vec2(60.0f), 0.0f, Layers::Obstacle, walls))
            if (wall->gameObject().Is(Tags::OOB))
                rim = glm::max(rim, wall->Position2D());
        for (int round = 0; round < 70 && rim.x > 0.0f; ++round) {
            for (Player* player : game.players) {
                player->Init(Player::Entry::Round);
                player->SetHasDiscs(1);
                player->StartPowerup(PowerupType::DashThroughWalls);
                Vec2 side(dice.Range(0, 2) ? 1.0f : -1.0f, dice.Range(0, 2) ? 1.0f : -1.0f);
                Vec2 corner = (rim - 0.45f) * side;
                player->SetPosition2D(corner - side * Vec2(dice.Range(0.7f, 5.0f), dice.Range(0.7f, 5.0f)));
                dashes += player->Dash(corner - player->Position2D());
            }
            Run(1.0);
            for (Player* player : game.players)
                EXPECT_TRUE(std::abs(player->Position2D().x) < rim.x &&
                            std::abs(player->Position2D().y) < rim.y && !player->IsDashing())
                    << player->Position2D().x << "," << player->Position2D().y;
        }
        runner->Leave();
    }
    EXPECT_GE(dashes, 2000);
}

TEST_F(DashRules, TheNextDashMustRechargeFasterWithCoffeeAndSlowerInSlime)
{
    auto wait = [&](void (*prepare)(Player&)) {
        Player& player = Fighter({0, 0});
        prepare(player);
        EXPECT_TRUE(player.Dash());
        int steps = 0;
        for (; !player.Dash() && steps < 200; ++steps)
            Step();
        player.SetPosition2D({-60, 0});
        return steps;
    };
    const int usual = wait([](Player&) {});
    EXPECT_GT(usual, 15);
    EXPECT_LT(wait([](Player& player) { player.StartPowerup(PowerupType::MoveFaster); }), usual);
    EXPECT_GT(wait([](Player& player) { player.SetIsSlimed(true); }), usual);
}

TEST_F(DashRules, ADashDisarmsTheVictimOnlyIfTheRulesSaySo)
{
    for (bool disarms : {false, true}) {
        round->settings->MatchSettings.dashDisarmsOpponents = disarms;
        float y = disarms ? 20.0f : 0.0f;
        Player& dasher = Fighter({-4, y}, Teams::None, 0);
        Player& victim = Fighter({0, y}, Teams::None, 2);
        Wall({2.1f, y}, {2, 6}); // keeps the victim in the dash's way
        dasher.Dash(Vec2(1, 0));
        Run(0.3f);
        EXPECT_EQ(victim.HasDiscs(), disarms ? 1 : 2);
        EXPECT_EQ(victim.metadata.DisarmedByPlayers, disarms ? 1 : 0);
        EXPECT_EQ(dasher.metadata.Pushes, 1);
    }
}

TEST_F(DashRules, NoTeleportOrDashFollowsIfTheDiscIsTooNear)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
    player.StartPowerup(PowerupType::TeleportDisc);
    Disc* disc = Throw(player, {1, 0});
    ASSERT_TRUE(disc);
    disc->SetPosition2D({2, 0});
    EXPECT_TRUE(player.Dash());
    EXPECT_FALSE(player.IsDashing());
    EXPECT_LT(glm::length(player.Position2D()), 0.01f);
    EXPECT_EQ(player.metadata.Teleports, 0);
}

TEST_F(DashRules, NoTeleportOutOfAPitIfItCantSaveThePlayer)
{
    for (bool wasSavedBefore : {false, true}) {
        Player& player = Fighter({0, 0}, Teams::None, 1);
        player.StartPowerup(PowerupType::TeleportDisc);
        ASSERT_TRUE(Throw(player, {1, 0}));
        player.fallsSaved = wasSavedBefore;
        player.SetPosition2D({150, 0});
        Run(wasSavedBefore ? 0.1f : 0.5f); // 0.5 s: too deep to be saved
        ASSERT_TRUE(player.isFalling);
        EXPECT_FALSE(player.Teleport()); // as bots do, without pressing dash
    }
}

TEST_F(DashRules, ATeleportUsesUpAnExplosiveDiscWhichSoonRespawns)
{
    Player& player = Fighter({0, 0}, Teams::None, 1);
    player.StartPowerup(PowerupType::TeleportDisc);
    player.StartPowerup(PowerupType::ExplosiveDisc);
    ASSERT_TRUE(Throw(player, {1, 0}));
    Run(0.25f);
    ASSERT_TRUE(player.Dash());
    EXPECT_GT(player.Position().x, 4.0f);
    EXPECT_EQ(player.HasDiscs(), 0);
    EXPECT_TRUE(player.thrownDiscs.empty());
    Run(0.3f);
    EXPECT_EQ(player.HasDiscs(), 1);
}

TEST_F(DashRules, ATeleportIsntHarmedByTheFireOrIceOfTheDisc)
{
    for (PowerupType power : {PowerupType::FireDisc, PowerupType::SlimeDisc}) {
        Player& player = Fighter({0, power == PowerupType::FireDisc ? 40.0f : 0.0f});
        player.StartPowerup(PowerupType::TeleportDisc);
        player.StartPowerup(power);
        ASSERT_TRUE(Throw(player, {1, 0}));
        Run(0.25f);
        ASSERT_TRUE(player.Dash());
        EXPECT_GT(player.Position().x, 4.0f);
        Run(1.0f);
        EXPECT_FALSE(player.isOnFire || player.IsSlimed());
    }
}

TEST_F(DashRules, DebugLinesBrieflyShowWhetherADashIsSafe)
{
    Wall({4, 0}, {2, 100});
    Player& player = Fighter({0, 0});
    auto& lines = world.Get<RenderWorld>().lines;
    const size_t before = lines.size();
    auto colourFor = [&](Vec2 way) {
        player.IsDashSafe(way, true, true, true, true);
        return lines.back()->endColour;
    };
    EXPECT_EQ(colourFor({-1, 0}), Color(0.0f, 1.0f, 0.0f));
    EXPECT_EQ(colourFor({1, 0}), Color(1.0f, 0.0f, 0.0f));
    EXPECT_EQ(lines.size(), before + 2);
    Run(3.1f);
    EXPECT_EQ(lines.size(), before);
}
