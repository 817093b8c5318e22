// Our own server, but with one fault in the messages of each match. The client may show something wrong for a
// moment, but must play the match to its end.
#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "online/HeartBeatComponent.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/Actions.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"
#include "server/Server.h"
#include "tests/Content.h"
#include "tools/link/Built.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

#include <gtest/gtest.h>
#include <limits>

namespace {

// Changes what the server sends: returns the bytes that the client receives instead of this packet.
using Fault = std::function<std::string(int opcode, const std::string& packet)>;

template <class... Messages>
std::string Packets(const Messages&... messages)
{
    std::string all;
    (Pack(MessageKind::Of<Messages>(), &messages, all), ...);
    return all;
}

// Changes all messages of one kind.
template <class Message, class Change>
Fault In(Change change)
{
    return [change](int opcode, const std::string& packet) {
        Message message;
        if (opcode != Message::opcode || !Decode(std::string_view(packet).substr(4), message))
            return packet;
        change(message);
        return Packets(message);
    };
}

// Replaces the messages that announce this phase with the result of `replace`.
Fault InPhase(
    ServerGameState phase,
    std::function<std::string(const Actor_SyncGameState_Ntt& state, const std::string& packet)> replace)
{
    return [phase, replace](int opcode, const std::string& packet) {
        Actor_SyncGameState_Ntt message;
        const bool isIt = opcode == Actor_SyncGameState_Ntt::opcode &&
                          Decode(std::string_view(packet).substr(4), message) &&
                          message.GameState == int(phase);
        return isIt ? replace(message, packet) : packet;
    };
}

// Announces the host and the start of the round together with the map, before any client can have loaded it,
// and never again for that map.
Fault StartsEarly()
{
    return [host = int64_t(0)](int opcode, const std::string& packet) mutable {
        if (opcode == Actor_GamerEnterRoom_Ntt::opcode) {
            Actor_GamerEnterRoom_Ntt room;
            Decode(std::string_view(packet).substr(4), room);
            host = room.MyGamer->UserID;
        }
        if (opcode == MP2C_Actor_MapChange_Ntt::opcode)
            return packet + Packets(MP2C_Actor_SwitchHost{{}, host},
                                    Actor_SyncGameState_Ntt{{}, int(ServerGameState::InGame), 12000, 0});
        const bool isStart =
            InPhase(ServerGameState::InGame, [](auto&, auto&) { return std::string(); })(opcode, packet)
                .empty();
        return isStart || opcode == MP2C_Actor_SwitchHost::opcode ? std::string() : packet;
    };
}

// Delays the scores until the next map arrives, so that there is no time to show them.
Fault SendsScoresLate()
{
    return [late = std::string()](int opcode, const std::string& packet) mutable {
        if (opcode == MP2C_Actor_MapChange_Ntt::opcode)
            return std::exchange(late, {}) + packet;
        return InPhase(ServerGameState::Settle, [&](auto&, auto&) {
            late = packet;
            return std::string();
        })(opcode, packet);
    };
}

struct FaultyServer : testing::Test {
    explicit FaultyServer(const std::function<void(Settings&)>& rules = {}) : server(SettingsFor(rules))
    {
        ServerConfig& online = ServerConfig::ins;
        online.mRemoteMode = online.mInit = online.mConnect = online.mLogin = true;
        store.Listen();
        LoginHelper::gate = line;
        GameObject::Create("Heart").Add<HeartBeatComponent>();
        server.accounts.Open("phone", [&](const Account& account) {
            line->Call<G2C_LoginGate>(C2G_LoginGate{{}, server.MakeKey(account.id)});
        });
        server.store.Finish();
        ConfigDyncmicClient::Read(StoredFiles::Read(Built::ClientConfig).value_or(""));
        ui.PopAllMenus();
        ui.PushMenu(lobby, true);
        Until([&] { return store.mInit; });
    }
    ~FaultyServer() override
    {
        LoginHelper::Dispose();
        store.LeaveRoom();
        ServerConfig::ins = {};
        ConfigDyncmicClient::ins = {};
    }

    static std::unique_ptr<MatchRunner> Open()
    {
        UseGameContent();
        PlayerManager::Instance().mInit = false;
        return std::make_unique<MatchRunner>();
    }
    Settings SettingsFor(const std::function<void(Settings&)>& rules) const
    {
        Settings settings;
        settings.data = stored.folder / "server";
        settings.clientConfig = Built::ClientConfig;
        settings.seed = 1;
        settings.userIdOffset = 1000;
        settings.roomSize = 3;
        settings.matchWait = 0.1f;
        settings.modeVoteTime = settings.teamSelectTime = 1.0f;
        settings.killGoal = settings.teamGoal = 2;
        if (rules)
            rules(settings);
        return settings;
    }

    void Frame()
    {
        runner->world.Frame(match.gameState == GameState::Menu ? 0.05 : frameInMatch);
        gate->Receive(std::exchange(line->outgoing, {}));
        Serve(runner->world.clock.real);
    }
    // Simulates a phone that sleeps: the server runs on, and all its messages wait until the phone wakes up.
    void Sleep(double seconds)
    {
        for (double slept = 0.0; slept < seconds; slept += 0.05)
            Serve(runner->world.clock.real + slept);
        runner->world.Frame(seconds);
    }
    void Serve(double now)
    {
        server.Update(now);
        server.store.Finish();
        const std::string sent = std::exchange(gate->outgoing, {});
        for (size_t at = 0; at < sent.size();) {
            const auto number = [&](size_t byte) {
                return uint8_t(sent[byte]) | uint8_t(sent[byte + 1]) << 8;
            };
            const size_t length = 2 + size_t(number(at));
            const std::string packet = sent.substr(at, length);
            line->Receive(fault ? fault(number(at + 2), packet) : packet);
            at += length;
        }
    }
    template <class Condition>
    bool Until(Condition isDone, double limit = 60.0)
    {
        for (const double end = runner->world.clock.real + limit;
             !isDone() && runner->world.clock.real < end;)
            Frame();
        return isDone();
    }

    // Kills the bots as soon as this client simulates them.
    void Fight()
    {
        for (Player* victim : match.players)
            if (match.gameState == GameState::Playing && victim->IsAlive() && victim->userInfo->isBot &&
                victim->IsControlledHere())
                victim->GetKilled(match.players[0], {ServerKillerType::Fire});
    }

    double frameInMatch = 1.0 / 60.0; // seconds
    StoredFiles::TemporaryStorage stored;
    Log::Capture log;
    std::unique_ptr<MatchRunner> runner = Open();
    Server server;
    std::shared_ptr<Line> gate = server.OpenGate();
    std::shared_ptr<ServerConnection> line = std::make_shared<ServerConnection>();
    Fault fault;
    UIManager& ui = UIManager::Instance();
    PlayerManager& store = PlayerManager::Instance();
    GameManager& match = GameManager::Instance();
    UIMenuLobby& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
};

} // namespace

TEST_F(FaultyServer, DoesNotPreventTheClientFromFinishingTheMatch)
{
    const struct {
        const char* name;
        Fault fault;
        MatchmakingType matchType = MatchmakingType::Normal;
    } cases[]{
        {"no fault", {}},
        {"starts before the map is loaded", StartsEarly()},
        {"the next map before the scores", SendsScoresLate()},
        {"two score screens",
         InPhase(ServerGameState::Settle, [](auto&, const std::string& packet) { return packet + packet; })},
        {"scores and the end at once",
         InPhase(ServerGameState::GameOver,
                 [](const Actor_SyncGameState_Ntt& state, const std::string& packet) {
                     return Packets(
                                Actor_SyncGameState_Ntt{{}, int(ServerGameState::Settle), state.IParam, 0}) +
                            packet;
                 })},
        {"a short end", In<Actor_SyncGameState_Ntt>([](auto& phase) {
             if (phase.GameState == int(ServerGameState::GameOver))
                 phase.IParam = 0;
         })},
        {"no settlement of ranks",
         [](int opcode, const std::string& packet) {
             return opcode == D2C_SettleRank::opcode ? std::string() : packet;
         },
         MatchmakingType::Ranked},
        {"an unknown killer", In<MP2C_Actor_Kill>([](auto& kill) { kill.Killer = 77; })},
        {"a short list of votes", In<MP2C_Actor_SyncModeVote_Ntt>([](auto& votes) { votes.VoteData = {1}; })},
        {"two players in one place", In<Actor_GamerEnterRoom_Ntt>([](auto& room) {
             for (GamerInfo& gamer : room.Gamers)
                 gamer.IDInRoom = 0;
         })},
        {"a round that began extremely long ago", In<Actor_SyncGameState_Ntt>([](auto& phase) {
             if (phase.GameState == int(ServerGameState::InGame))
                 phase.LParam = std::numeric_limits<int64_t>::max();
         })},
        {"a bot with an invalid id",
         In<Actor_GamerEnterRoom_Ntt>([](auto& room) { room.Gamers[2].UserID = -1; })},
    };
    for (const auto& [name, how, matchType] : cases) {
        SCOPED_TRACE(name);
        fault = how;
        lobby.BeginStartMatch(matchType, false);
        lobby.OnClickToStartMatch();
        ASSERT_TRUE(Until([&] { return ui.IsCurrent(MenuType::MatchSettings); }));
        const bool isOver = Until(
            [&] {
                Fight();
                return ui.IsCurrent(MenuType::MatchEnd);
            },
            100.0); // before the arena edge shrinks
        EXPECT_TRUE(isOver) << "the match must end";
        ui.QuitMatch(true, 0);
        LoginHelper::LeaveGame();
        EXPECT_TRUE(Until([&] { return lobby.WhatIsShown().main; }));
    }
}

TEST_F(FaultyServer, RoundTimeIsRightEvenIfTheClientIsSlowOrTheStartMessageIsLate)
{
    double began = 0.0;
    bool isHeldUp = false;
    std::string heldUp;
    fault = InPhase(ServerGameState::InGame, [&](auto&, const std::string& packet) {
        const bool isFirst = std::exchange(began, began > 0.0 ? began : server.now) == 0.0;
        return isFirst && isHeldUp ? std::exchange(heldUp, packet) : packet;
    });
    std::optional<double> usual; // seconds from the server's start message to the beginning of play
    for (const std::string_view asleep :
         {"never", "before the start message", "after the start message",
          "never, but the start message is held up", "never, but the client is slow"}) {
        SCOPED_TRACE(asleep);
        // The opening's waits are multiples of 0.05 s: with slightly shorter frames, each ends late.
        frameInMatch = asleep.ends_with("slow") ? 0.048 : 1.0 / 60.0;
        began = 0.0;
        isHeldUp = asleep.ends_with("held up");
        lobby.BeginStartMatch(MatchmakingType::Normal, false);
        lobby.OnClickToStartMatch();
        ASSERT_TRUE(Until([&] { return match.gameState == GameState::TransitionIn; }));
        ASSERT_EQ(began, 0.0);
        if (asleep == "after the start message")
            Until([&] { return began > 0.0; });
        if (!asleep.starts_with("never"))
            Sleep(8.0);
        if (isHeldUp) {
            Until([&] { return began > 0.0 && server.now > began + 0.6; });
            line->Receive(heldUp);
        }
        ASSERT_TRUE(Until([&] { return match.gameState == GameState::Playing; }));
        const double opening = runner->world.clock.real - began - double(match.roundTimer);
        EXPECT_NEAR(opening, usual.value_or(opening), asleep.ends_with("slow") ? 0.05 : 0.2);
        usual = opening;
        ui.QuitMatch(true, 0);
        LoginHelper::LeaveGame();
        ASSERT_TRUE(Until([&] { return lobby.WhatIsShown().main; }));
    }
}
