#include "arena/LevelManager.h"
#include "core/Layers.h"
#include "input/PlayerInput.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"

namespace {

using State = AI::AIState;
using Button = PlayerAI::ButtonType;

// A match whose bots are disabled. Each test enables those that it needs.
struct Bots : ScriptedMatch {
    void Open(BotDifficulty difficulty = BotDifficulty::medium)
    {
        MatchPlan plan;
        plan.fighters = 3;
        plan.difficulty = difficulty;
        plan.level = "Chopping_Board";
        Begin(plan);
    }
    PlayerAI& Bot(int index) { return *At(index).Get<PlayerAI>(); }
    PlayerInput& Intents(int index) { return *At(index).playerInput; }
    // Runs this number of frames. Returns in how many of them the intent was set.
    int Count(bool PlayerInput::* intent, int frames)
    {
        int count = 0;
        for (int i = 0; i < frames; ++i) {
            count += Intents(0).*intent;
            runner->Frame();
        }
        return count;
    }
};

TEST_F(Bots, PressAButtonForOneFrameAndNotAgainTooSoon)
{
    Open();
    PlayerAI& bot = Bot(0);
    bot.inputTimer = 1.0f;
    bot.PushButtonDown(Button::attack);
    EXPECT_EQ(Count(&PlayerInput::inputAttack, 5), 1);
    bot.PushButtonDown(Button::attack);
    bot.PushButtonDown(Button::throwdisc);
    EXPECT_FALSE(Intents(0).inputAttack);
    EXPECT_FALSE(Intents(0).inputThrow);
    bot.PushButtonDown(Button::dash);
    EXPECT_EQ(Count(&PlayerInput::inputDash, 5), 1);
    // If two frames saw the press, the second dash would fail, be buffered and be carried out later.
    EXPECT_EQ(At(0).metadata.Dashes, 1);
    EXPECT_EQ(Intents(0).inputBuffer.Count(), 0);
}

TEST_F(Bots, HoldTheThrowButtonAndReleaseItOnce)
{
    Open();
    PlayerAI& bot = Bot(0);
    bot.inputTimer = 1.0f;
    bot.holdThrowDownRoutine = bot.Start(bot.HoldButtonDown(Button::throwdisc, 0.5f));
    Run(0.25);
    EXPECT_TRUE(Intents(0).inputThrowHeld);
    EXPECT_EQ(Count(&PlayerInput::inputThrow, 60), 1);
    EXPECT_FALSE(Intents(0).inputThrowHeld);
}

TEST_F(Bots, DontAttackInTheFirstMomentOfARound)
{
    Open();
    PlayerAI& bot = Bot(0);
    bot.SetEnabled(true);
    game.gameState = GameState::TransitionIn;
    bot.Init();
    Run(1.5);
    game.gameState = GameState::Playing;
    Run(0.8);
    EXPECT_EQ(bot.aggressionMod, 0.0f);
    Run(0.4);
    EXPECT_GT(bot.aggressionMod, 0.0f);
}

TEST_F(Bots, WanderInTheFirstSecondsOfEachRound)
{
    Open(BotDifficulty::easy);
    PlayerAI& bot = Bot(0);
    bot.SetEnabled(true);
    for (int other : {1, 2})
        At(other).SetIsInvulnerable(true); // so that the bot always has victims
    for (int round = 0; round < 4; ++round) {
        bot.Init(); // as at the start of a round
        for (int frame = 0; frame < 300; ++frame) {
            runner->Frame();
            ASSERT_FALSE(bot.fsm.Is(State::Attacking)) << "round " << round << ", frame " << frame;
        }
        Run(5.0);
    }
}

// Otherwise all bots would first run to the lower end of the arena.
TEST_F(Bots, FaceTheArenaBeforeTheRoundStarts)
{
    Open();
    Bot(0).SetEnabled(true);
    At(0).SetPosition2D({0.0f, -6.0f});
    At(0).RotateSnapTo({0.0f, -1.0f});
    game.gameState = GameState::TransitionIn;
    Run(0.6);
    EXPECT_GT(At(0).gameObject().Up2D().y, 0.9f);
}

TEST_F(Bots, StandStillInTheTutorial)
{
    Open();
    settings.GameOptions.teachMode = ServerConfig::ins.mTeachLevel = true;
    PlayerAI& bot = Bot(0);
    bot.SetEnabled(true);
    const Vec2 before = At(0).Position2D();
    Run(3.0);
    EXPECT_LT(glm::distance(At(0).Position2D(), before), 0.1f);
    settings.GameOptions.teachMode = ServerConfig::ins.mTeachLevel = false;
    Run(3.0);
    EXPECT_GT(glm::distance(At(0).Position2D(), before), 1.0f);
}

TEST_F(Bots, ReleaseAllButtonsWhenAHumanTakesOver)
{
    Open();
    Bot(0).SetEnabled(true);
    Run(1.0);
    Ref<PlayerAI> bot = Bot(0);
    bot->inputTimer = 1.0f;
    bot->PushButtonDown(Button::attack);
    bot->RemoveComponent();
    EXPECT_EQ(Intents(0).inputMove, Vec2(0.0f));
    EXPECT_FALSE(Intents(0).inputAttack || Intents(0).inputThrowHeld || Intents(0).inputIsEnabled);
    runner->Frame();
    EXPECT_FALSE(bot);

    // When the human player leaves, the next bot must have exactly one path component again.
    At(0).gameObject().Add<PlayerAI>().InitPathSettings();
    EXPECT_EQ(At(0).gameObject().GetAllInChildren<SmoothPath>().size(), 1u);
}

TEST_F(Bots, GoForAGoldenDiscBeforeAnythingElse)
{
    Open();
    PlayerAI& bot = Bot(0);
    bot.gettingBearingsTimer = 0.0f;
    game.ServerSpawnGoldenDisc(1, Vec3(0.0f, 0.0f, Actor::zPos), At(0));
    runner->Frame();
    bot.ScanPointsOfInterest();
    ASSERT_TRUE(bot.desireTarget);
    EXPECT_TRUE(bot.desireTarget->Get<Disc>()->IsGoldenDisc());
    EXPECT_EQ(bot.bestDesireSoFar, 100.0f);
    bot.ConsiderChangingState();
    EXPECT_TRUE(bot.Is(State::Collecting));

    // Also while all opponents are dead, since they come back to life in this mode.
    bot.fsm.ChangeState(State::Wandering);
    settings.SelectMatchType(GameMode::golden);
    Kill(0, 1);
    Kill(0, 2);
    bot.ConsiderChangingState();
    EXPECT_TRUE(bot.Is(State::Collecting));
}

TEST_F(Bots, FetchTheGoldenDiscFromACorner)
{
    Open();
    Bot(0).SetEnabled(true);
    for (Player* player : game.players)
        player->team = Teams::One; // there are no opponents to react to
    for (Vec2 corner : {Vec2(18.6f, 10.1f), Vec2(18.6f, -10.1f), Vec2(-18.6f, -10.1f), Vec2(-18.6f, 10.1f)}) {
        game.ServerSpawnGoldenDisc(1, ToVec3(corner, Actor::zPos), At(0));
        RunUntil([&] { return !game.IsGoldenDiscInPlay(); }, 10.0);
    }
}

// The bot's target has died: it changes to Wandering, and in the same update to Collecting.
TEST_F(Bots, WalkToTheNewTargetAfterTwoStateChangesAtOnce)
{
    Open();
    PlayerAI& bot = Bot(0);
    bot.gettingBearingsTimer = 0.0f;
    bot.targetObject = At(1).gameObject();
    bot.victimTarget = At(1);
    bot.fsm.ChangeState(State::Attacking);
    const Vec2 gold(12.0f, 0.0f);
    game.ServerSpawnGoldenDisc(1, ToVec3(gold, Actor::zPos), At(0));
    Kill(2, 1);
    Run(0.1);

    bot.createPathTimer = 1.0f;
    bot.reachedEndOfPath = true;
    bot.fsm.Update();
    ASSERT_TRUE(bot.Is(State::Collecting));
    Run(0.1);
    EXPECT_LT(glm::distance(bot.GetFinalWaypointPosition(), gold), 1.5f);
}

TEST_F(Bots, ThrowAndDashInTheIntendedDirectionWhileWalking)
{
    Open(BotDifficulty::impossible);
    Run(0.1); // until the fighters react to input
    Player& thrower = At(0);
    for (PowerupType power : {Powerups::None, Powerups::ReverseInputs}) {
        thrower.StartPowerup(power);
        thrower.SetPosition2D({0.0f, -9.0f});
        thrower.SetHasDiscs(1);
        thrower.attacksLeft = 1;
        thrower.thrownDiscs.clear();
        Intents(0).inputMove = {-1.0f, 0.0f};
        Run(0.2);
        Bot(0).inputTimer = 1.0f;
        At(1).SetPosition2D(thrower.Position2D() + Vec2(5.0f, 5.0f));
        Bot(0).Throw(At(1));
        Run(0.05);
        ASSERT_FALSE(thrower.thrownDiscs.empty());
        EXPECT_GT(glm::dot(thrower.thrownDiscs[0]->throwDirection, Normalized(Vec2(1.0f))), 0.95f);

        Intents(0).inputMove = {-1.0f, 0.0f};
        Run(0.2);
        EXPECT_TRUE(Bot(0).Dash({0.0f, 1.0f}, false, true, true, false));
        Run(0.05);
        EXPECT_GT(thrower.dash.direction.y, 0.95f);
        Run(1.0);
    }
}

TEST_F(Bots, ThrowTheGoldenDiscOnlyIfHoldingItDoesntScore)
{
    Open();
    settings.SelectMatchType(GameMode::golden);
    Player& holder = At(0);
    holder.SetHasDiscs(1);
    holder.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    holder.SetPosition2D({12.0f, 0.0f});
    At(1).SetPosition2D({16.0f, 0.0f});
    holder.RotateSnapTo({1.0f, 0.0f});
    for (VictoryCondition condition : {VictoryCondition::Survival, VictoryCondition::Kills}) {
        settings.MatchSettings.victoryConditionGoldenSkimmerel = condition;
        int throws = 0;
        for (int i = 0; i < 100; ++i)
            throws += Bot(0).BestObjectToThrowAt() != nullptr;
        EXPECT_EQ(throws > 0, condition == VictoryCondition::Kills);
    }
}

TEST_F(Bots, AttackOnlyLivingOpponentsTheyCanSee)
{
    Open();
    Player &attacker = At(0), &other = At(1);
    GameObject& cover = GameObject::Create("Cover");
    cover.Add<CircleCollider>().radius = 1.5f;
    const auto hideBehind = [&](Layer layer, float x) {
        cover.SetLayer(layer);
        cover.SetPosition2D({x, 0.0f});
        cover.SetActive(true);
    };
    const std::tuple<const char*, bool, std::function<void()>> cases[]{
        {"an opponent", true, [] {}},
        {"one behind a wall", false, [&] { hideBehind(Layers::Obstacle, 13.5f); }},
        {"one in a bush", false, [&] { hideBehind(Layers::Plant, 16.0f); }},
        {"a teammate", false, [&] { attacker.team = other.team = Teams::One; }},
        {"an opponent of another team", true, [&] { other.team = Teams::Two; }},
        {"a dead opponent", false, [&] { Kill(2, 1); }},
    };
    for (const auto& [who, isVictim, prepare] : cases) {
        cover.SetActive(false);
        prepare();
        attacker.SetPosition2D({11.0f, 0.0f});
        other.SetPosition2D({16.0f, 0.0f});
        At(2).SetPosition2D({-15.0f, 0.0f});
        attacker.RotateSnapTo({1.0f, 0.0f});
        attacker.SetHasDiscs(1);
        Run(0.2);
        EXPECT_EQ(Bot(0).BestObjectToThrowAt(), isVictim ? &other : nullptr) << who;
    }
    Bot(0).aggressionMod = 1.0f;
    Bot(0).ScanPointsOfInterest();
    EXPECT_EQ(Bot(0).victimTarget, &At(2)) << "nobody chases the dead";
}

TEST_F(Bots, DashOnlyToWhereThereIsFloor)
{
    MatchPlan plan;
    plan.level = "Pancake_Ring";
    Begin(plan);
    int pits = 0, dashes = 0;
    for (int angle = 0; angle < 360; angle += 15) {
        const Vec2 way = Rotated({1.0f, 0.0f}, float(angle));
        const Vec2 end = At(0).Position2D() + way * At(0).dashDistance;
        const bool isPit = LevelManager::Instance().IsPositionOverHazard(end, 2.0f);
        const bool hasDashed = Bot(0).Dash(way, false, true, true, false);
        EXPECT_FALSE(isPit && hasDashed) << angle;
        pits += isPit;
        dashes += hasDashed;
    }
    EXPECT_GT(pits, 0);
    EXPECT_GT(dashes, 0);
}

TEST_F(Bots, StrikeToBreakOutOfTheIce)
{
    Open();
    for (Player* player : game.players)
        player->team = Teams::One; // there is nobody to strike at
    for (bool isFrozen : {false, true}) {
        if (isFrozen)
            At(0).Freeze();
        bool strikes = false;
        for (int i = 0; i < 30; ++i) {
            Bot(0).inputTimer = 1.0f;
            Bot(0).TakeAction();
            strikes |= Intents(0).inputAttack;
        }
        EXPECT_EQ(strikes, isFrozen);
    }
}

TEST_F(Bots, BlockTheDiscsOfOpponents)
{
    Open();
    Player &bot = At(0), &thrower = At(1);
    bot.SetPosition2D({11.0f, 0.0f});
    thrower.SetPosition2D({16.0f, 0.0f});
    At(2).SetPosition2D({-15.0f, 0.0f});
    thrower.SetHasDiscs(1);
    thrower.setLastInputMove({-1.0f, 0.0f});
    thrower.RotateSnapTo({-1.0f, 0.0f});
    Run(0.1);
    ASSERT_TRUE(thrower.ThrowDisc());
    runner->Frame();
    EXPECT_EQ(Bot(0).BestObjectToBlock(), &game.activeDiscs.back()->gameObject());
    bot.team = thrower.team = Teams::One;
    EXPECT_FALSE(Bot(0).BestObjectToBlock());
}

// Bots walk to what attracts them, and ignore what has no value for them.
TEST_F(Bots, WantOnlyWhatIsOfUseToThem)
{
    Open();
    Player &owner = At(0), &other = At(1);
    Disc& disc = *Template::Find("Disc")->Make(nullptr, ToVec3({0.0f, 0.0f}, Actor::zPos)).Get<Disc>();
    Powerup& powerup = *Template::Find("Powerup")->Make(nullptr).Get<Powerup>();
    const auto isWanted = [&](Component& thing) {
        return Bot(0).GetInterestOfDesire(thing.gameObject(), &thing == &disc
                                                                  ? AI::DesirableType::DroppedDisc
                                                                  : AI::DesirableType::Powerup) > 0.0f;
    };
    owner.SetHasDiscs(0);
    disc.owner = owner;
    EXPECT_TRUE(isWanted(disc));
    disc.isBurning = true;
    EXPECT_FALSE(isWanted(disc)) << "it would burn the bot";
    disc.isBurning = false;
    owner.SetHasDiscs(2);
    EXPECT_FALSE(isWanted(disc)) << "its hands are full";
    owner.SetHasDiscs(0);
    disc.owner = other;
    EXPECT_TRUE(isWanted(disc)) << "a disc to steal";
    owner.team = other.team = Teams::One;
    EXPECT_FALSE(isWanted(disc)) << "a teammate's disc";

    powerup.power = Powerups::ReverseInputs;
    EXPECT_TRUE(isWanted(powerup)) << "nobody can see yet what is in it";
    powerup.Unlock();
    EXPECT_FALSE(isWanted(powerup));
    powerup.power = Powerups::Shield;
    EXPECT_TRUE(isWanted(powerup));
}

TEST_F(Bots, GiveUpADiscTheyStandBesideButCantTake)
{
    Open();
    PlayerAI& bot = Bot(0);
    bot.targetObject = GameObject::Create("SomebodysDisc");
    bot.targetObject->SetPosition2D(At(0).Position2D() + Vec2(1.4f, 0.0f));
    bot.createPathTimer = 1.0f;
    bot.fsm.ChangeState(State::Collecting);
    EXPECT_TRUE(bot.Is(State::Diverting));
    bot.fsm.Update();
    EXPECT_TRUE(bot.Is(State::Wandering));
}

TEST_F(Bots, EscapeFromACornerThroughTheOnlyGap)
{
    Open();
    At(0).team = At(1).team = Teams::One;
    At(2).SetPosition2D({15.0f, 9.0f});
    PlayerAI& bot = Bot(0);
    bot.SetEnabled(true);
    const Vec2 jammed(-7.56f, -7.8f); // below a wall's corner
    for (int i = 0; i < 10; ++i) {
        At(0).SetPosition2D(jammed);
        At(1).SetPosition2D({-8.33f, -9.65f});
        for (int both : {0, 1})
            At(both).velocity = At(both).velocityStored = Vec2(0.0f);
        bot.Init();
        bot.targetPosition = {-12.0f, 7.0f};
        bot.fsm.ChangeState(State::Diverting);
        RunUntil([&] { return glm::distance(At(0).Position2D(), jammed) > 1.0f; }, 2.2);
    }
}

// Otherwise they would stand still, waiting to recall a disc although the rules forbid it.
TEST_F(MatchTest, BotsWalkToTheirDiscIfTheRulesForbidRecalls)
{
    MatchPlan plan;
    plan.difficulty = BotDifficulty::impossible;
    plan.rules = [](MatchSettings& rules) {
        rules.canRetrieveDiscs = false;
        rules.availablePowerups = 0;
    };
    runner->Begin(plan);
    for (int frame = 0; frame < 6000 && !HasFailure(); ++frame) {
        runner->Frame();
        for (const Player* player : runner->Game().players)
            ASSERT_FALSE(player->Get<PlayerAI>()->Is(State::Retrieving));
    }
}

TEST_F(Bots, IgnoreFewFiresAndRateASampleOfMany)
{
    Open();
    struct Counter : PlayerAI {
        int fires = 0;
        float GetInterestOfThreat(GameObject&, ThreatType kind) override
        {
            fires += kind == ThreatType::Fire;
            return 0.0f;
        }
    };
    At(0).gameObject().SetActive(false);
    Counter& counter = At(0).gameObject().Add<Counter>();
    At(0).gameObject().SetActive(true);
    for (auto [lit, rated] : {std::pair(4, 0), std::pair(5, 5), std::pair(12, 6)}) {
        game.activeFires.clear();
        for (int i = 0; i < lit; ++i)
            game.activeFires.emplace_back(GameObject::Create("Fire"));
        counter.fires = 0;
        counter.AI::ScanPointsOfInterest();
        EXPECT_EQ(counter.fires, rated) << lit;
    }
    game.activeFires.clear();
}

TEST_F(Bots, WalkToTheirWaypointAlsoWithReversedControls)
{
    Open();
    PlayerAI& bot = Bot(0);
    for (PowerupType power : {Powerups::None, Powerups::ReverseInputs}) {
        At(0).StartPowerup(power);
        bot.path.points = {At(0).Position2D(), At(0).Position2D() + Vec2(50.0f, 0.0f)};
        bot.hasPath = true;
        bot.currentWaypoint = 1;
        for (int i = 0; i < 30; ++i) {
            bot.PushControllerTowardsNextWaypoint();
            Intents(0).inputMove = bot.moveDir;
            runner->Frame();
        }
        EXPECT_GT(bot.moveDir.x * (power ? -1.0f : 1.0f), 0.9f);
    }
}

TEST_F(Bots, WanderWhenNothingInterestsThem)
{
    Open(BotDifficulty::impossible);
    PlayerAI& bot = Bot(0);
    bot.gettingBearingsTimer = bot.ambientInterestMod = 0.0f;
    bot.aggressionMod = bot.nervousMod = bot.greedyMod = 0.0f;
    bot.fsm.ChangeState(State::Idle);
    bot.standingInPlaceTimer = 0.0f;
    bot.fsm.Update();
    EXPECT_TRUE(bot.Is(State::Wandering));
}

TEST_F(Bots, LungeAlsoWhenTheyHaveStoppedWalking)
{
    Open();
    PlayerAI& bot = Bot(0);
    Intents(0).inputMove = {0.0f, 1.0f};
    runner->Frame();
    for (int i = 0; i < 30; ++i) {
        bot.actionTimer = -1.0f; // keeps it from acting, so that it only stops
        bot.MoveOnPath();
        bot.UpdateBehaviour();
        runner->Frame();
    }
    ASSERT_TRUE(At(0).Attack());
    EXPECT_GT(At(0).velocity.y, 10.0f);
}

TEST_F(Bots, SteerAgainstTheirSlideOnAWetFloor)
{
    Open();
    Player& slider = At(0);
    GameObject& floor = GameObject::Create("WetFloor");
    floor.SetLayer(Layers::WetFloor);
    floor.SetPosition2D(slider.Position2D());
    floor.Add<CircleCollider>().radius = 5.0f;
    PlayerAI& bot = Bot(0);
    bot.path.points = {slider.Position2D() + Vec2(0.0f, 3.0f)};
    bot.hasPath = true;
    slider.velocity = {10.0f, 0.0f};
    runner->Frame();
    bot.PushControllerTowardsNextWaypoint();
    EXPECT_LT(bot.moveDir.x, -0.1f);
}

// Whole matches on levels with pits, moving floors and ice.
TEST_F(MatchTest, BotsFinishMatchesAndRarelyFallIntoPits)
{
    int deaths = 0, ownFalls = 0;
    for (const char* level : {"Sushi_Boats", "Pancake_Ring", "Ice_Cream_Rink"}) {
        MatchPlan plan;
        plan.seed = 3;
        plan.includeTutorial = false;
        plan.level = level;
        runner = nullptr;
        runner = Open();
        MatchReport report = runner->Play(plan, 1200.0);
        EXPECT_TRUE(report.winner) << level;
        EXPECT_LT(report.stuck, 3.0f) << level;
        EXPECT_EQ(report.notANumber, 0) << level;
        deaths += report.deaths;
        ownFalls += report.ownFalls;
    }
    EXPECT_LT(float(ownFalls), 0.15f * float(deaths));
}

} // namespace
