#include "engine/net/Download.h"

#include <atomic>
#include <gtest/gtest.h>
#include <netdb.h>
#include <thread>

namespace {

std::atomic<bool> isLookupDone = false;

} // namespace

// Replaces the C library's function, which libcurl calls, as if no name server answered.
extern "C" int getaddrinfo(const char*, const char*, const addrinfo*, addrinfo**)
{
    for (int i = 0; i < 50 && !isLookupDone; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    isLookupDone = true;
    return EAI_AGAIN;
}

TEST(Download, EndsWhileTheNameIsStillLookedUp)
{
    {
        Download download("http://server.example/");
        EXPECT_TRUE(download.IsRunning());
    }
    EXPECT_FALSE(isLookupDone) << "the frame would have waited for it";
    isLookupDone = true;
}
