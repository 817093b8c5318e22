#include "app/LaunchOptions.h"

#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "engine/data/StoredFiles.h"
#include "online/DevConfig.h"
#include "services/DeviceId.h"
#include "services/SimulatedLocation.h"

#include <cstdlib>

void LaunchOptions::Read(int count, const char* const* words)
{
    LaunchOptions options;
    ReadOptions(options, std::span(words + 1, size_t(count - 1)));
    if (!options.data.empty())
        StoredFiles::SetFolder(options.data);
    // By default only errors are printed, so that the scores are easy to read.
    Log::SetMinimumLevel(options.verbose ? Log::Level::Info : Log::Level::Error);
    DeviceId::chosen = options.device;
    if (!options.place.empty())
        SimulatedLocation::Choose(options.place);
    DevConfig::ownResourceServer = options.server;
    if (const char* password = std::getenv("QUILLATROVE_PASSWORD"))
        DevConfig::LoginPassword = password;
}
