#include "online/DevConfig.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"

namespace {

struct ResourcesEntry {
    std::string home, abroad;

    FIELDS(ResourcesEntry, home, abroad)
};
const ContentKind<ResourcesEntry> servers("server");

} // namespace

std::string DevConfig::GetVersion()
{
    return fmt::format("{:.2f}", Version);
}

std::string DevConfig::ResourceServer()
{
    if (!ownResourceServer.empty())
        return ownResourceServer;
    ResourcesEntry server;
    if (const Value* entry = Library::Find("server", "Resources"))
        ReadValue(*entry, server);
    return OutsideCountry ? server.abroad : server.home;
}
