// The game server's program. It prints its ports to standard output as one line of JSON, logs to standard
// error and ends on SIGINT, SIGTERM or SIGHUP.
#include "engine/data/Log.h"
#include "protocol/Network.h"
#include "server/Server.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <sys/resource.h>
#include <unistd.h>

namespace {

volatile std::sig_atomic_t isAskedToEnd = false;

// Raises the limit on open files, which is often 1,024, since each connection needs one. At most half of them
// are for connections that haven't logged in.
void AllowManyPlayers(Settings& settings)
{
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) == 0) {
        files.rlim_cur = files.rlim_max;
        setrlimit(RLIMIT_NOFILE, &files);
        settings.mostGuests = int(std::min(rlim_t(settings.mostGuests), files.rlim_max / 2));
    }
}

// Waits up to 5 minutes until this computer has the address: after a power cut, its router may start more
// slowly than the server.
void WaitForNetwork(const std::string& address)
{
    for (int tries = 0; tries < 30 && !isAskedToEnd && !Network().Listen(address + ":0", {}); ++tries) {
        if (tries == 0)
            Log::Warning("The network may not be up yet. The server tries again for 5 minutes");
        sleep(10);
    }
}

void Run(Settings settings)
{
    using Clock = std::chrono::steady_clock;
    constexpr auto Step = std::chrono::milliseconds(5);
    // Bytes. Small, so that a client that has stopped reading is noticed within seconds.
    constexpr int SystemBuffer = 64 * 1024;

    AllowManyPlayers(settings);
    Server server(settings);
    Network network({.mostUnsent = Limits::Unsent, .systemBuffer = SystemBuffer});
    // Players should see the error at once, whether they started the server or their game did. While the
    // server waits, no other one can use its data folder.
    if (!isatty(STDERR_FILENO) && !settings.endsWithParent)
        WaitForNetwork(settings.address);
    if (isAskedToEnd)
        return;
    server.Listen(network);
    std::printf("{\"http\": %d, \"login\": %d, \"gate\": %d}\n", server.httpPort, server.loginPort,
                server.gatePort);
    std::fflush(stdout);

    const Clock::time_point start = Clock::now();
    for (Clock::time_point next = start; !isAskedToEnd;) {
        if (settings.endsWithParent && getppid() != settings.endsWithParent && !server.Players())
            break;
        server.Update(std::chrono::duration<double>(Clock::now() - start).count());
        network.Flush();
        next = std::max(next + Step, Clock::now());
        network.PollUntil(next);
    }
    server.End();
    constexpr auto StoreTimeout = std::chrono::seconds(3);
    if (!server.store.Finish(StoreTimeout))
        throw std::runtime_error(fmt::format(
            "The server has stopped, but couldn't store its last changes in {}. They are lost, but had not "
            "been confirmed to any client. Free disk space or make the folder writable before you start the "
            "server again",
            settings.data));
    Log::Info("The server has stopped. All data is stored");
}

} // namespace

int main(int count, char** words)
{
    std::signal(SIGXFSZ, SIG_IGN); // exceeding the file size limit then fails the write, like a full disk
    std::signal(SIGPIPE, SIG_IGN); // the server goes on if the program that reads its log ends
    Log::NeverWait();
    const auto end = [](int) { isAskedToEnd = true; };
    std::signal(SIGINT, end);
    std::signal(SIGTERM, end);
    // With nohup, the signal is ignored, and the server goes on after its terminal has closed.
    if (std::signal(SIGHUP, SIG_IGN) != SIG_IGN)
        std::signal(SIGHUP, end);
    try {
        Run(Settings::Read({words + 1, size_t(count - 1)}));
        return 0;
    } catch (const std::exception& problem) {
        Log::Error("{0}", problem.what());
        return 1;
    }
}
