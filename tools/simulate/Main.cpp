// Plays whole matches between bots as fast as one core can, without picture or sound, and prints what each
// came to: one JSON object a line. Equal seeds and options give equal lines but for `wallSeconds`.
#include "core/MatchRunner.h"
#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"

#include <charconv>
#include <chrono>
#include <cstdlib>
#include <unistd.h>

namespace {

uint64_t allocations = 0;

constexpr std::string_view usage = R"(./dev simulate [options]
  --matches N          how many, one after another (1)
  --seed S             of the first one; each next one has the next (1)
  --mode M             death, team or golden (death)
  --fighters N         2 to 6 (4)
  --difficulty D       easy, medium, hard, impossible or mixed (mixed)
  --level NAME         one level for all rounds (the normal playlist)
  --max-seconds S      of game time, after which a match is left without a winner (3600)
)";

struct Options {
    MatchPlan plan;
    int matches = 1;
    double maxSeconds = 3600.0;
};

[[noreturn]] void Refuse(std::string_view problem)
{
    fmt::print(stderr, "simulate: {}\n", problem);
    std::exit(2);
}

template <class Number>
Number ReadNumber(std::string_view option, std::string_view word, Number least, Number most)
{
    Number number{};
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size() || !(number >= least && number <= most))
        Refuse(fmt::format("{} takes a number from {} to {}, not '{}'", option, least, most, word));
    return number;
}

template <class Enum>
Enum ReadName(std::string_view option, std::string_view word)
{
    std::string known;
    for (auto& [name, number] : NamesOf(Enum())) {
        if (name == word)
            return Enum(number);
        known += fmt::format(" {}", name);
    }
    Refuse(fmt::format("{} takes one of{}, not '{}'", option, known, word));
}

Options ReadOptions(std::span<char*> words)
{
    Options options;
    options.plan.rules.includeTutorial = false;
    for (size_t i = 0; i < words.size(); ++i) {
        std::string_view option = words[i];
        if (option == "--help") {
            fmt::print("{}", usage);
            std::exit(0);
        }
        constexpr std::string_view known[] = {"--matches",    "--seed",  "--mode",       "--fighters",
                                              "--difficulty", "--level", "--max-seconds"};
        if (std::find(std::begin(known), std::end(known), option) == std::end(known))
            Refuse(fmt::format("there is no option '{}'; --help lists them", option));
        if (++i == words.size())
            Refuse(fmt::format("{} needs a value", option));
        std::string_view word = words[i];
        if (option == "--matches")
            options.matches = ReadNumber(option, word, 1, 1000000);
        else if (option == "--seed")
            options.plan.seed =
                ReadNumber(option, word, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
        else if (option == "--mode")
            options.plan.mode = ReadName<MatchPlan::Mode>(option, word);
        else if (option == "--fighters")
            options.plan.fighters = ReadNumber(option, word, 2, 6);
        else if (option == "--difficulty" && word != "mixed")
            options.plan.difficulty = ReadName<MatchPlan::Difficulty>(option, word);
        else if (option == "--level")
            options.plan.level = word;
        else if (option == "--max-seconds")
            options.maxSeconds = ReadNumber(option, word, 1.0, 1e6);
    }
    return options;
}

Value ToJson(const MatchPlan& plan, const MatchReport& report, double wallSeconds)
{
    Value line = Value::Record();
    line.Set("seed", plan.seed);
    line.Set("mode", NamesOf(plan.mode)[size_t(plan.mode)].first);
    Value& levels = line.Set("levels", Value::List());
    for (const std::string& level : report.levels)
        levels.Add(level);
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

void* operator new(size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

int main(int count, char** words)
{
    Options options = ReadOptions({words + 1, size_t(count - 1)});
    MatchRunner::countAllocations = [] { return allocations; };

    // The player's own files stay as they are.
    auto folder = std::filesystem::temp_directory_path() / fmt::format("quillatrove_simulate_{}", getpid());
    StoredFiles::SetFolder(folder);
    bool isSound = LoadContentSources();
    bool areAllWon = isSound;
    for (int i = 0; i < options.matches && isSound; ++i, ++options.plan.seed) {
        auto begun = std::chrono::steady_clock::now();
        MatchRunner runner;
        MatchReport report = runner.Play(options.plan, options.maxSeconds);
        std::chrono::duration<double> wall = std::chrono::steady_clock::now() - begun;
        fmt::print("{}\n", ToJson(options.plan, report, wall.count()).ToJson());
        std::fflush(stdout);
        areAllWon = areAllWon && report.winner;
    }
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return areAllWon ? 0 : 1;
}
