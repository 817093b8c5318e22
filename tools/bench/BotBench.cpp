// Measures five bots in the middle of a match: their decisions and their path-finding.
#include "tools/bench/Bench.h"

#include "app/MatchRunner.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"
#include "engine/navigation/GridPaths.h"
#include "fighters/Player.h"

#include <chrono>

namespace {

void Brains(benchmark::State& state)
{
    StoredFiles::TemporaryStorage stored;
    LoadContentSources();
    MatchRunner runner;
    MatchPlan plan;
    plan.fighters = 5;
    plan.includeTutorial = false;
    runner.Begin(plan);
    auto& paths = runner.world.Get<GridPaths>();
    for (auto _ : state) {
        while (runner.Game().gameState != GameState::Playing) {
            if (runner.IsOver()) {
                runner.Leave();
                ++plan.seed;
                runner.Begin(plan);
            }
            runner.Frame();
        }
        // The bots are disabled during the frame and updated here instead, to measure them alone.
        std::vector<PlayerAI*> bots = runner.world.FindAll<PlayerAI>();
        for (PlayerAI* bot : bots)
            bot->SetEnabled(false);
        runner.Frame();
        for (PlayerAI* bot : bots)
            bot->SetEnabled(true);
        auto start = std::chrono::steady_clock::now();
        for (PlayerAI* bot : bots)
            bot->OnFrame();
        paths.SearchAll();
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
BENCHMARK(Brains)
    ->Name("decisions and paths of five bots in a frame, at most 80 us")
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(20000)
    ->UseManualTime();

} // namespace
