#include "app/MatchRunner.h"
#include "engine/data/Log.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/ServerConfig.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

struct Menus : RefTarget {
    int notices = 0;
    void OnLostConnection() { ++notices; }
};

} // namespace

// A match sends messages to the server all the time. Without a server, the player must not notice that.
TEST(LocalMatch, WorksWithoutAServerAndShowsNoNotice)
{
    UseGameContent();
    MatchRunner runner;
    ServerConfig::ins.mInit = true; // the player was online before, and lost the connection
    Menus menus;
    MsgListener::AddListener(ListenerType::NetDisconnect, &menus, &Menus::OnLostConnection);
    LoginHelper::showToast = [&](const std::string&) { ++menus.notices; };

    Log::Capture log;
    runner.Begin(MatchPlan());
    for (int frame = 0; frame < 7200; ++frame) // the lobby after the match may tell the player
        runner.Frame();
    EXPECT_GT(runner.report.rounds, 0);
    EXPECT_EQ(menus.notices, 0);
    EXPECT_FALSE(log.Contains("can't be sent"));
    LoginHelper::showToast = nullptr;
    ServerConfig::ins = {};
}
