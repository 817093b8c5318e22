#include "online/DevConfig.h"

#include "engine/data/Library.h"

std::string DevConfig::GetVersion()
{
    return fmt::format("{:.2f}", Version);
}

std::string DevConfig::ResourceServer()
{
    if (!ownResourceServer.empty())
        return ownResourceServer;
    const Value* server = Library::Find("server", "Resources");
    return server ? (*server)[OutsideCountry ? "abroad" : "home"].AsText() : std::string();
}
