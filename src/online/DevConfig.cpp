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

std::string DevConfig::OwnServerHost()
{
    const size_t scheme = ownResourceServer.find("://");
    const size_t start = scheme == std::string::npos ? 0 : scheme + 3;
    return ownResourceServer.substr(start, ownResourceServer.find_first_of(":/", start) - start);
}

std::string DevConfig::ResourceServer()
{
    if (!ownResourceServer.empty())
        return ownResourceServer.ends_with('/') ? ownResourceServer : ownResourceServer + "/";
    const ServerEntry server = ServerNamed("Resources");
    return OutsideCountry ? server.abroad : server.home;
}
