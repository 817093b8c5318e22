// Rounds and matches must not depend on what was played before them. Two processes play the same match, one
// of them after eventful rounds or matches, and must show the same at each moment.
#include "arena/AudioManager.h"
#include "core/HatType.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "fighters/characters/Character.h"
#include "fighters/DeathCollider.h"
#include "fighters/FacialExpression.h"
#include "input/PlayerInput.h"
#include "protocol/Actions.h"
#include "protocol/ServerEnums.h"
#include "settings/MatchSettings.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Tries.h"
#include "tests/play/WorldRecord.h"
#include "ui/framework/UIManager.h"

namespace {

// Lets something happen to a random fighter.
void Disturb(Random& random)
{
    const auto& players = GameManager::Instance().players;
    const auto any = [&]() -> Player& { return *players[size_t(random.Range(0, int(players.size())))]; };
    Player &player = any(), &other = any();
    const Vec3 way = ToVec3(random.OnCircle());
    if (player.IsDead())
        return player.deathCollider->Get<Collider>()->IsEnabled() ? player.Revive() : void();
    switch (random.Range(0, 14)) {
    case 0:
        return player.Freeze();
    case 1:
        return player.ToggleFire(Actor::FireChange::Lit);
    case 2:
        return player.GetDisarmed(way);
    case 3:
        return player.GetStunned(way, 1.0f);
    case 4:
        player.GetKilled(&other, {.type = ServerKillerType::Melee1});
        return;
    case 5:
        return player.ShowEmoji(random.Range(0, 4));
    case 6:
        return TimeKeeper::Instance().SlowMoEffect(0.25f, 0.1f, 0.2f, true);
    case 7:
        player.slime = {.timer = 0.1f, .isTiming = true};
        return player.SetIsSlimed(true);
    case 8:
        return player.Wave();
    default:
        return player.StartPowerup(PowerupType(1 << random.Range(1, 15)));
    }
}

// Controls a fighter without a bot at random.
void Control(PlayerInput& input, Random& random)
{
    if (random.Range(0, 20) == 0)
        input.inputMove = random.InCircle();
    input.inputDash = random.Range(0, 90) == 0;
    input.inputAttack = random.Range(0, 60) == 0;
    const bool wasHeld = input.inputThrowHeld;
    if (random.Range(0, 30) == 0)
        input.inputThrowHeld = !wasHeld;
    input.inputThrow = wasHeld && !input.inputThrowHeld;
}

void PlayFrame(MatchRunner& runner, Random& random)
{
    if (GameManager::IsPlaying()) {
        if (random.Range(0, 20) == 0)
            Disturb(random);
        for (Player* player : runner.Game().players)
            if (auto* bot = player->Get<PlayerAI>(); bot && !bot->IsEnabled())
                Control(*player->playerInput, random);
    }
    runner.Frame();
}

// Leaves only a few copies in the pools of a fight, so that they are soon reused.
void ShrinkPools()
{
    const GameManager& game = GameManager::Instance();
    for (const TemplateRef& kind :
         {game.discTemplate, game.discTrailTemplate, game.explosionTemplate, game.explosionFireTemplate,
          game.explosionFreezeTemplate, game.VFXRico, game.impactLine, game.impactLineMini})
        while (ObjectPool::CountPooled(kind) > 3)
            ObjectPool::Spawn(*kind, Vec3(0.0f)).DestroyNow();
}

void UseRules(MatchSettings& rules)
{
    rules.suddenDeathTime = 15.0f;
}

struct LeftoverState : testing::Test {
    using Part = std::function<void(MatchRunner&)>;

    // Plays `eventful` and then `next` in one process, `calm` and then `next` in another one. `next` calls
    // Show at the moments to compare.
    void Compare(const Part& eventful, const Part& calm, const Part& next)
    {
        for (const Part* before : {&eventful, &calm}) {
            isSecond = before == &calm;
            std::rewind(file);
            ASSERT_TRUE(isSecond || ftruncate(fileno(file), 0) == 0);
            std::fflush(stdout);
            const pid_t process = fork();
            if (process == 0) {
                alarm(300); // ends a process that hangs, after so many seconds of real time
                Log::SetMinimumLevel(Log::Level::Error);
                auto runner = MatchTest::Open();
                ShrinkPools();
                (*before)(*runner);
                // Both continue at the same time, since rounding depends on it.
                Clock& clock = runner->world.clock;
                if (isSecond)
                    EXPECT_EQ(std::fread(&clock, sizeof(clock), 1, file), 1u);
                else
                    std::fwrite(&clock, sizeof(clock), 1, file);
                next(*runner);
                if (isSecond && std::fgetc(file) != EOF)
                    ADD_FAILURE() << "the match ended earlier than after eventful play";
                std::fflush(file);
                std::fflush(stdout);
                _exit(testing::Test::HasFailure());
            }
            int status = 0;
            waitpid(process, &status, 0);
            ASSERT_EQ(status, 0);
        }
    }

    void Show(const std::string& when)
    {
        const WorldRecord now;
        if (!isSecond)
            return now.Write(file, when);
        const std::string differences = WorldRecord(file, when).Compare(now);
        if (differences.empty())
            return;
        ADD_FAILURE() << "after eventful play, " << when << ":\n" << differences;
        std::fflush(stdout);
        _exit(1);
    }

    // Shows the next minute of the match, or until it ends. It is eventful, too.
    void ShowMatch(MatchRunner& runner, int seed, bool untilScores)
    {
        const double& now = runner.world.clock.real;
        for (auto state : {GameState::Loading, GameState::TransitionIn}) {
            for (const double end = now + 20.0; runner.Game().gameState != state && now < end;)
                runner.Frame();
            // Until now, menus and bots have drawn random numbers, too.
            for (Random* stream : {&Random::Effects(), &Random::Local()})
                stream->Seed(seed);
        }
        ASSERT_EQ(runner.Game().gameState, GameState::TransitionIn);
        for (Player* player : runner.Game().players) {
            Character& body = *player->character;
            body.Wear(HatType::None);
            body.SetFacialExpression(FacialExpression::idle, 0.7f);
            body.anim->SetController(body.animControllerGameplay); // restarts all clips
            player->RotateSnapTo({0.0f, -1.0f});
        }
        Random events(seed);
        const double begun = now;
        const auto isOver = [&] {
            return runner.IsOver() || (untilScores && runner.Game().gameState == GameState::Menu);
        };
        for (int frame = 0; now < begun + 60.0 && !isOver(); ++frame) {
            if (frame > 0 && frame % 30 == 0)
                Show(fmt::format("{:.2f} s after the arena has opened", now - begun));
            PlayFrame(runner, events);
        }
    }

    // Calls `play` with a few seeds.
    void ForSeeds(const std::function<void(int seed)>& play)
    {
        const int first = Setting("SEED", 1);
        for (int seed = first; seed < first + Setting("TRIES", 2) && !HasFatalFailure(); ++seed)
            play(seed);
    }

    std::FILE* file = std::tmpfile();
    bool isSecond = false;
};

void PlayEventfully(MatchRunner& runner, Random& random, double seconds)
{
    const double& now = runner.world.clock.real;
    for (const double end = now + seconds; now < end && !runner.IsOver();) {
        PlayFrame(runner, random);
        if (GameManager::IsPlaying() && random.Range(0, 600) == 0) {
            UIManager::Instance().Pause(nullptr);
            runner.world.Run(0.5);
            UIManager::Instance().ClosePause();
        }
    }
}

void PlayEventfulMatches(MatchRunner& runner, int seed)
{
    Random random(seed);
    for (GameMode mode : {GameMode::golden, GameMode::team, GameMode::death}) {
        MatchPlan plan;
        plan.seed = random.Range(0, 1000);
        plan.mode = mode;
        plan.fighters = GameManager::maxPlayers;
        plan.menus = MatchPlan::Menus::shown;
        plan.includeTutorial = false;
        plan.rules = UseRules;
        runner.Begin(plan);
        PlayEventfully(runner, random, 30.0);
        runner.Leave();
    }
}

struct Next {
    const char* name;
    GameMode mode;
    int fighters;
    bool includeTutorial = false, hasHuman = false;
};
struct NextMatch : LeftoverState, testing::WithParamInterface<Next> {};

TEST_P(NextMatch, GoesLikeTheFirst)
{
    const auto waitInLobby = [](MatchRunner& runner) {
        AudioManager::Instance().PlayMenuMusic(false);
        runner.world.Run(3.0);
    };
    ForSeeds([&](int seed) {
        const auto playEventfully = [=](MatchRunner& runner) { PlayEventfulMatches(runner, seed); };
        Compare(playEventfully, waitInLobby, [=, this](MatchRunner& runner) {
            MatchPlan plan;
            plan.seed = seed;
            plan.mode = GetParam().mode;
            plan.fighters = GetParam().fighters;
            plan.includeTutorial = GetParam().includeTutorial;
            plan.hasHuman = GetParam().hasHuman;
            plan.rules = UseRules;
            plan.menus = MatchPlan::Menus::shown;
            SettingsManager::Instance().UnlockedItems = {}; // the lobby chooses from the unlocked hats
            runner.Begin(plan);
            ShowMatch(runner, plan.seed, false);
        });
    });
}

INSTANTIATE_TEST_SUITE_P(, NextMatch,
                         testing::Values(Next{"DeathMatch", GameMode::death, 4},
                                         Next{"Tutorial", GameMode::death, 3, true, true},
                                         Next{"TeamMatch", GameMode::team, 6},
                                         Next{"GoldenDisc", GameMode::golden, 5}),
                         [](const auto& next) { return next.param.name; });

struct NextRound : LeftoverState, testing::WithParamInterface<GameMode> {};

TEST_P(NextRound, GoesLikeAfterACalmOne)
{
    const auto playRound = [](MatchRunner& runner, int seed, double seconds) {
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = GetParam();
        plan.fighters = GameManager::maxPlayers;
        plan.menus = MatchPlan::Menus::shown;
        plan.includeTutorial = false;
        plan.rules = UseRules;
        runner.Begin(plan);
        SettingsManager::Instance().matchScoreGoal = 1000;
        // Bots would remember what they wanted.
        for (Player* player : runner.Game().players)
            player->Get<PlayerAI>()->SetEnabled(false);
        const double& now = runner.world.clock.real;
        const auto runTo = [&](GameState state) {
            for (const double end = now + 30.0; runner.Game().gameState != state && now < end;)
                runner.Frame();
            ASSERT_EQ(runner.Game().gameState, state);
        };
        runTo(GameState::Playing);
        Random random(seed);
        for (const double end = now + seconds; GameManager::IsPlaying() && now < end;)
            PlayFrame(runner, random);
        runner.Game().EndRound(true);
        runTo(GameState::Loading);
        // What players keep from one round to the next.
        Scoreboard::Instance().InitMatchScores();
        for (Player* player : runner.Game().players) {
            player->WipeMetadata();
            player->ClearPowerups();
            player->Get<PlayerAI>()->SetEnabled(false);
        }
        TimeKeeper::Instance().ResetTimeScale();
        Random::Synced().Seed(plan.seed);
    };
    ForSeeds([&](int seed) {
        Compare([&](MatchRunner& runner) { playRound(runner, seed, 20.0); },
                [&](MatchRunner& runner) { playRound(runner, seed, 0.0); },
                [&](MatchRunner& runner) { ShowMatch(runner, seed, true); });
    });
}

INSTANTIATE_TEST_SUITE_P(, NextRound, testing::Values(GameMode::death, GameMode::team, GameMode::golden),
                         [](const auto& mode) { return std::string(NameOf(mode.param)); });

} // namespace
