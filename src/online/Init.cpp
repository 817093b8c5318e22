#include "online/Init.h"

#include "core/GameManager.h"
#include "engine/net/Download.h"
#include "online/DevConfig.h"

#include <fstream>

COMPONENT(Init)

ClientStaticConfig ClientStaticConfig::Instance;

namespace {

std::string DocumentUrl(std::string_view name)
{
    std::string url = fmt::format("{}Skimmerel/ClientConfig/{}/{}_{}.json", DevConfig::ResourceServer(),
                                  DevConfig::GetVersion(), name, DevConfig::DownloadSources);
    for (size_t blank; (blank = url.find(' ')) != std::string::npos;)
        url.replace(blank, 1, "%20");
    return url;
}

// Reads the login server's address. Returns what is wrong with the document; empty if nothing is.
std::string ReadStaticConfig(const Download& download)
{
    if (!download.Error().empty())
        return download.Error();
    const std::optional<Value> document = Value::FromJson(download.Bytes());
    if (!document)
        return "this answer isn't from a game server. In a public network, log in with a web browser first";
    ClientStaticConfig config;
    if (!ReadValue((*document)["GameServerAdress"], config.GameServerAdress) ||
        config.GameServerAdress.empty())
        return "it doesn't contain the login server's address";
    ClientStaticConfig::Instance = config;
    if (!DevConfig::ownResourceServer.empty())
        DevConfig::ownServerHost = download.Host();
    return "";
}

// Prints the last line in the log of the server that ./play has started for this game. If that server has
// ended at its start, the line says why: often another program uses one of its ports.
void ReportOwnServer()
{
    const char* log = std::getenv("QUILLATROVE_SERVER_LOG");
    const char* size = std::getenv("QUILLATROVE_SERVER_LOG_SIZE"); // before that server; empty: no log yet
    if (!log || !size || !DevConfig::ownResourceServer.empty())
        return;
    std::string last = "none since the start";
    std::ifstream lines(log);
    lines.seekg(std::atoi(size));
    for (std::string line; std::getline(lines, line);)
        last = line;
    Log::Error("\"Play together\" needs the game's own server. The last line in its log, {0}: {1}", log,
               last);
}

} // namespace

std::string GlobalDefine::GetClientStaticConfigUrl()
{
    return DocumentUrl("ClientStaticConfig");
}

std::string GlobalDefine::GetClientDynamicConfigUrl()
{
    return DocumentUrl("ClientDynamicConfig");
}

void Init::OnCreated()
{
    SingletonBehavior::OnCreated();
    World& world = World::Current();
    world.At(Stage::Messages, [self = Ref<Init>(this)] {
        if (self)
            self->network.Poll();
    });
    world.At(Stage::Send, [self = Ref<Init>(this)] {
        if (self)
            self->network.Flush();
    });
    Start(FetchStaticConfig());
}

void Init::OnDestroyed()
{
    m_init = false;
}

Sequence Init::WaitBeforeRetry(int failures)
{
    co_await WaitReal(failures < 3 ? 1.0f : 5.0f);
    while (GameManager::Exists() && GameManager::IsPlaying())
        co_await NextFrame();
}

Sequence Init::FetchStaticConfig()
{
    for (int failures = 1;; ++failures) {
        Download download(GlobalDefine::GetClientStaticConfigUrl());
        while (download.IsRunning())
            co_await NextFrame();
        const std::string problem = ReadStaticConfig(download);
        m_init = problem.empty();
        if (m_init)
            co_return;
        if (download.HasTimedOut())
            failures = std::max(failures, 3); // a server that is still starting would refuse the connection
        Log::Line(failures == 3 ? Log::Level::Error : Log::Level::Info,
                  fmt::format("request error: {} ({})", problem, GlobalDefine::GetClientStaticConfigUrl()));
        if (failures == 3)
            ReportOwnServer();
        co_await WaitBeforeRetry(failures);
    }
}
