#include "server/Settings.h"

#include "engine/data/Options.h"
#include "protocol/Network.h"

#include <filesystem>
#include <fstream>

namespace {

// With values outside of these limits, players can't connect, clients crash, or matches don't end properly.
// Clients may send only a heartbeat every 3 s, they count `goldenTime` in whole seconds, and in the first
// seconds of a round nobody can win points.
struct Range {
    std::string_view setting;
    double least, most = std::numeric_limits<double>::infinity();
};
constexpr Range Ranges[]{{"userIdOffset", 0},      {"loginLimit", 1}, {"silenceLimit", 4},
                         {"advertLimit", 4},       {"mostGuests", 1}, {"roomSize", 2, 6},
                         {"botDifficulty", -1, 3}, {"killGoal", 1},   {"teamGoal", 1},
                         {"goldenGoal", 1},        {"goldenTime", 1}, {"roundLimit", 10}};

void ReadFile(Settings& settings, const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (std::error_code ignored; !file && std::filesystem::exists(path, ignored))
        throw std::runtime_error(
            fmt::format("Can't read {}. Allow the server's user to read it", path.string()));
    if (!file)
        return;
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    std::string problem = "it isn't a JSON object";
    const std::optional<Value> stored = Value::FromJson(text, &problem);
    problem = problem.substr(0, problem.find("; last read")); // then comes text, which may be the password
    if (!stored || !stored->Is(Value::Kind::Record))
        throw std::runtime_error(fmt::format("Can't read {}: {}", path.string(), problem));
    try {
        for (auto& [name, value] : stored->Members())
            SetOption(settings, name, value);
    } catch (const std::exception& invalid) {
        throw std::runtime_error(fmt::format("{}: {}", path.string(), invalid.what()));
    }
}

} // namespace

Settings Settings::Read(std::span<const char* const> words)
{
    // Reads the command line twice: it names the folder of the file, and overrides what the file says.
    Settings settings;
    ReadOptions(settings, words);
    const std::filesystem::path file = std::filesystem::path(settings.data) / "settings.json";
    settings = {};
    ReadFile(settings, file);
    ReadOptions(settings, words);

    // Returns a setting's name for error messages, with the file unless the command line sets it.
    const auto label = [&](std::string_view setting) {
        const std::string option = fmt::format("--{}", setting);
        return std::ranges::count(words, option) ? option : fmt::format("{}: {}", file.string(), setting);
    };
    if (!Network::IsAddress(settings.address + ":0"))
        throw std::runtime_error(
            fmt::format("{} must be this computer's IPv4 address, such as 192.168.1.20, not {}",
                        label("address"), settings.address));
    for (const std::string& named : {settings.publicLogin, settings.publicGate})
        if (!named.empty() &&
            (!Network::IsAddress(named) || named.starts_with("0.") || named.ends_with(":0")))
            throw std::runtime_error(
                fmt::format("Players can't connect to {}: publicLogin and publicGate must be an IPv4 address "
                            "and a port, such as 203.0.113.5:7401",
                            named));
    for (const std::string& reachable : {settings.address, settings.publicLogin, settings.publicGate})
        if (settings.password.empty() && !reachable.empty() && !Network::IsPrivate(reachable))
            throw std::runtime_error("A server that can be reached from the internet needs a --password of 6 "
                                     "digits. For players on your home network only, set --address to this "
                                     "computer's address there, such as 192.168.1.20, and leave out "
                                     "publicLogin and publicGate");
    for (const auto& [setting, least, most] : Ranges) {
        const double value = FieldAsFloat(settings, setting).value();
        if (value < least || value > most)
            throw std::runtime_error(
                std::isinf(most) ? fmt::format("{} must be at least {}", label(setting), least)
                                 : fmt::format("{} must be from {} to {}", label(setting), least, most));
    }
    return settings;
}
