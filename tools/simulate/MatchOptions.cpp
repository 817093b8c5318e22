#include "tools/simulate/MatchOptions.h"

#include "engine/data/Options.h"

#include <charconv>
#include <cstdlib>

namespace {

constexpr std::string_view usage = R"(  --matches N          number of matches (1)
  --seed S             random seed of the first match; each further match adds 1 to it (1)
  --mode M             death, team or golden (death)
  --fighters N         number of fighters, 2 to 6 (4)
  --difficulty D       of the bots: easy, medium, hard, impossible or mixed (mixed)
  --level NAME         plays all rounds on this level (default: the normal playlist)
  --max-seconds S      game time after which a match is stopped without a winner (3600)
)";

template <class Number>
Number ReadNumber(std::string_view option, std::string_view word, Number least, Number most)
{
    Number number{};
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size() || !(number >= least && number <= most))
        throw std::runtime_error(
            fmt::format("{} must be a number from {} to {}, not '{}'", option, least, most, word));
    return number;
}

template <class Enum>
Enum ReadName(std::string_view option, std::string_view word)
{
    for (auto& [name, number] : NamesOf(Enum()))
        if (name == word)
            return Enum(number);
    throw std::runtime_error(fmt::format("{} must be {}, not '{}'", option, ExpectedValue(Enum()), word));
}

} // namespace

MatchOptions ReadMatchOptions(std::string_view tool, std::span<char*> words, std::span<const OwnOption> own)
{
    MatchOptions options;
    options.plan.includeTutorial = false;
    for (size_t i = 0; i < words.size(); ++i) {
        std::string_view option = words[i];
        if (option == "--help") {
            fmt::print("./dev {} [options]\n", tool);
            for (const OwnOption& one : own)
                fmt::print("  {}\n", one.help);
            fmt::print("{}", usage);
            std::exit(0);
        }
        constexpr std::string_view known[] = {"--matches",    "--seed",  "--mode",       "--fighters",
                                              "--difficulty", "--level", "--max-seconds"};
        auto special =
            std::find_if(own.begin(), own.end(), [&](const OwnOption& one) { return one.name == option; });
        if (special == own.end() && std::find(std::begin(known), std::end(known), option) == std::end(known))
            throw std::runtime_error(fmt::format("there is no option '{}'; --help lists them", option));
        if (++i == words.size())
            throw std::runtime_error(fmt::format("{} needs a value", option));
        std::string_view word = words[i];
        if (special != own.end()) {
            if (!special->words.empty())
                CheckName(option, word, special->words);
            *special->word = word;
        } else if (option == "--matches")
            options.matches = ReadNumber(option, word, 1, 1000000);
        else if (option == "--seed")
            options.plan.seed =
                ReadNumber(option, word, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
        else if (option == "--mode")
            options.plan.mode = ReadName<GameMode>(option, word);
        else if (option == "--fighters")
            options.plan.fighters = ReadNumber(option, word, 2, 6);
        else if (option == "--difficulty" && word != "mixed")
            options.plan.difficulty = ReadName<BotDifficulty>(option, word);
        else if (option == "--level")
            options.plan.level = word;
        else if (option == "--max-seconds")
            options.maxSeconds = ReadNumber(option, word, 1.0, 1e6);
    }
    return options;
}
