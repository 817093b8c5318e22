#include "services/Reporter.h"

#include "engine/data/Log.h"
#include "online/ServerConfig.h"
#include "services/AnalyticsSdkHost.h"
#include "settings/SettingsManager.h"

namespace {
AnalyticsSdkHost* Host()
{
    AnalyticsSdkHost* host = AnalyticsSdkHost::ins;
    return host && host->hasRun ? host : nullptr;
}
} // namespace

void Reporter::Event(const std::string& ev)
{
    if (AnalyticsSdkHost* host = Host())
        host->Event(ev);
}

void Reporter::Event(const std::string& ev, const std::string& label)
{
    if (AnalyticsSdkHost* host = Host())
        host->Event(ev, label);
}

void Reporter::ModeEvent(std::string_view ev, std::string_view label)
{
    if (AnalyticsSdkHost* host = Host())
        host->Event(ServerConfig::ins.mEvent + std::string(ev), std::string(label));
}

const char* Reporter::MatchLabel()
{
    const SettingsManager& settings = SettingsManager::Instance();
    return settings.teamMatch ? "Team" : settings.matchType == MatchType::GoldenDisc ? "Golden" : "Classic";
}

void Reporter::Event(const std::string& ev, const std::string& Key, const std::string& Value)
{
    setAttributes(Key, Value);
    EventAttributes(ev);
}

void Reporter::setAttributes(const std::string& Key, const std::string& Value)
{
    attributes = {{Key, Value}};
}

void Reporter::addAttributes(const std::string& Key, const std::string& Value)
{
    if (!attributes.emplace(Key, Value).second)
        Log::Error("The analytics attribute {0} is already set, so its new value is ignored", Key);
}

void Reporter::EventAttributes(const std::string& ev)
{
    if (AnalyticsSdkHost* host = Host())
        host->Event(ev, attributes);
}
