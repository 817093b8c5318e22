// Many tries of one thing, each with a seed and a process of its own, several at a time.
//
// TRIES=1000 plays so many, SEED=7 begins with another one, and PROCESSES=3 leaves some of the machine to its
// owner.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// A whole number from the environment.
inline int Setting(const char* name, int usual)
{
    const char* given = std::getenv(name);
    return given ? std::atoi(given) : usual;
}

// `play` answers what went wrong, or nothing; what it expects counts too.
inline void PlayTries(int usual, const std::function<std::string(int seed)>& play)
{
    const int tries = Setting("TRIES", usual), first = Setting("SEED", 1);
    const int together = std::max(1, Setting("PROCESSES", int(std::thread::hardware_concurrency())));
    std::map<pid_t, int> playing;
    std::map<int, int> statuses; // by seed; judged last, as each process inherits the failures before it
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
        alarm(300); // seconds of the machine's time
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
