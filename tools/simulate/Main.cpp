// Plays whole matches between bots at full speed, without picture or sound, and prints the result of each as
// one line of JSON. The same seed and options give the same line, except for `wallSeconds`.
//
// With `--wild true` the matches look for faults, see WildMatch.h. Each fault is printed with the seed that
// reproduces it.
#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"
#include "tools/simulate/Allocations.h"
#include "tools/simulate/MatchOptions.h"
#include "tools/simulate/WildMatch.h"

#include <chrono>

namespace {

Value ToJson(const MatchPlan& plan, const MatchReport& report, double wallSeconds)
{
    Value line = Value::Record();
    line.Set("seed", plan.seed);
    line.Set("mode", NamesOf(plan.mode)[size_t(plan.mode)].first);
    Value& levels = line.Set("levels", Value::List());
    for (const std::string& level : report.levels)
        levels.Add(level);
    Value& lengths = line.Set("roundSeconds", Value::List());
    for (float seconds : report.roundSeconds)
        lengths.Add(std::round(seconds * 10.0f) / 10.0f);
    line.Set("rounds", report.rounds);
    line.Set("winner", report.winner ? Value(*report.winner) : Value());
    Value& difficulty = line.Set("difficulty", Value::List());
    for (const auto& of : report.difficulties)
        difficulty.Add(NamesOf(of)[size_t(of)].first);
    Value& scores = line.Set("scores", Value::Record());
    for (auto& [row, total] : report.scores)
        scores.Set(std::to_string(row), total);
    Value& kills = line.Set("kills", Value::Record());
    for (auto& [kind, count] : report.kills)
        kills.Set(kind, count);
    line.Set("deaths", report.deaths);
    line.Set("ownFalls", report.ownFalls);
    line.Set("gameSeconds", report.gameSeconds);
    line.Set("wallSeconds", wallSeconds);
    line.Set("objects", report.objects);
    line.Set("sequences", report.sequences);
    line.Set("pooled", report.pooled);
    line.Set("stuck", report.stuck);
    line.Set("notANumber", report.notANumber);
    line.Set("allocations", report.allocations);
    return line;
}

} // namespace

int main(int count, char** words)
try {
    std::string wild;
    const OwnOption own[]{
        {"--wild",
         "--wild true          random rules, pauses and early ends; prints any faults found",
         &wild,
         {"true", "false"}}};
    MatchOptions options = ReadMatchOptions("simulate", {words + 1, size_t(count - 1)}, own);
    MatchRunner::countAllocations = CountAllocations;

    StoredFiles::TemporaryStorage stored;
    const bool hasContent = LoadContentSources();
    bool areFaultless = hasContent;
    for (int i = 0; i < options.matches && hasContent; ++i, ++options.plan.seed) {
        auto begun = std::chrono::steady_clock::now();
        MatchReport report;
        if (wild == "true") {
            WildMatch match(options.plan);
            report = match.Play();
            areFaultless = areFaultless && match.isFaultless;
        } else {
            MatchRunner runner;
            report = runner.Play(options.plan, options.maxSeconds);
        }
        std::chrono::duration<double> wall = std::chrono::steady_clock::now() - begun;
        fmt::print("{}\n", ToJson(options.plan, report, wall.count()).ToJson());
        std::fflush(stdout);
        areFaultless = areFaultless && report.winner;
    }
    return areFaultless ? 0 : 1;
} catch (const std::exception& problem) {
    fmt::print(stderr, "simulate: {}\n", problem.what());
    return 2;
}
