#include "engine/data/Log.h"
#include "engine/object/World.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/Actions.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

// A connection without a socket: tests read what the client sends, and pass on what the server would send.
class FakeLine : public ServerConnection {
public:
    FakeLine() { remoteAddress = "10.0.0.1:2000"; }

    // Returns the bytes that the client has sent since the last call.
    std::string Sent() { return std::exchange(outgoing, {}); }

    // Returns the bytes of a message from the server.
    template <class Message>
    static std::string Packet(const Message& message)
    {
        FakeLine server;
        server.Send(message);
        return server.Sent();
    }
    template <class Message>
    void Answer(const Message& message)
    {
        Receive(Packet(message));
    }
};

struct FlushCounter : Line::Carrier {
    void OnWrite() override {}
    void Flush() override { ++flushes; }
    void Close() override {}

    int flushes = 0;
};

std::string Bytes(std::initializer_list<int> values)
{
    std::string bytes;
    for (int value : values)
        bytes += char(value);
    return bytes;
}

class Listener : public RefTarget {
public:
    Listener() { MsgListener::AddListener(ListenerType::MP2C_Actor_Revive, this, &Listener::OnRevive); }
    void OnRevive(const MP2C_Actor_Revive& revive)
    {
        heard.push_back(revive.UserId);
        if (then)
            then();
    }

    std::vector<int64_t> heard;
    std::function<void()> then;
};

MP2C_Actor_Revive Revive(int64_t userId)
{
    return {{}, userId};
}

template <class Reply>
Reply ReplyTo(int rpcId, int error = 0)
{
    Reply reply;
    reply.RpcId = rpcId;
    reply.Error = error;
    return reply;
}

struct ConnectionTest : testing::Test {
    ConnectionTest()
    {
        ServerConfig::ins = {};
        ServerConfig::ins.mInit = ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
        LoginHelper::gate = line;
        LoginHelper::showToast = [this](const std::string& text) { toasts += text + "|"; };
    }
    ~ConnectionTest() override
    {
        LoginHelper::gate = nullptr;
        LoginHelper::showToast = nullptr;
        ServerConfig::ins = {};
    }

    // Returns the id of the request that was just sent.
    int RpcId()
    {
        C2R_HeartBeat any; // every request keeps its id in the same field
        EXPECT_TRUE(Decode(std::string_view(line->Sent()).substr(4), any));
        return any.RpcId;
    }

    Log::Capture log;
    std::shared_ptr<FakeLine> line = std::make_shared<FakeLine>();
    Listener listener;
    std::string toasts;
};

} // namespace

TEST_F(ConnectionTest, PacketsHaveTheKnownBytes)
{
    LoginHelper::sendSelectMode(GameMode::team);
    EXPECT_EQ(line->Sent(), Bytes({0x04, 0x00, 0xac, 0x00, 0x08, 0x01}));
    LoginHelper::sendSelectMode(GameMode::death);
    EXPECT_EQ(line->Sent(), Bytes({0x02, 0x00, 0xac, 0x00}));
    C2R_HeartBeat beat;
    beat.RpcId = 1;
    EXPECT_EQ(FakeLine::Packet(beat), Bytes({0x05, 0x00, 0xcf, 0x00, 0xd0, 0x05, 0x01}));
}

TEST_F(ConnectionTest, MessagesArriveInOrderHoweverTheBytesAreSplit)
{
    std::string bytes =
        FakeLine::Packet(Revive(1)) + FakeLine::Packet(Revive(0)) + FakeLine::Packet(Revive(3));
    for (size_t cut = 0; cut <= bytes.size(); ++cut) {
        listener.heard.clear();
        line->Receive(std::string_view(bytes).substr(0, cut));
        line->Receive(std::string_view(bytes).substr(cut));
        EXPECT_EQ(listener.heard, (std::vector<int64_t>{1, 0, 3})) << cut;
    }
    listener.heard.clear();
    for (char byte : bytes)
        line->Receive({&byte, 1});
    EXPECT_EQ(listener.heard, (std::vector<int64_t>{1, 0, 3}));
}

TEST_F(ConnectionTest, MessagesReceivedWithinAListenerAreDeliveredLater)
{
    listener.then = [&] {
        listener.then = nullptr;
        line->Receive(FakeLine::Packet(Revive(3)));
    };
    line->Receive(FakeLine::Packet(Revive(1)) + FakeLine::Packet(Revive(2)));
    EXPECT_EQ(listener.heard, (std::vector<int64_t>{1, 2, 3}));
}

TEST_F(ConnectionTest, AListenerMayEndTheConnection)
{
    listener.then = [&] {
        line = nullptr;
        LoginHelper::Dispose();
    };
    LoginHelper::gate->Call<R2C_HeartBeat>(C2R_HeartBeat(), [&](const R2C_HeartBeat* reply) {
        EXPECT_FALSE(reply);
        toasts += "over";
    });
    line->Receive(FakeLine::Packet(Revive(1)) + FakeLine::Packet(Revive(2)));
    EXPECT_EQ(listener.heard, std::vector<int64_t>{1});
    EXPECT_EQ(toasts, "over");
}

TEST_F(ConnectionTest, DamagedPacketsEndTheConnection)
{
    struct Case {
        std::string bytes;
        const char* logged;
    } cases[] = {
        {Bytes({1, 0, 7}), "recv packet size error:"},
        {Bytes({0, 0}), "recv packet size error:"},
        {Bytes({2, 0, 150, 0}), "opcode: 150 2 unknown opcode, ip: 10.0.0.1:2000"},
        {Bytes({3, 0, 188, 0, 0x08}), "opcode: 188"},
    };
    for (const Case& wrong : cases) {
        FakeLine other;
        other.Receive(wrong.bytes + FakeLine::Packet(Revive(1)));
        EXPECT_FALSE(other.IsOpen()) << wrong.logged;
        EXPECT_TRUE(log.Contains(wrong.logged));
    }
    EXPECT_TRUE(listener.heard.empty());

    // Unknown messages are skipped.
    line->Receive(Bytes({2, 0, 0x11, 0x27}) + FakeLine::Packet(Revive(1)));
    EXPECT_TRUE(line->IsOpen());
    EXPECT_EQ(listener.heard.size(), 1u);
}

TEST_F(ConnectionTest, ATooLargeMessageIsRefusedAndNothingElseIsLost)
{
    LoginHelper::sendPlayerName("first");
    LoginHelper::sendPlayerName(std::string(65535, 'x'));
    LoginHelper::sendPlayerName("last");
    EXPECT_EQ(line->Sent(), FakeLine::Packet(C2G_Rename{"first"}) + FakeLine::Packet(C2G_Rename{"last"}));
    EXPECT_TRUE(log.Contains("send packet too large: 65541"));

    C2G_SearchPlayerReq search;
    search.Name = std::string(65535, 'x');
    bool isOver = false;
    line->Call<G2C_SearchPlayerAck>(search, [&](const G2C_SearchPlayerAck* reply) { isOver = !reply; });
    EXPECT_TRUE(isOver);
}

TEST_F(ConnectionTest, RepliesReachTheCallerOfTheirRequest)
{
    std::vector<int> results;
    auto ask = [&] {
        line->Call<G2C_JoinTeamAck>(C2G_JoinTeamReq(), [&](const G2C_JoinTeamAck* reply) {
            results.push_back(reply ? reply->Result : -100);
        });
        return RpcId();
    };
    int first = ask(), second = ask();
    EXPECT_EQ(second, first + 1);

    // Replies with this error are passed to the caller, who reads the result.
    auto answer = ReplyTo<G2C_JoinTeamAck>(second, ErrorCode::ERR_AccountOrPasswordError);
    answer.Result = 2;
    line->Answer(answer);
    line->Answer(ReplyTo<G2C_JoinTeamAck>(first, -1));
    line->Answer(ReplyTo<G2C_JoinTeamAck>(ask(), ErrorCode::ERR_Exception));
    line->Answer(ReplyTo<R2C_HeartBeat>(ask())); // a reply of the wrong type
    EXPECT_EQ(results, (std::vector{2, -100, -100, -100}));
    EXPECT_TRUE(log.Contains("Rpc Error: C2G_JoinTeamReq -1"));

    auto late = ReplyTo<R2C_Login>(first);
    late.Key = 987654321;
    line->Answer(late);
    EXPECT_TRUE(log.Contains("not found rpc, response message: "));
    EXPECT_FALSE(log.Contains("987654321"));
    EXPECT_TRUE(line->IsOpen());
}

TEST_F(ConnectionTest, RefusalsOfTheServerAreShown)
{
    UseGameContent();
    auto shown = [&](auto reply, int result) {
        toasts.clear();
        reply.RpcId = RpcId();
        reply.Result = result;
        line->Answer(reply);
        return toasts;
    };
    auto friendship = [&](int result) {
        LoginHelper::MakeFriend(7);
        return shown(G2C_MakeFriendAck(), result);
    };
    EXPECT_EQ(friendship(-4), "This player has too many followers|");
    EXPECT_EQ(friendship(-3), "You follow too many players|");
    EXPECT_EQ(friendship(-7), "Following failed: -7|");
    EXPECT_EQ(friendship(0), "");

    auto party = [&](int result) {
        LoginHelper::JoinTeam(7, 1);
        return shown(G2C_JoinTeamAck(), result);
    };
    EXPECT_EQ(party(-1), "The room is full|");
    EXPECT_EQ(party(-6), "The room is gone|");
    EXPECT_EQ(party(0), "");

    LoginHelper::RemoveFriend(7);
    EXPECT_EQ(shown(G2C_RemoveFriendAck(), -2), "Unfollowing failed: -2|");
}

TEST_F(ConnectionTest, FighterStatesAndActionsAreSentAndFlushed)
{
    LoginHelper::SendPlayerStatus(9, {1, 2, -0.25f}, {3, 4}, {5, 6});
    EXPECT_EQ(line->Sent(), FakeLine::Packet(C2MP_Actor_SyncPR_Ntt{{}, 9, GamerData{1, 2, 5, 6, 3, 4}}));
    LoginHelper::SendBrocastMsg(9, Action::ThrowTeleportal{4, 2});
    EXPECT_EQ(line->Sent(), FakeLine::Packet(C2C_Actor_Brocast{{}, 9, 9, {4, 2}, {}}));
    auto carrier = std::make_shared<FlushCounter>();
    line->carrier = carrier;
    LoginHelper::ForceUpdate();
    EXPECT_EQ(carrier->flushes, 1);
}

TEST_F(ConnectionTest, LocalMatchesSendNothingAndALostConnectionIsReportedOnce)
{
    int lost = 0;
    struct Menus : RefTarget {
        int* count;
        void OnLost() { ++*count; }
    } menus;
    menus.count = &lost;
    MsgListener::AddListener(ListenerType::NetDisconnect, &menus, &Menus::OnLost);

    ServerConfig::ins.mRemoteMode = false;
    LoginHelper::sendSelectMode(GameMode::team);
    LoginHelper::StartMatch(GameMode::death, MatchmakingType::Normal, "me", 1, 0);
    EXPECT_EQ(line->Sent(), "");
    LoginHelper::sendLocation(1, 2); // concerns the player, not the match
    EXPECT_NE(line->Sent(), "");

    // Before the first login there is no connection that could be lost.
    ServerConfig::ins = {};
    LoginHelper::sendSelectMode(GameMode::team);
    EXPECT_EQ(lost, 0);
    EXPECT_TRUE(LoginHelper::gate);

    // After a login, a broken connection is reported.
    ServerConfig::ins.mInit = true;
    LoginHelper::sendSelectMode(GameMode::team);
    EXPECT_EQ(lost, 1);
    EXPECT_FALSE(LoginHelper::gate);
    EXPECT_FALSE(line->IsOpen());

    // While the client logs in again, messages are dropped without a notice.
    ServerConfig::ins.mReConnect = true;
    LoginHelper::sendSelectMode(GameMode::team);
    EXPECT_EQ(lost, 1);
}
