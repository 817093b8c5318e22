// Online, one client reports a death to the server. It takes effect when the server's message to all clients
// arrives.
#include "online/LoginHelper.h"
#include "online/ServerConnection.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "protocol/messages/PlayMessages.h"
#include "tests/fighters/FighterFixture.h"

namespace {

class Server : public Connection {
public:
    std::vector<C2MP_Actor_Killed> reports;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (&kind == &MessageKind::Of<C2MP_Actor_Killed>())
            reports.push_back(*static_cast<const C2MP_Actor_Killed*>(message));
    }
};

class Reports : public FighterTest {
protected:
    Reports()
    {
        ServerConfig::ins = {};
        ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
        LoginHelper::gate = std::make_shared<ServerConnection>();
    }
    ~Reports() override
    {
        LoginHelper::gate = nullptr;
        ServerConfig::ins = {};
        ServerConfig::ins.mRemoteMode = false;
    }

    Player& AddOnlinePlayer(int64_t userId, bool isRemote)
    {
        Player& player = Fighter({float(userId) * 10.0f, 0.0f});
        player.userInfo = std::make_shared<UserInfo>();
        player.userInfo->UserID = userId;
        player.isRemote = isRemote;
        player.isFocus = false;
        return player;
    }

    // Returns the pairs of killer and victim that were reported to the server since the last call.
    std::vector<std::pair<int64_t, int64_t>> ReportedDeaths()
    {
        Server server;
        server.Receive(std::exchange(LoginHelper::gate->outgoing, {}));
        std::vector<std::pair<int64_t, int64_t>> deaths;
        for (const C2MP_Actor_Killed& report : server.reports)
            deaths.emplace_back(report.Killer, report.Killed);
        return deaths;
    }
};

using Pairs = std::vector<std::pair<int64_t, int64_t>>;

} // namespace

TEST_F(Reports, OneClientReportsADeathAndTheServerConfirmsIt)
{
    Player &mine = AddOnlinePlayer(1, false), &other = AddOnlinePlayer(2, true),
           &third = AddOnlinePlayer(3, true);
    const Death hit{ServerKillerType::Disc1};
    EXPECT_TRUE(mine.GetKilled(&other, hit));
    EXPECT_TRUE(other.GetKilled(&mine, hit)); // reported by the victim's own client
    EXPECT_EQ(ReportedDeaths(), (Pairs{{2, 1}}));
    EXPECT_TRUE(mine.IsAlive() && other.IsAlive());

    // The client also reports its own player's death while the other clients still consider it absent.
    mine.isFocus = true;
    Run(0.3f);
    GameManager::Instance().gameState = GameState::TransitionIn; // other clients may already be in play
    EXPECT_FALSE(mine.GetKilled(&other, hit));
    EXPECT_EQ(ReportedDeaths(), Pairs());
    GameManager::Instance().gameState = GameState::Playing;
    EXPECT_TRUE(mine.GetKilled(&other, hit));
    EXPECT_EQ(ReportedDeaths(), (Pairs{{2, 1}}));

    // The victim's client is absent, so the killer's client reports the death.
    other.isFocus = true;
    other.GetKilled(&third, hit);
    EXPECT_EQ(ReportedDeaths(), Pairs());
    other.GetKilled(&mine, hit);
    EXPECT_EQ(ReportedDeaths(), (Pairs{{1, 2}}));

    other.SyncDeathState(&mine, hit);
    EXPECT_TRUE(other.IsDead());
    EXPECT_EQ(mine.killsThisRound, 1);
}

TEST_F(Reports, ADeathByUnownedFireIsReportedAsSuicideFourTimesASecond)
{
    Player &mine = AddOnlinePlayer(1, false), &other = AddOnlinePlayer(2, true);
    mine.SetKiller(&other, Actor::KillerType::Push, 10.0f);
    mine.ToggleFire(Actor::FireChange::Lit);
    mine.fire.timer = mine.burnDuration;
    Run(0.95f);
    EXPECT_EQ(ReportedDeaths(), (Pairs{{1, 1}, {1, 1}, {1, 1}, {1, 1}}));
    EXPECT_TRUE(mine.IsAlive());
}
