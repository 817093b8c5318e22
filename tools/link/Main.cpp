// Simulates a bad connection between a client and a server on this machine:
//
//     ./dev link --port 7502 --target 127.0.0.1:7402 --delay 0.1 --jitter 0.04
#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "tools/link/FaultyLink.h"

namespace {
struct LinkOptions : LinkFaults {
    int port = 7502;
    std::string target = "127.0.0.1:7402";

    FIELDS_AFTER(LinkFaults, LinkOptions, port, target)
};
} // namespace

int main(int count, char** words)
{
    using Clock = std::chrono::steady_clock;
    try {
        LinkOptions options;
        ReadOptions(options, std::span<const char* const>(words + 1, size_t(count - 1)));
        Network network;
        FaultyLink link(network, options.port, options.target, options);
        if (!link.port)
            return 1;
        Log::Info("Forwarding connections from 127.0.0.1:{0} to {1}", link.port, options.target);
        for (const Clock::time_point start = Clock::now();;) {
            link.Update(std::chrono::duration<double>(Clock::now() - start).count());
            network.PollUntil(Clock::now() + std::chrono::milliseconds(2));
        }
    } catch (const std::exception& problem) {
        Log::Error("{0}", problem.what());
        return 1;
    }
}
