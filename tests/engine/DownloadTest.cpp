#include "engine/net/Download.h"

#include <atomic>
#include <gtest/gtest.h>
#include <netdb.h>
#include <thread>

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
