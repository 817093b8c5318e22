#include "engine/net/Download.h"

#include <atomic>
#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <thread>
#include <unistd.h>

namespace {

std::atomic<bool> isLookupDone = false;
std::atomic<int> familyAsked = AF_UNSPEC;

} // namespace

// Replaces the C library's function, which libcurl calls, as if no name server answered.
extern "C" int getaddrinfo(const char*, const char*, const addrinfo* hints, addrinfo**)
{
    familyAsked = hints->ai_family;
    for (int i = 0; i < 50 && !isLookupDone; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    isLookupDone = true;
    return EAI_AGAIN;
}

TEST(Download, EndsWhileTheNameIsStillLookedUp)
{
    isLookupDone = false;
    {
        Download download("http://server.example/");
        EXPECT_TRUE(download.IsRunning());
    }
    EXPECT_FALSE(isLookupDone) << "the frame would have waited for it";
    isLookupDone = true;
}

// Some networks never answer when they are asked for an IPv6 address.
TEST(Download, LooksUpIPv4AddressesOnly)
{
    isLookupDone = true; // so that the function above returns at once
    Download download("http://server.example/");
    while (download.IsRunning())
        std::this_thread::yield();
    EXPECT_EQ(familyAsked, AF_INET);
}

// The files may be on a web server that doesn't limit its packets.
TEST(Download, PacketsFitIntoMobileNetworks)
{
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
    sockaddr_in address{};
    socklen_t size = sizeof address;
    EXPECT_EQ(listen(server, 1), 0); // at any free port
    getsockname(server, reinterpret_cast<sockaddr*>(&address), &size);
    Download download(fmt::format("http://127.0.0.1:{}/", ntohs(address.sin_port)));
    int connection = -1;
    while (connection < 0 && download.IsRunning())
        connection = accept(server, nullptr, nullptr);
    int longest = 0;
    size = sizeof longest;
    getsockopt(connection, IPPROTO_TCP, TCP_MAXSEG, &longest, &size);
    EXPECT_GT(longest, 1000);
    EXPECT_LE(longest, 1220);
    close(connection);
    close(server);
}
