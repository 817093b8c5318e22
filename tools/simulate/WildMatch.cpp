#include "tools/simulate/WildMatch.h"

#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "settings/MatchSettings.h"
#include "throwables/Powerup.h"
#include "ui/framework/UIManager.h"

namespace {

MatchSettings DrawRules(Random& random)
{
    MatchSettings rules;
    const auto isOn = [&] { return random.Range(0, 2) == 0; };
    rules.matchLength = MatchLength(random.Range(0, 3));
    rules.victoryConditionDeathMatch = VictoryCondition(random.Range(0, 2));
    rules.victoryConditionTeamUp = VictoryCondition(random.Range(0, 2));
    rules.victoryConditionGoldenSkimmerel = VictoryCondition(random.Range(0, 2));
    rules.availablePowerups = isOn() ? int(random.Next()) & Powerup::AllPowerups() : Powerup::AllPowerups();
    rules.powerupSpawnFrequency = PowerupSpawnFrequency(random.Range(0, 3));
    for (bool MatchSettings::* rule :
         {&MatchSettings::includeTutorial, &MatchSettings::canStealOpponentDiscs,
          &MatchSettings::canCatchTeammatesDiscs, &MatchSettings::canSwapDiscs, &MatchSettings::teamRevives,
          &MatchSettings::deadDiscsArePublic, &MatchSettings::dashDisarmsOpponents,
          &MatchSettings::discsHaveKnockback, &MatchSettings::friendlyFire, &MatchSettings::homingEnabled,
          &MatchSettings::autoBalance, &MatchSettings::canRetrieveDiscs, &MatchSettings::canThrowDiscs})
        rules.*rule = isOn();
    constexpr float suddenDeaths[]{0.0f, 5.0f, 30.0f, 120.0f, 180.0f};
    rules.suddenDeathTime = suddenDeaths[random.Range(0, int(std::size(suddenDeaths)))];
    return rules;
}

} // namespace

WildMatch::WildMatch(MatchPlan& ofSeed) : plan(ofSeed), random(ofSeed.seed)
{
    plan.mode = GameMode(random.Range(0, 3));
    plan.fighters = random.Range(2, GameManager::maxPlayers + 1);
    plan.difficulty.reset();
    if (random.Range(0, 3) == 0)
        plan.difficulty = BotDifficulty(random.Range(0, 4));
    plan.rules = [rules = DrawRules(random)](MatchSettings& usual) { usual = rules; };
}

MatchReport WildMatch::Play()
{
    for (int left = random.Range(0, 3); left > 0; --left)
        LeaveHalfway();
    runner.Begin(plan);
    constexpr double LongestRound = 900.0;
    const double& now = runner.world.clock.real;
    for (double begun = now; !runner.IsOver() && now < begun + LongestRound;) {
        const int rounds = runner.report.rounds;
        Frame();
        if (runner.report.rounds > rounds)
            begun = now;
    }
    Expect(runner.IsOver(), "a round doesn't end, in " + LevelManager::Instance().currentScene);
    runner.Leave();
    const MatchReport& report = runner.report;
    Expect(report.winner.has_value(), "the match has no winner");
    Expect(report.notANumber == 0, "a position isn't a number");
    Expect(report.pooled == 0 && report.sequences == 0, "pooled objects or sequences remain after the match");
    for (const auto& [level, line] : log.lines)
        Expect(level != Log::Level::Error, line);
    return report;
}

void WildMatch::LeaveHalfway()
{
    runner.Begin(plan);
    const int badFrames = random.Range(0, 30);
    for (int bad = 0, frames = 0; bad < badFrames && frames < 5000 && !runner.IsOver(); ++frames)
        bad += Frame();
    runner.Quit();
    for (int frames = random.Range(0, 90); frames > 0; --frames)
        runner.Frame();
}

bool WildMatch::HasSomethingChanged()
{
    const GameManager& game = runner.Game();
    const int living = int(std::count_if(game.players.begin(), game.players.end(),
                                         [](const Player* player) { return player->IsAlive(); }));
    const bool hasChanged = std::exchange(stateBefore, game.gameState) != game.gameState;
    return (std::exchange(livingBefore, living) != living) | hasChanged;
}

bool WildMatch::Frame()
{
    const float stuckBefore = runner.report.stuck, outsideBefore = runner.report.outside;
    runner.Frame(random.Range(0, 300) == 0 ? random.Range(0.0f, 1.0f) : 1.0 / 60.0);
    const auto passes = [](float before, float now, float most) { return before <= most && now > most; };
    const std::string place =
        fmt::format("in {}, at {:.1f} s", LevelManager::Instance().currentScene, runner.Game().roundTimer);
    Expect(!passes(stuckBefore, runner.report.stuck, 3.0f), "a fighter is stuck " + place);
    Expect(!passes(outsideBefore, runner.report.outside, 8.0f),
           "a fighter stays outside of the arena " + place);

    const bool isBadFrame = HasSomethingChanged();
    if (!GameManager::IsInPlay() || random.Range(0, isBadFrame ? 3 : 600) != 0)
        return isBadFrame;
    UIManager::Instance().Pause(nullptr);
    for (int frames = random.Range(0, 40); frames > 0; --frames)
        runner.Frame();
    UIManager::Instance().ClosePause();
    return isBadFrame;
}

void WildMatch::Expect(bool isTrue, std::string_view complaint)
{
    isFaultless = isFaultless && isTrue;
    if (!isTrue)
        fmt::print(stderr, "seed {}: {}\n", plan.seed, complaint);
}
