#include "server/Settings.h"

#include "engine/data/Options.h"

#include <filesystem>
#include <fstream>

namespace {

void ReadFile(Settings& settings, const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        return;
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    std::string problem = "it isn't a JSON object";
    const std::optional<Value> stored = Value::FromJson(text, &problem);
    if (!stored || !stored->Is(Value::Kind::Record))
        throw std::runtime_error(fmt::format("Can't read {}: {}", path.string(), problem));
    for (auto& [name, value] : stored->Members())
        SetOption(settings, name, value);
}

// Returns the four numbers of an IPv4 address, or -1 for each if it isn't one.
std::array<int, 4> ReadHost(const std::string& host)
{
    std::array<int, 4> numbers{};
    if (std::sscanf(host.c_str(), "%3d.%3d.%3d.%3d", &numbers[0], &numbers[1], &numbers[2], &numbers[3]) != 4)
        numbers.fill(-1);
    return numbers;
}

} // namespace

bool Settings::IsPrivateAddress(const std::string& host)
{
    const auto [a, b, c, d] = ReadHost(host);
    return a == 127 || a == 10 || (a == 192 && b == 168) || (a == 172 && b >= 16 && b < 32) ||
           (a == 169 && b == 254);
}

Settings Settings::Read(std::span<const char* const> words)
{
    // Reads the command line twice: it names the folder of the file, and overrides what the file says.
    Settings settings;
    ReadOptions(settings, words);
    const std::filesystem::path folder = settings.data;
    settings = {};
    ReadFile(settings, folder / "settings.json");
    ReadOptions(settings, words);

    if (ReadHost(settings.address)[0] < 0)
        throw std::runtime_error(
            fmt::format("--address must be this computer's IPv4 address, such as 192.168.1.20, not {}",
                        settings.address));
    if (settings.password.empty() && !IsPrivateAddress(settings.address))
        throw std::runtime_error("A server that can be reached from the internet needs a --password of 6 "
                                 "digits. For players on your home network only, set --address to this "
                                 "computer's address there, such as 192.168.1.20");
    for (const std::string& named : {settings.publicLogin, settings.publicGate})
        if (!named.empty() && (ReadHost(named)[0] <= 0 || named.find(':') == named.npos))
            throw std::runtime_error(
                fmt::format("Players can't connect to {}: publicLogin and publicGate must be an IPv4 address "
                            "and a port, such as 203.0.113.5:7401",
                            named));
    if (settings.roomSize < 2 || settings.roomSize > 6)
        throw std::runtime_error("--roomSize must be from 2 to 6");
    return settings;
}
