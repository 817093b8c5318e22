// Rounds and matches must not depend on what was played before them. Two processes play the same match, one
// of them after eventful rounds or matches, and must show the same at each moment.
#include "arena/AudioManager.h"
#include "arena/LevelManager.h"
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
#include "throwables/Disc.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/widgets/UIButton.h"

namespace {

// Moves `player` onto a random disc or powerup, which they then take.
void MoveToFind(Player& player, Random& random)
{
    const GameManager& game = GameManager::Instance();
    std::vector<const GameObject*> finds;
    for (const Disc* disc : game.activeDiscs)
        if (disc)
            finds.push_back(&disc->gameObject());
    for (const GameObject* powerup : game.spawnedPowerups)
        if (powerup)
            finds.push_back(powerup);
    if (!finds.empty())
        player.SetPosition2D(finds[size_t(random.Range(0, int(finds.size())))]->Position2D());
}

// Lets something happen to a random fighter.
void Disturb(Random& random)
{
    const auto& players = GameManager::Instance().players;
    const auto any = [&]() -> Player& { return *players[size_t(random.Range(0, int(players.size())))]; };
    Player &player = any(), &other = any();
    const Vec3 way = ToVec3(random.OnCircle());
    if (player.IsDead())
        return player.deathCollider->Get<Collider>()->IsEnabled() ? player.Revive() : void();
    switch (random.Range(0, 24)) {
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
    case 9:
    case 10:
        return MoveToFind(player, random);
    case 11: // two fighters hit each other in the same step
        other.SetPosition2D(player.Position2D() + Flat(way) * 3.0f);
        for (Player* attacker : {&player, &other}) {
            attacker->lastInputMove = attacker == &player ? Flat(way) : -Flat(way);
            attacker->SetHasDiscs(1);
            attacker->Attack();
        }
        return;
    case 12:
        player.Dash(Flat(way));
        return;
    case 13:
    case 14:
    case 15: // throws a disc with a single powerup, and calls it back at once
        player.ClearPowerups();
        player.StartPowerup(PowerupType(1 << random.Range(5, 11)));
        player.SetHasDiscs(1);
        player.attacksLeft = 1;
        player.aimPower = random.Range(0.0f, 1.0f);
        player.ThrowDisc();
        player.playerInput->inputThrowHeld = true;
        return;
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
        if (random.Range(0, 10) == 0)
            Disturb(random);
        for (Player* player : runner.Game().players)
            if (auto* bot = player->Get<PlayerAI>(); bot && !bot->IsEnabled())
                Control(*player->playerInput, random);
    }
    runner.Frame();
}

// Returns the button on the last screen of a match, once it can be pressed, otherwise null.
UIButton* FindRematchButton(const MatchRunner& runner)
{
    const auto* end = As<UIMenuMatchEnd>(UIManager::Instance().GetCurrentMenu());
    return end && runner.IsOver() && end->rematchButton->isInteractable ? end->rematchButton.Get() : nullptr;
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

// Returns a plan without the tutorial, in which more happens in a short time than usual.
MatchPlan PlanMatch(int seed, GameMode mode, int fighters)
{
    MatchPlan plan;
    plan.seed = seed;
    plan.mode = mode;
    plan.fighters = fighters;
    plan.menus = MatchPlan::Menus::shown;
    plan.includeTutorial = false;
    plan.rules = [](MatchSettings& rules) {
        rules.suddenDeathTime = 15.0f;
        rules.powerupSpawnFrequency = PowerupSpawnFrequency::Fast;
    };
    return plan;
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
                alarm(1000); // ends a process that hangs, after so many seconds of real time
                Log::SetMinimumLevel(Log::Level::Error);
                auto runner = MatchTest::Open();
                ShrinkPools();
                (*before)(*runner);
                // Both continue at the same time, since rounding depends on it. The number of the frame
                // stays: otherwise waits for a number of frames would end early.
                Clock& clock = runner->world.clock;
                const uint64_t frame = clock.frame;
                if (isSecond)
                    EXPECT_EQ(std::fread(&clock, sizeof(clock), 1, file), 1u);
                else
                    std::fwrite(&clock, sizeof(clock), 1, file);
                clock.frame = frame;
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

    // Shows the next minute of the match, which is eventful, too. Ends earlier on the match's last screen,
    // and with `untilScores` after the round.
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
            return FindRematchButton(runner) || (untilScores && runner.Game().gameState == GameState::Menu);
        };
        for (int frame = 0; now < begun + 60.0 && !isOver(); ++frame) {
            // By then, sounds from before have ended.
            if (frame > 30 && frame % 30 == 0)
                Show(fmt::format("{:.2f} s after the arena has opened", now - begun));
            // Menus and effects that end, maybe unseen, have drawn random numbers, too.
            Random::Effects().Seed(frame);
            PlayFrame(runner, events);
        }
    }

    // Calls `play` with a few seeds.
    void ForSeeds(const std::function<void(int seed)>& play)
    {
        const int first = Setting("SEED", 1);
        for (int seed = first; seed < first + Setting("TRIES", 2) && !HasFatalFailure(); ++seed) {
            SCOPED_TRACE(fmt::format("SEED={} TRIES=1", seed));
            play(seed);
        }
    }

    std::FILE* file = std::tmpfile();
    bool isSecond = false;
};

// Plays for `seconds`, with pauses and rematches.
void PlayEventfully(MatchRunner& runner, Random& random, double seconds)
{
    const Clock& clock = runner.world.clock;
    for (const double end = clock.real + seconds; clock.real < end;) {
        PlayFrame(runner, random);
        if (UIButton* rematch = FindRematchButton(runner))
            rematch->Click();
        if (GameManager::IsPlaying() && random.Range(0, 600) == 0) {
            UIManager::Instance().Pause(nullptr);
            runner.world.Run(0.5);
            UIManager::Instance().ClosePause();
        }
    }
}

// Lets so much happen to all fighters that they are in many different states afterwards.
void DisturbAll(MatchRunner& runner, Random& random)
{
    for (int frame = 0; frame < 15 && GameManager::IsPlaying(); ++frame) {
        for (int i = 0; i < 3; ++i)
            Disturb(random);
        runner.Frame();
    }
}

// Ends the round. The players in `winners` have reached the score that wins the match. If there are several,
// a tie-breaker follows.
void EndRound(size_t winners)
{
    Scoreboard& scores = Scoreboard::Instance();
    scores.matchWinners.clear();
    for (size_t i = 0; i < std::min(winners, scores.matchScores.size()); ++i) {
        auto& [row, score] = scores.matchScores[i];
        score = {.Points = SettingsManager::Instance().matchScoreGoal};
        scores.matchWinners.push_back(row);
    }
    GameManager::Instance().EndRound(true);
}

// Plays some matches, and leaves each of them at a random moment.
void PlayEventfulMatches(MatchRunner& runner, int seed)
{
    Random random(seed);
    for (GameMode mode : {GameMode::golden, GameMode::team, GameMode::death}) {
        runner.Begin(PlanMatch(random.Range(0, 1000), mode, GameManager::maxPlayers));
        PlayEventfully(runner, random, 12.0);
        EndRound(2);
        PlayEventfully(runner, random, random.Range(3.0f, 25.0f));
        DisturbAll(runner, random);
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
            MatchPlan plan = PlanMatch(seed, GetParam().mode, GetParam().fighters);
            plan.includeTutorial = GetParam().includeTutorial;
            plan.hasHuman = GetParam().hasHuman;
            SettingsManager::Instance().UnlockedItems = {}; // the lobby chooses from the unlocked hats
            runner.Begin(plan);
            SettingsManager::Instance().matchScoreGoal = 3; // so that the last screen is compared, too
            ShowMatch(runner, seed, false);
        });
    });
}

INSTANTIATE_TEST_SUITE_P(, NextMatch,
                         testing::Values(Next{"DeathMatch", GameMode::death, 4},
                                         Next{"Tutorial", GameMode::death, 3, true, true},
                                         Next{"TeamMatch", GameMode::team, 6},
                                         Next{"GoldenDisc", GameMode::golden, 5}),
                         [](const auto& next) { return next.param.name; });

// Bots would remember what they wanted, and go on drawing random numbers.
void StopBots()
{
    for (Player* player : GameManager::Instance().players) {
        PlayerAI& bot = *player->Get<PlayerAI>();
        bot.SetEnabled(false);
        bot.StopAllSequences();
    }
}

struct Following {
    GameMode mode;
    bool isRematch;
};
struct NextRound : LeftoverState, testing::WithParamInterface<Following> {};

TEST_P(NextRound, GoesLikeAfterACalmOne)
{
    const auto playRound = [](MatchRunner& runner, int seed, double seconds) {
        const bool isRematch = GetParam().isRematch;
        runner.Begin(PlanMatch(seed, GetParam().mode, GameManager::maxPlayers));
        SettingsManager::Instance().matchScoreGoal = isRematch ? 3 : 1000;
        StopBots();
        const double& now = runner.world.clock.real;
        const auto runTo = [&](GameState state) {
            for (const double end = now + 60.0; runner.Game().gameState != state && now < end;) {
                runner.Frame();
                if (UIButton* rematch = FindRematchButton(runner))
                    rematch->Click();
            }
            ASSERT_EQ(runner.Game().gameState, state);
        };
        runTo(GameState::Playing);
        Random random(seed);
        for (const double end = now + seconds; GameManager::IsPlaying() && now < end;)
            PlayFrame(runner, random);
        if (seconds > 0.0)
            DisturbAll(runner, random);
        EndRound(isRematch ? 1 : 0);
        runTo(GameState::Loading);
        StopBots();
        SettingsManager::Instance().UnlockedItems = {}; // the end of a match unlocks random ones
        LevelManager::Instance().BuildPossiblePowerups();
        if (!isRematch) { // what lasts for the whole match
            for (Player* player : runner.Game().players) {
                player->WipeMetadata();
                player->activePowerup &= PowerupType::ReverseInputs | PowerupType::TimeImmune;
                player->powerupHistory.clear();
            }
            Scoreboard::Instance().InitMatchScores();
            Scoreboard::Instance().roundNumber = 1;
            LevelManager::Instance().powerupsCollectedSoFar = 0;
        }
        Random::Synced().Seed(seed);
    };
    ForSeeds([&](int seed) {
        Compare([&](MatchRunner& runner) { playRound(runner, seed, 20.0); },
                [&](MatchRunner& runner) { playRound(runner, seed, 0.0); },
                [&](MatchRunner& runner) { ShowMatch(runner, seed, !GetParam().isRematch); });
    });
}

INSTANTIATE_TEST_SUITE_P(, NextRound,
                         testing::Values(Following{GameMode::death, false}, Following{GameMode::team, false},
                                         Following{GameMode::golden, false}, Following{GameMode::death, true},
                                         Following{GameMode::golden, true}),
                         [](const auto& next) {
                             return std::string(NameOf(next.param.mode)) +
                                    (next.param.isRematch ? "Rematch" : "");
                         });

} // namespace
