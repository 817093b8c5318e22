#include "services/voice/VoiceBackEnd.h"

#include "engine/data/Log.h"
#include "engine/data/Value.h"
#include "engine/object/ComponentType.h"
#include "online/ConfigDyncmicClient.h"

#include <charconv>

namespace {

void ReadNumber(const std::string& text, int& into)
{
    int number = 0;
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, number);
    if (read.ec == std::errc() && read.ptr == end)
        into = number;
    else
        Log::Info("chat SetType Err:{0} {1}", "not a number:", text);
}

} // namespace

void VoiceBackEnd::InitSDK(const std::string& jsonConfig)
{
    if (jsonConfig.empty())
        return;
    std::string error;
    const std::optional<Value> config = Value::FromJson(jsonConfig, &error);
    if (!config)
        throw std::runtime_error(error);
    for (const auto& [setting, value] : (*config)[Type().name].Members())
        if (!Configure(setting, value.Is(Value::Kind::Text) ? value.AsText() : value.ToJson()))
            throw std::runtime_error("Unknown voice chat setting: " + setting);
}

bool VoiceBackEnd::Configure(std::string_view setting, const std::string& text)
{
    if (setting == "SetType")
        ReadNumber(text, ConfigDyncmicClient::ins.ChatType);
    else if (setting == "SetSDK")
        ReadNumber(text, ConfigDyncmicClient::ins.ChatSdk);
    else if (setting == "SetAPPID")
        APPID = text;
    else
        return false;
    return true;
}
