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
    std::string problem = "it is no JSON object";
    const std::optional<Value> stored = Value::FromJson(text, &problem);
    if (!stored || !stored->Is(Value::Kind::Record))
        throw std::runtime_error(fmt::format("{} can't be read: {}", path.string(), problem));
    for (auto& [name, value] : stored->members)
        SetOption(settings, name, value);
}

} // namespace

Settings Settings::Read(std::span<const char* const> words)
{
    // The command line says where the file is, and wins over it.
    Settings settings;
    ReadOptions(settings, words);
    const std::filesystem::path folder = settings.data;
    settings = {};
    ReadFile(settings, folder / "settings.json");
    ReadOptions(settings, words);

    if (settings.password.empty() && !settings.address.starts_with("127."))
        throw std::runtime_error("A server for others than this machine wants a password");
    if (settings.roomSize < 2 || settings.roomSize > 6)
        throw std::runtime_error("A room has 2 to 6 fighters");
    return settings;
}
