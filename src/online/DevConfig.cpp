#include "online/DevConfig.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"

namespace {

const ContentKind<DevConfig::ServerEntry> servers("server");

} // namespace

std::string DevConfig::GetVersion()
{
    return fmt::format("{:.2f}", Version);
}

DevConfig::ServerEntry DevConfig::ServerNamed(std::string_view name)
{
    ServerEntry server;
    if (const Value* entry = Library::Find("server", name))
        ReadValue(*entry, server);
    return server;
}

std::string DevConfig::ResourceServer()
{
    if (!ownResourceServer.empty())
        return ownResourceServer.ends_with('/') ? ownResourceServer : ownResourceServer + "/";
    const ServerEntry server = ServerNamed("Resources");
    return OutsideCountry ? server.abroad : server.home;
}
