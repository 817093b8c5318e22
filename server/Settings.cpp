#include "server/Settings.h"

#include <filesystem>
#include <fstream>

namespace {


void Set(Settings& settings, std::string_view wanted, const Value& value)
{
    bool isKnown = false;
    Settings::VisitFields(settings, [&](std::string_view name, auto& field) {
        if (name != wanted)
            return;
        isKnown = true;
        if (!ReadValue(value, field))
            throw std::runtime_error(fmt::format("The setting '{}' can't be {}", name,
                                                 value.Is(Value::Kind::Text) ? value.text : value.ToJson()));
    });
    if (isKnown)
        return;
    std::string names;
    Settings::VisitFields(settings, [&](std::string_view name, auto&) { names += fmt::format(" {}", name); });
    throw std::runtime_error(fmt::format("There is no setting '{}'. There are:{}", wanted, names));
}

// A word of the command line is a text where the setting is one, and a number or truth value elsewhere.
Value FromWord(const Settings& settings, std::string_view wanted, std::string_view word)
{
    bool isText = false;
    Settings::VisitFields(settings, [&](std::string_view name, auto& field) {
        isText |= name == wanted && std::is_same_v<std::remove_cvref_t<decltype(field)>, std::string>;
    });
    const std::optional<Value> value = isText ? std::nullopt : Value::FromJson(word);
    return value ? *value : Value(word);
}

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
        Set(settings, name, value);
}

} // namespace

Settings Settings::Read(std::span<const char* const> words)
{
    std::vector<std::pair<std::string, Value>> given;
    Settings settings;
    for (size_t i = 0; i < words.size(); i += 2) {
        const std::string_view word = words[i];
        if (!word.starts_with("--") || i + 1 == words.size())
            throw std::runtime_error(fmt::format("'{}' should be a setting and its value: --name value", word));
        const std::string_view name = word.substr(2);
        given.emplace_back(name, FromWord(settings, name, words[i + 1]));
        if (name == "data")
            settings.data = words[i + 1];
    }
    ReadFile(settings, std::filesystem::path(settings.data) / "settings.json");
    for (auto& [name, value] : given)
        Set(settings, name, value);

    if (settings.password.empty() && !settings.address.starts_with("127."))
        throw std::runtime_error("A server for others than this machine wants a password");
    if (settings.roomSize < 2 || settings.roomSize > 6)
        throw std::runtime_error("A room has 2 to 6 fighters");
    return settings;
}
