// Plays whole matches between simulated clients, in simulated time.
#pragma once

#include "engine/data/Log.h"
#include "tests/server/Contestant.h"

#include <cstdlib>
#include <gtest/gtest.h>

// Returns the number in the environment variable `what`, or `otherwise` if it isn't set.
inline int EnvironmentNumber(const char* what, int otherwise)
{
    const char* wanted = std::getenv(what);
    return wanted ? std::atoi(wanted) : otherwise;
}

struct MatchFixture : testing::Test {
    std::shared_ptr<Contestant> Enter(const std::string& device,
                                      MatchmakingType matchType = MatchmakingType::Normal)
    {
        auto player = test.Login<Contestant>(device);
        player->StartMatch(matchType);
        players.push_back(player);
        return player;
    }

    // Lets all contestants play until isDone() is true, for at most `limit` seconds.
    bool Until(const std::function<bool()>& isDone, double limit = 3600)
    {
        for (const double end = test.now + limit; test.now < end && !isDone();) {
            const bool isHeartBeatDue = ++ticks % 60 == 0;
            for (const auto& player : players) {
                if (!player->IsOpen() || player->isAsleep)
                    continue;
                player->Play(test.now, chance);
                if (isHeartBeatDue)
                    player->Call<R2C_HeartBeat>(C2R_HeartBeat());
            }
            test.Run(0.05);
        }
        return isDone();
    }
    bool IsOver() const
    {
        return std::all_of(players.begin(), players.end(),
                           [](const auto& player) { return player->isOver || !player->IsOpen(); });
    }
    void ExpectNoComplaints()
    {
        for (const auto& player : players)
            EXPECT_EQ(player->complaints, std::vector<std::string>());
    }

    Log::Capture log;
    TestServer test;
    Random chance{1};
    std::vector<std::shared_ptr<Contestant>> players;
    int ticks = 0;
};
