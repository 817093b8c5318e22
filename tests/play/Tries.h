// Repeats a random test with different seeds. Each try runs in its own process, and several run in parallel.
//
// Environment variables: TRIES is the number of tries, SEED the first seed, and PROCESSES how many tries run
// in parallel (by default one per processor core).
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Returns the integer in the environment variable `name`, or `usual` if it isn't set.
inline int Setting(const char* name, int usual)
{
    const char* given = std::getenv(name);
    return given ? std::atoi(given) : usual;
}

// `play` returns what went wrong, or an empty string. Failed expectations in it fail the try, too.
inline void PlayTries(int usual, const std::function<std::string(int seed)>& play)
{
    const int tries = Setting("TRIES", usual), first = Setting("SEED", 1);
    const int together = std::max(1, Setting("PROCESSES", int(std::thread::hardware_concurrency())));
    std::map<pid_t, int> playing;
    // By seed. Checked at the end, because each new process inherits the failures recorded before it.
    std::map<int, int> statuses;
    const auto await = [&] {
        int status = 0;
        const pid_t ended = wait(&status);
        statuses[playing[ended]] = status;
        playing.erase(ended);
    };
    std::fflush(stdout);
    for (int seed = first; seed < first + tries; ++seed) {
        if (int(playing.size()) == together)
            await();
        if (const pid_t process = fork()) {
            playing[process] = seed;
            continue;
        }
        alarm(1000); // ends a try that hangs, after so many seconds of real time
        const std::string trouble = play(seed);
        if (!trouble.empty())
            std::printf("Seed %d: %s\n", seed, trouble.c_str());
        std::fflush(stdout);
        _exit(!trouble.empty() || testing::Test::HasFailure());
    }
    while (!playing.empty())
        await();
    for (const auto& [seed, status] : statuses)
        EXPECT_EQ(status, 0) << "SEED=" << seed << " TRIES=1";
}
