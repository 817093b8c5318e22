// Logging in to the game server and reconnecting, over real sockets. The tests simulate the clock, so that
// timeouts cost no time.
#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/object/Template.h"
#include "engine/ui/RowList.h"
#include "engine/ui/TextField.h"
#include "fighters/Player.h"
#include "online/ChatTexts.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/HeartBeatComponent.h"
#include "online/Init.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/RunForever.h"
#include "online/SceneGameLogin.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "online/VersionBlocker.h"
#include "protocol/Connection.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "services/DeviceId.h"
#include "tests/Content.h"
#include "tools/link/Built.h"
#include "tools/link/FaultyLink.h"
#include "tools/link/ServerProgram.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuTips.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIChatListItem.h"
#include "ui/people/UIFriendListItem.h"
#include "ui/people/UIMenuChat.h"
#include "ui/people/UIMenuFindFriend.h"
#include "ui/rank/UIMenuRankList.h"
#include "ui/rank/UIMenuRankLobby.h"
#include "ui/widgets/UISelectButton.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

// One end of a connection. A function of the test handles the messages that arrive there.
class Scripted : public Connection {
public:
    using Answer = std::function<void(Scripted& end, const MessageKind& kind, const void* message)>;
    explicit Scripted(Answer whatToDo) : answer(std::move(whatToDo)) {}

    template <class Reply, class Request>
    void Return(const void* request, Reply reply)
    {
        reply.RpcId = static_cast<const Request*>(request)->RpcId;
        Send(reply);
    }

protected:
    void OnMessage(const MessageKind& kind, const void* message) override { answer(*this, kind, message); }

private:
    Answer answer;
};

struct LoginTest : testing::Test {
    LoginTest() { ServerConfig::ins = {}; }
    ~LoginTest() override
    {
        LoginHelper::Dispose();
        PlayerManager::Instance().unInit();
        ServerConfig::ins = {};
        ClientStaticConfig::Instance = {};
        DevConfig::ownResourceServer.clear();
    }

    // Runs frames of `step` seconds until isDone() is true, for at most `limit` seconds. Short frames give a
    // server in another process time to answer.
    template <class Condition>
    static bool Until(Condition isDone, double limit = 30.0, double step = 0.005)
    {
        World& world = World::Current();
        for (const double end = world.clock.real + limit; world.clock.real < end && !isDone();) {
            world.Frame(step);
            std::this_thread::sleep_for(std::chrono::microseconds(step < 0.01 ? 1000 : 200));
        }
        return isDone();
    }

    // Starts a server that calls `answer` for each message. Returns its address.
    std::string Serve(Scripted::Answer answer, const std::string& host = "127.0.0.1")
    {
        const int port = server.Listen(host + ":0", [answer] { return std::make_shared<Scripted>(answer); });
        return fmt::format("{}:{}", host, port);
    }
    std::string ServeGate(const std::string& host = "127.0.0.1")
    {
        const auto answer = [](Scripted& end, const MessageKind&, const void* message) {
            end.Return<G2C_LoginGate, C2G_LoginGate>(message, {});
        };
        return Serve(answer, host);
    }
    std::string ServeLogin(R2C_Login reply)
    {
        return Serve([reply](Scripted& end, const MessageKind&, const void* message) {
            end.Return<R2C_Login, C2R_Login>(message, reply);
        });
    }

    struct Outcome {
        int calls = 0;
        LoginResult result{};
        int code = 0;
    };
    Outcome LogIn(const std::string& address)
    {
        auto outcome = std::make_shared<Outcome>(); // shared, since an answer may come after the return
        ServerConfig::ins.mLoginIP = address;
        LoginHelper::OnLoginAsync([outcome](LoginResult result, LoginType, int code) {
            *outcome = {outcome->calls + 1, result, code};
        });
        Until(
            [&] {
                for (FaultyLink* link : links)
                    link->Update(World::Current().clock.real);
                server.Poll();
                server.Flush();
                return outcome->calls > 0;
            },
            30.0, 0.02);
        World::Current().Run(0.1); // a second result would arrive now, and would be an error
        return *outcome;
    }

    Network server;
    std::vector<FaultyLink*> links;
};

} // namespace

TEST(Configuration, IsRequestedFromTheAddressInTheContent)
{
    UseGameContent();
    constexpr const char* path = "Skimmerel/ClientConfig/2.23/ClientStaticConfig_3.json";
    EXPECT_EQ(GlobalDefine::GetClientStaticConfigUrl(), std::string("http://127.0.0.1:7400/") + path);
    DevConfig::ownResourceServer = "http://my server"; // without a slash, as in the guide
    EXPECT_EQ(GlobalDefine::GetClientStaticConfigUrl(), std::string("http://my%20server/") + path);
    DevConfig::ownResourceServer.clear();
}

TEST(DeviceId, IsDifferentForEachDataFolder)
{
    const std::string first = DeviceId::getDeviceId();
    EXPECT_EQ(first.size(), 32u);
    {
        StoredFiles::TemporaryStorage other;
        EXPECT_NE(DeviceId::getDeviceId(), first);
    }
    EXPECT_EQ(DeviceId::getDeviceId(), first);
}

TEST_F(LoginTest, ReportsOneResultWhateverTheServerDoes)
{
    World world;
    Log::Capture log;
    DevConfig::LoginPassword = "314159";
    const auto silent = [](Scripted&, const MessageKind&, const void*) {};
    const auto invalid = [](Scripted& end, const MessageKind&, const void*) {
        end.Write("HTTP/1.1 400 Sorry");
    };
    const auto closing = [](Scripted& end, const MessageKind&, const void*) { end.Close(); };
    const auto redirectTo = [&](const std::string& gate) { return ServeLogin({{}, 0, gate, 1618033}); };
    struct {
        const char* name;
        std::string address;
        LoginResult result;
        int code;
    } const cases[]{
        {"valid", redirectTo(ServeGate()), LoginResult::OK, 0},
        {"no server", "127.0.0.1:1", LoginResult::ERROR, 0},
        {"invalid address", "the login server", LoginResult::ERROR, 0},
        {"silent", Serve(silent), LoginResult::ERROR, 0},
        {"invalid data", Serve(invalid), LoginResult::ERROR, 0},
        {"closes the connection", Serve(closing), LoginResult::ERROR, 0},
        {"old client", ServeLogin({{}, -1, "", 0}), LoginResult::ERROR, -1},
        {"no gate", ServeLogin({{}, -2, "", 0}), LoginResult::ERROR, 0},
        {"wrong password", ServeLogin({{0, ErrorCode::ERR_AccountOrPasswordError, ""}, -2, "", 0}),
         LoginResult::ERROR, 0},
        {"silent gate", redirectTo(Serve(silent)), LoginResult::ERROR, 0},
        {"gate sends invalid data", redirectTo(Serve(invalid)), LoginResult::ERROR, 0},
        {"gate closes the connection", redirectTo(Serve(closing)), LoginResult::ERROR, 0},
    };
    for (const auto& [name, address, result, code] : cases) {
        SCOPED_TRACE(name);
        const Outcome outcome = LogIn(address);
        EXPECT_EQ(outcome.calls, 1);
        EXPECT_EQ(outcome.result, result);
        EXPECT_EQ(outcome.code, code);
        EXPECT_EQ(ServerConfig::ins.mLogin && ServerConfig::ins.mConnect, result == LoginResult::OK);
        EXPECT_FALSE(ServerConfig::ins.mConnecting);
        LoginHelper::Dispose();
        ServerConfig::ins = {};
    }
    EXPECT_TRUE(log.Contains("QUILLATROVE_PASSWORD")) << "players must learn that the password is wrong";
    EXPECT_FALSE(log.Contains("1618033") || log.Contains(DevConfig::LoginPassword))
        << "secrets are in the log";
    DevConfig::LoginPassword.clear();
}

// In company networks, a proxy is often set for the whole system, but it can't reach servers at home.
TEST_F(LoginTest, FetchesTheConfigurationByNameAndWithoutTheSystemsProxy)
{
    World world;
    const StoredFiles::TemporaryStorage stored;
    const ServerProgram program(Built::Server,
                                {"--data", stored.folder / "server", "--clientConfig", Built::ClientConfig});
    DevConfig::ownResourceServer = "http://localhost" + program.http.substr(program.http.rfind(':'));
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    Init::Instance();
    EXPECT_TRUE(Until([] { return Init::m_init; }));
    unsetenv("http_proxy");
    EXPECT_EQ(DevConfig::ownServerHost, "127.0.0.1");
}

// Many routers don't let players use the public address of a server in the same network, and a server in a
// container names the container's own address.
TEST_F(LoginTest, StaysWithThePrivateAddressWhereverTheServerSendsOthers)
{
    World world;
    DevConfig::ownServerHost = "127.0.0.1";
    for (const std::string named : {"203.0.113.5", "172.17.0.2"}) {
        const auto from = [&](const std::string& address) {
            return named + address.substr(address.rfind(':'));
        };
        R2C_Login reply;
        reply.Address = from(ServeGate());
        EXPECT_EQ(LogIn(from(ServeLogin(reply))).result, LoginResult::OK) << named;
        LoginHelper::Dispose();
    }
    const std::string neighbour = ServeGate("127.0.0.2");
    EXPECT_EQ(LogIn(ServeLogin({{}, 0, neighbour, 1})).result, LoginResult::OK) << neighbour;
}

TEST_F(LoginTest, ToleratesALateHeartbeatReplyAndNoticesASilentServer)
{
    World world;
    Log::Capture log;
    struct Menus : RefTarget {
        int notices = 0;
        void OnLost()
        {
            ++notices;
            LoginHelper::Dispose();
        }
    } menus;
    MsgListener::AddListener(ListenerType::NetDisconnect, &menus, &Menus::OnLost);
    std::vector<std::pair<Scripted*, int>> unanswered;
    const std::string gate = Serve([&](Scripted& end, const MessageKind& kind, const void* message) {
        if (kind.opcode == C2G_LoginGate::opcode)
            end.Return<G2C_LoginGate, C2G_LoginGate>(message, {});
        else
            unanswered.emplace_back(&end, static_cast<const C2R_HeartBeat*>(message)->RpcId);
    });
    ASSERT_EQ(LogIn(ServeLogin({{}, 0, gate, 77})).result, LoginResult::OK);

    const auto pass = [&](double seconds) {
        for (const double end = world.clock.real + seconds; world.clock.real < end;) {
            world.Frame(0.05);
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            server.Poll();
        }
    };
    pass(3.5);
    ASSERT_EQ(unanswered.size(), 1u);
    pass(3.5);
    EXPECT_EQ(unanswered.size(), 1u) << "only one heartbeat may wait for its reply";
    unanswered[0].first->Send(R2C_HeartBeat{{unanswered[0].second, 0, ""}});
    server.Flush();
    pass(0.5);
    EXPECT_EQ(unanswered.size(), 2u) << "the next heartbeat must follow at once";
    world.Frame(8.0); // as when a level is loaded
    EXPECT_EQ(menus.notices, 0);
    pass(8.0);
    EXPECT_EQ(menus.notices, 1);
    EXPECT_FALSE(LoginHelper::gate);
}

namespace {

// The game in its lobby, connected to a real server process.
struct ConnectedLobby : LoginTest {
    explicit ConnectedLobby(std::vector<std::string> rules = {}) : serverRules(std::move(rules))
    {
        std::filesystem::create_directories(stored.folder / "server");
        StartServer();
        DevConfig::ownResourceServer = program->http;
        ConfigDyncmicClient::ins = {};
        Template::Find("Online")->Make();
        Until([] { return bool(SceneGameLogin::ins); });
        SceneGameLogin::ins->startLogin([this] { store.Init([this] { isInLobby = true; }); });
        Until([this] { return isInLobby && !ConfigDyncmicClient::ins.RankConfig.empty(); });
        ServerConfig::ins.mRemoteMode = true; // as in the lobby
    }

    void StartServer(const std::string& clientConfig = Built::ClientConfig)
    {
        std::vector<std::string> options{"--data", stored.folder / "server", "--clientConfig", clientConfig};
        options.insert(options.end(), serverRules.begin(), serverRules.end());
        program = std::make_unique<ServerProgram>(Built::Server, options);
    }

    // Logs in another player. `onMessage` handles the messages that the server sends to them.
    std::shared_ptr<Scripted> LogInOther(
        const std::string& device,
        const Scripted::Answer& onMessage = [](Scripted&, const MessageKind&, const void*) {})
    {
        const auto connect = [&](const std::string& address) {
            auto line = std::make_shared<Scripted>(onMessage);
            Init::Instance().network.Connect(line, address);
            return line;
        };
        int64_t key = 0, id = 0;
        const auto loginLink = connect(program->login);
        loginLink->Call<R2C_Login>(C2R_Login{{}, DevConfig::Version, device, ""},
                                   [&](const R2C_Login* answer) { key = answer ? answer->Key : 0; });
        Until([&] { return key != 0; });
        const auto line = connect(program->gate);
        line->Call<G2C_LoginGate>(C2G_LoginGate{{}, key},
                                  [&](const G2C_LoginGate* entry) { id = entry ? entry->UserId : 0; });
        EXPECT_TRUE(Until([&] { return id != 0; }));
        return line;
    }

    // Lets the player join the master's party by an invitation.
    void JoinParty(Scripted& master)
    {
        master.Send(C2G_TalkTo{0, "hello"}); // makes the master known to the player's client
        ASSERT_TRUE(Until([&] { return !store.GetChatDatas(0).empty(); }));
        master.Send(C2G_GateTeamInviteOther{store.roleData.AccountID, int(MatchmakingType::Normal)});
        ASSERT_TRUE(Until([&] { return ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)); }));
        As<UIMenuToast>(ui.FindMenu(MenuType::Toast))->onClickOK();
        ASSERT_TRUE(Until([&] { return lobby().WhatIsShown().party; }));
    }

    UIMenuLobby& lobby() { return *ui.GetMenu<UIMenuLobby>(MenuType::Lobby); }

    static std::unique_ptr<MatchRunner> Open()
    {
        UseGameContent();
        PlayerManager::Instance().roleData = {}; // as on a new device
        PlayerManager::Instance().Listen();      // before any menu exists
        return std::make_unique<MatchRunner>();
    }

    const std::vector<std::string> serverRules;
    StoredFiles::TemporaryStorage stored;
    Log::Capture log;
    std::unique_ptr<MatchRunner> game = Open();
    UIManager& ui = UIManager::Instance();
    PlayerManager& store = PlayerManager::Instance();
    std::unique_ptr<ServerProgram> program;
    bool isInLobby = false;
};

} // namespace

// A new device logs in, gets a name and a rank, and reconnects after the server was killed and started again.
TEST_F(ConnectedLobby, LogsInAndReconnectsAfterTheServerWasKilled)
{
    ASSERT_TRUE(isInLobby);
    EXPECT_FALSE(store.roleData.Name.empty());
    EXPECT_GT(store.mServerTime, 1'600'000'000'000);
    EXPECT_EQ(PlayerManager::getRankLevel(store.roleData.rankScore), 0);
    const std::string name = store.roleData.Name;

    // Keys and passwords must not be stored on the device.
    const std::string kept = StoredFiles::Read(stored.folder / "settings.json").value_or("");
    EXPECT_NE(kept.find("RankConfig"), std::string::npos);
    EXPECT_EQ(kept.find("SetAPPKEY"), std::string::npos);

    const double killedAt = game->world.clock.real;
    program.reset();
    ASSERT_TRUE(Until([&] { return ui.IsCurrent(MenuType::Tips); }));
    EXPECT_LT(game->world.clock.real - killedAt, 8.0);

    // The server is still down: the player has been told once, and isn't told again.
    ui.GetCurrentMenu()->UIResponse_Close();
    const int errors = log.Count(Log::Level::Error);
    Until([] { return false; }, 12.0, 0.02);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_LT(log.Count(Log::Level::Error) - errors, 50) << "the client must pause between its attempts";

    StartServer();
    ServerConfig::ins.mLoginIP = program->login;
    const int before = store.profilesReceived;
    ASSERT_TRUE(Until([&] { return store.profilesReceived > before; }));
    EXPECT_EQ(store.roleData.Name, name);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
}

// The operator has restarted the server to announce maintenance. The player's client has read its
// configuration before.
TEST_F(ConnectedLobby, PlayerWhoIsOnlineIsToldAboutMaintenanceOnce)
{
    const auto notice = [this] {
        return ui.IsCurrent(MenuType::Tips) ? ui.GetMenu<UIMenuTips>(MenuType::Tips)->msg->text : "";
    };
    const std::string stopped = stored.folder / "stopped.json";
    StoredFiles::Write(stopped, R"({"isStopServer": true})");
    program.reset();
    StartServer(stopped);
    ServerConfig::ins.mLoginIP = program->login;
    ASSERT_TRUE(Until([&] { return notice() == Localization::Text("Txt_Game_LostConnection"); }));
    ui.GetCurrentMenu()->UIResponse_Close();
    ASSERT_TRUE(Until([&] { return notice() == Localization::Text("Txt_Game_ServerUnder"); }));

    const int before = store.profilesReceived;
    Until([] { return false; }, 12.0, 0.02);
    EXPECT_EQ(store.profilesReceived, before) << "the client must not log in again";
    EXPECT_EQ(notice(), Localization::Text("Txt_Game_ServerUnder"));
    EXPECT_FALSE(game->world.Get<Screen>().wantsToQuit);
    ui.GetCurrentMenu()->UIResponse_Close();
    EXPECT_TRUE(game->world.Get<Screen>().wantsToQuit);
}

// Another player follows, messages and invites the player, who answers from the toasts.
TEST_F(ConnectedLobby, FollowersMessagesAndInvitationsReachThePlayer)
{
    ASSERT_TRUE(isInLobby);
    const auto ann = LogInOther("ann");
    const int64_t me = store.roleData.AccountID;
    const auto answerToast = [&] {
        ASSERT_TRUE(Until([&] { return ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)); }));
        As<UIMenuToast>(ui.FindMenu(MenuType::Toast))->onClickOK();
        Until([&] { return !ui.IsOverlayMenu(ui.FindMenu(MenuType::Toast)); });
    };

    ann->Send(C2G_Rename{"Ann"});
    ann->Call<G2C_MakeFriendAck>(C2G_MakeFriendReq{{}, me});
    answerToast(); // follows Ann back
    ASSERT_TRUE(Until([&] { return store.getFriendIdols() == 1; }));
    const int64_t annsAccount = store.friendIdolsData[0].AccountID;
    EXPECT_TRUE(store.getFriend(annsAccount, true));

    ann->Send(C2G_TalkTo{1, "hello", me, 0});
    ASSERT_TRUE(Until([&] { return store.GetChatFriendNum(annsAccount) == 1; }));
    ServerConfig::ins.SwitchToLocalPlay(); // the player sets up a local match
    LoginHelper::sendChatMsg(1, "hello yourself", annsAccount, 0);
    ASSERT_TRUE(Until([&] { return store.GetChatDatas(1, annsAccount).size() == 2; }));
    ServerConfig::ins.mRemoteMode = true;

    ann->Send(C2G_GateTeamInviteOther{me, int(MatchmakingType::Normal)});
    answerToast();
    ASSERT_TRUE(Until([&] { return store.IsInTeam(); }));
    EXPECT_EQ(store.GetTeamMaster(), annsAccount);
    ann->Close();
    EXPECT_TRUE(Until([&] { return !store.getRoomPlayer(annsAccount); }));
}

// The player joins Ann's party, sees her start and cancel a search, and can start a search once she has gone.
TEST_F(ConnectedLobby, GuestSeesTheMasterStartAndCancelASearch)
{
    ASSERT_TRUE(isInLobby);
    const auto isSeen = [&](auto condition) {
        return Until([&] { return condition(lobby().WhatIsShown()); });
    };
    const auto ann = LogInOther("ann");
    JoinParty(*ann);
    EXPECT_FALSE(lobby().WhatIsShown().search);
    EXPECT_EQ(lobby().uiPlayers[1]->playerType, PlayerType::Remote);
    EXPECT_TRUE(lobby().uiPlayers[1]->gameObject().IsActive());

    C2G_StartMatch start;
    start.Bundle = GamerBundle{0, "Ann", 1, 0};
    ann->Call<G2C_MatchResult>(start);
    ASSERT_TRUE(isSeen([](const auto& shown) { return shown.wait; }));
    EXPECT_FALSE(lobby().WhatIsShown().cancel) << "only the master can cancel the search";
    ann->Call<MH2C_CancleMatchResult>(C2MH_CancleMatch());
    ASSERT_TRUE(isSeen([](const auto& shown) { return shown.party; }));

    ann->Call<G2C_MatchResult>(start);
    ASSERT_TRUE(isSeen([](const auto& shown) { return shown.wait; }));
    ann->Close();
    EXPECT_TRUE(isSeen([](const auto& shown) { return shown.search; }));
    EXPECT_FALSE(lobby().uiPlayers[1]->gameObject().IsActive());
}

namespace {

// The player is in a party with Ann, its master. Her client reports the deaths of her fighter and of the bots
// as soon as a round begins.
struct PartyMatch : ConnectedLobby {
    PartyMatch()
        : ConnectedLobby({"--roomSize", "3", "--matchWait", "1", "--modeVoteTime", "0.5", "--teamSelectTime",
                          "0.3", "--teamGoal", "2", "--scoreTime", "1"})
    {}

    void Begin(int leavesAt = 0) // the opcode at which Ann disconnects; 0 if she stays
    {
        hasLeft = isOver = false;
        others.clear();
        const auto play = [this, leavesAt](Scripted& end, const MessageKind& kind, const void* message) {
            if (kind.opcode == leavesAt) {
                hasLeft = true;
                end.Close();
            } else if (kind.opcode == Actor_GamerEnterRoom_Ntt::opcode) {
                const auto& room = *static_cast<const Actor_GamerEnterRoom_Ntt*>(message);
                for (const GamerInfo& gamer : room.Gamers)
                    if (gamer.IsBot || gamer.UserID == room.MyGamer->UserID)
                        others.push_back(gamer.UserID);
            } else if (kind.opcode == MP2C_Actor_MapChange_Ntt::opcode) {
                const auto& change = *static_cast<const MP2C_Actor_MapChange_Ntt*>(message);
                end.Send(C2MP_Actor_LoadSceneOver_Ntt{{}, change.MapInfo->MapId});
            } else if (kind.opcode == Actor_SyncGameState_Ntt::opcode) {
                const int state = static_cast<const Actor_SyncGameState_Ntt*>(message)->GameState;
                isOver = state == int(ServerGameState::GameOver);
                if (state != int(ServerGameState::InGame))
                    return;
                for (int64_t one : others) {
                    end.Send(C2C_Actor_SwitchFouces{{}, one, 1});
                    end.Send(C2MP_Actor_Killed{{}, one, one, int(ServerKillerType::Fire), {}, {}});
                }
            }
        };
        ann = LogInOther("ann", play);
        JoinParty(*ann);
        Search();
    }

    void Search()
    {
        C2G_StartMatch start;
        start.Bundle = GamerBundle{0, "Ann", 1, 0};
        ann->Call<G2C_MatchResult>(start);
    }

    std::shared_ptr<Scripted> ann;
    std::vector<int64_t> others; // ids of the fighters that Ann's client simulates
    bool hasLeft = false, isOver = false;
    GameManager& match = GameManager::Instance();
};

} // namespace

// Whenever Ann leaves, the player's match goes on: their client takes over her fighter and the bot.
// Afterwards the player is in a lobby without a party.
TEST_F(PartyMatch, GoesOnAfterThePartysMasterHasLeft)
{
    ASSERT_TRUE(isInLobby);
    const auto isPlaying = [&] { return match.gameState == GameState::Playing; };
    const std::pair<const char*, int> moments[]{{"vote", Actor_GamerEnterRoom_Ntt::opcode},
                                                {"loading", MP2C_Actor_MapChange_Ntt::opcode},
                                                {"scores", MP2C_Actor_SyncBattleInfo::opcode}};
    for (const auto& [name, moment] : moments) {
        SCOPED_TRACE(name);
        Begin(moment);
        ASSERT_TRUE(Until([&] { return hasLeft; }, 200.0));
        ASSERT_TRUE(Until([&] { return !isPlaying(); }, 60.0));
        ASSERT_TRUE(Until(isPlaying, 200.0));
        EXPECT_TRUE(Until([&] {
            return std::none_of(match.players.begin(), match.players.end(),
                                [](const Player* player) { return player->isRemote; });
        }));
        EXPECT_EQ(match.players.size(), 3u);
        EXPECT_FALSE(store.IsTeamGame());

        LoginHelper::LeaveGame();
        ui.QuitMatch(true, 0);
        EXPECT_TRUE(lobby().WhatIsShown().main);
        lobby().BeginStartMatch(MatchmakingType::Normal, false);
        EXPECT_TRUE(lobby().WhatIsShown().search);
        lobby().OnClickToBack();
    }
}

// Ann is back in the lobby and starts the next search while the player still looks at the scores.
TEST_F(PartyMatch, GuestOnTheLastScreenJoinsTheMastersNextSearch)
{
    ASSERT_TRUE(isInLobby);
    Begin();
    ASSERT_TRUE(Until([&] { return isOver; }, 400.0));
    ASSERT_TRUE(Until([&] { return ui.IsCurrent(MenuType::MatchEnd); }, 60.0));
    isOver = false;
    Search();
    ASSERT_TRUE(Until([&] { return lobby().WhatIsShown().wait; }));
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_TRUE(lobby().uiPlayers[1]->gameObject().IsActive());
    EXPECT_TRUE(Until([&] { return match.gameState == GameState::Playing; }, 200.0));
    EXPECT_EQ(match.players.size(), 3u);
}

// Both write in the world chat. Ann looks for players there, and the player joins her by that chat line.
TEST_F(ConnectedLobby, InvitationInTheWorldChatCanBeAccepted)
{
    ASSERT_TRUE(isInLobby);
    std::vector<std::string> annReceived;
    const auto ann = LogInOther("ann", [&](Scripted&, const MessageKind& kind, const void* message) {
        if (kind.opcode == D2C_TalkGet::opcode)
            annReceived.push_back(static_cast<const D2C_TalkGet*>(message)->Words);
    });
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Room);
    auto& chat = *ui.GetMenu<UIMenuChat>(MenuType::Chat);
    chat.OnClickChat();
    const auto line = [&](int index) {
        GameObject* row = index < chat.parentList->Count() ? chat.parentList->FindRow(index) : nullptr;
        return row ? row->Get<UIChatRow>() : nullptr;
    };
    chat.inputField->SetText("Hi[0]");
    chat.OnClickSend();
    ASSERT_TRUE(Until([&] { return line(0) && !annReceived.empty(); }));
    EXPECT_EQ(line(0)->itemMe->msg->text, ChatTexts::CodesToEmoji("Hi[0]"));
    EXPECT_EQ(annReceived[0], "Hi[0]");

    ann->Send(C2G_GateTeamInviteOther{0, int(MatchmakingType::Ranked)});
    ASSERT_TRUE(Until([&] { return line(1) && line(1)->item->btn->IsActive(); }));
    line(1)->item->OnClickSelect();
    ASSERT_TRUE(Until([&] { return store.IsInTeam() && ui.IsOverlayMenu(&chat) && chat.isPassive; }))
        << "joining must lead to the lobby, with the chat folded";
    chat.OnClickChat();
    chat.UIResponse_Select(UIMenuChat::Party);
    ann->Send(C2G_TalkTo{2, "Welcome", 0, 0});
    EXPECT_TRUE(Until([&] { return line(1) && line(1)->item->msg->text == "Welcome"; }));
}

// A player who sets up a local match is told that the server is gone only when they return to the lobby.
TEST_F(ConnectedLobby, ChatLineStaysInTheFieldIfItCannotBeSent)
{
    ASSERT_TRUE(isInLobby);
    auto& chat = *ui.GetMenu<UIMenuChat>(MenuType::Chat);
    UIMenuChat::ShowAt(460.0f, UIMenuChat::Lobby);
    chat.OnClickChat();
    ServerConfig::ins.SwitchToLocalPlay();
    program.reset();
    ASSERT_TRUE(Until([] { return !LoginHelper::gate->IsOpen(); }));
    chat.inputField->SetText("Hello");
    chat.OnClickSend();
    EXPECT_EQ(chat.inputField->text, "Hello");
    EXPECT_FALSE(ui.IsCurrent(MenuType::Tips));

    ServerConfig::ins.mRemoteMode = true;
    EXPECT_TRUE(Until([&] { return ui.IsCurrent(MenuType::Tips); }));
}

TEST_F(ConnectedLobby, RankMenuShowsTheLeaderboardAndLeadsToARankedMatch)
{
    ASSERT_TRUE(isInLobby);
    ui.RemoveAllOverlayMenu(false); // those of the game's start
    ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
    auto& ranks = *ui.GetMenu<UIMenuRankLobby>(MenuType::RankLobby);
    ui.PushMenu(ranks, true);
    EXPECT_EQ(ranks.playerName->text, store.roleData.Name);

    ranks.UIResponse_RankList();
    auto& best = *ui.GetMenu<UIMenuRankList>(MenuType::RankList);
    ASSERT_TRUE(Until([&] { return best.my->gameObject().IsActive(); }));
    EXPECT_EQ(best.my->rank->text, "1");
    EXPECT_EQ(best.list[0]->playerId->text, "ID:" + std::to_string(store.roleData.AccountID));
    best.UIResponse_Quit();
    ASSERT_TRUE(Until([&] { return !ui.IsOverlayMenu(&best); }));
    EXPECT_TRUE(ui.IsCurrent(MenuType::RankLobby));

    ranks.UIResponse_Continue();
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_FALSE(ui.IsMenu(&ranks));
    EXPECT_EQ(ServerConfig::ins.mMatchType, MatchmakingType::Ranked);

    ConfigDyncmicClient::ins.OpenPackageProbability = 0.0f; // no hats are offered
    lobby().OnClickToSetPlayerReady();
    lobby().OnClickToBack();
    EXPECT_TRUE(ui.IsCurrent(MenuType::RankLobby));
}

// The player finds Ann by her name, follows her, sees her change the name, leave and return, and invites her.
TEST_F(ConnectedLobby, PlayerCanBeFoundFollowedAndInvited)
{
    ASSERT_TRUE(isInLobby);
    bool isInvited = false;
    const auto listen = [&](Scripted&, const MessageKind& kind, const void*) {
        isInvited |= kind.opcode == G2C_GateTeamInvite::opcode;
    };
    std::shared_ptr<Scripted> ann = LogInOther("ann", listen);
    const std::string name = "<b>Änn 🍕Li"; // as long as names can be
    ann->Send(C2G_Rename{name});
    bool isStored = false;
    ASSERT_TRUE(Until([&] {
        ann->Call<G2C_SearchPlayerAck>(C2G_SearchPlayerReq{{}, 0, name}, [&](const auto* answer) {
            isStored |= answer && !answer->SearchResults.empty();
        });
        return isStored;
    }));

    const auto row = [&] {
        auto* menu = As<UIMenuFriend>(ui.FindMenu(MenuType::Friend));
        GameObject* first = menu->parentList->Count() > 0 ? menu->parentList->FindRow(0) : nullptr;
        return first ? first->Get<UIFriendListItem>() : nullptr;
    };
    const auto shows = [&](std::string_view state, std::string_view action) {
        return Until([&] {
            return row() && row()->online->text->text == Localization::Text(state) &&
                   row()->btn->text->text == Localization::Text(action);
        });
    };
    UIMenuFriend::Open(UIMenuFriend::Mode::Friends);
    auto& menu = *ui.GetMenu<UIMenuFriend>(MenuType::Friend);
    menu.UIResponse_AddFriend();
    menu.findFriend->inputField->SetText(name + "sa");
    menu.findFriend->onClickOK();
    ASSERT_TRUE(shows("在线", "UI_+Follow"));
    row()->OnClickSelect();
    EXPECT_TRUE(shows("在线", "已关注"));

    menu.UIResponse_Quit();
    EXPECT_TRUE(shows("在线", "取消关注"));
    ann->Send(C2G_Rename{"Ann"});
    EXPECT_TRUE(Until([&] { return row()->playerName->text == "Ann"; }));
    ann->Close();
    EXPECT_TRUE(shows("刚刚", "取消关注"));
    menu.UIResponse_Quit();

    UIMenuFriend::Open(UIMenuFriend::Mode::Invite);
    EXPECT_TRUE(shows("刚刚", "无法邀请"));
    ann = LogInOther("ann", listen);
    EXPECT_TRUE(shows("在线", "邀请"));
    row()->OnClickSelect();
    EXPECT_TRUE(Until([&] { return isInvited; }));
    EXPECT_TRUE(shows("在线", "已邀请"));
}

// Without a server, the player is told so and can play on. An outdated client or maintenance stops them.
TEST_F(LoginTest, ShowsNoticesForMaintenanceAndOutdatedClients)
{
    UseGameContent();
    Log::Capture log;
    DevConfig::ownResourceServer = "http://127.0.0.1:1/";
    ConfigDyncmicClient::ins = {};
    MatchRunner game;
    GameObject& online = Template::Find("Online")->Make();
    auto& notice = *online.GetInChildren<VersionBlocker>(true);
    const bool& wantsToQuit = game.world.Get<Screen>().wantsToQuit;

    int toasts = 0;
    LoginHelper::showToast = [&](const std::string&) { ++toasts; };
    Until([] { return false; }, 20.0, 0.02);
    EXPECT_EQ(toasts, 1);
    EXPECT_FALSE(notice.canvas->IsActive());
    LoginHelper::showToast = nullptr;

    UIManager& ui = UIManager::Instance();
    ui.PushMenu(*ui.GetMenu(MenuType::Options), true);
    ConfigDyncmicClient::ins.isStopServer = true;
    ConfigDyncmicClient::ins.show_close = true; // this concerns only outdated clients
    ASSERT_TRUE(Until([&] { return notice.canvas->IsActive(); }));
    EXPECT_EQ(notice.txt->text, ConfigDyncmicClient::ins.stopServerMsg);
    MsgListener::SendMessage(ListenerType::G2C_ForceUpdate); // the server says so, too, after the login
    for (bool isDown : {true, false, true, false}) {
        game.world.Get<InputMapping>().KeyChanged(Key::Escape, isDown);
        Until([] { return false; }, 0.5, 0.02);
    }
    ASSERT_TRUE(online.GetInChildren<VersionBlocker>());
    EXPECT_TRUE(notice.canvas->IsActive());
    EXPECT_TRUE(ui.IsCurrent(MenuType::Options)) << "keys must not reach the menu behind the notice";

    RunForever::VersionOut = true; // takes precedence over maintenance
    ConfigDyncmicClient::ins.version_msg = "old";
    ConfigDyncmicClient::ins.url = "";
    ASSERT_TRUE(Until([&] { return notice.txt->text == "old"; }));
    EXPECT_FALSE(wantsToQuit);
    notice.OnClickGo();
    EXPECT_TRUE(wantsToQuit);
    notice.OnClickClose();
    Until([] { return false; }, 0.5, 0.02);
    EXPECT_FALSE(online.GetInChildren<VersionBlocker>(true));
    RunForever::VersionOut = false;
    ConfigDyncmicClient::ins = {};
}

TEST_F(LoginTest, FightInputDoesNotConfirmANoticeThatHasJustAppeared)
{
    UseGameContent();
    DevConfig::ownResourceServer = "http://127.0.0.1:1/";
    ConfigDyncmicClient::ins = {};
    MatchRunner game;
    const auto& notice = *Template::Find("Online")->Make().GetInChildren<VersionBlocker>(true);
    MatchPlan plan;
    plan.hasHuman = true;
    game.Begin(plan);
    ASSERT_TRUE(Until([] { return GameManager::IsPlaying(); }, 30.0, 0.02));
    ConfigDyncmicClient::ins.isStopServer = true;
    ASSERT_TRUE(Until([&] { return notice.canvas->IsActive(); }));
    const auto dashFor = [&game](double seconds) {
        for (bool isDown = true; seconds > 0.0; seconds -= 0.05, isDown = !isDown) {
            game.world.Get<InputMapping>().KeyChanged(Key::Space, isDown);
            game.world.Run(0.05);
        }
    };
    const bool& wantsToQuit = game.world.Get<Screen>().wantsToQuit;
    dashFor(0.75);
    EXPECT_FALSE(wantsToQuit);
    dashFor(1.0);
    EXPECT_TRUE(wantsToQuit);
    ConfigDyncmicClient::ins = {};
}

TEST_F(LoginTest, RepeatedPressesDoNotConfirmTheNoticeOfAnOldVersion)
{
    UseGameContent();
    DevConfig::ownResourceServer = "http://127.0.0.1:1/";
    MatchRunner game;
    Template::Find("Online")->Make();
    ServerConfig::ins.mLoginIP = ServeLogin({{}, -1, "", 0});
    game.world.Frame(0.01);
    SceneGameLogin::ins->startLogin([] {});
    bool isDown = false;
    const auto pressUntil = [&](auto isDone, double seconds) {
        return Until(
            [&] {
                Init::m_init = true;
                server.Poll();
                server.Flush();
                game.world.Get<InputMapping>().KeyChanged(Key::Return, isDown = !isDown);
                return isDone();
            },
            seconds, 0.02);
    };
    ASSERT_TRUE(pressUntil([] { return UIManager::Instance().IsCurrent(MenuType::Tips); }, 10.0));
    const auto quits = [&] { return game.world.Get<Screen>().wantsToQuit; };
    EXPECT_FALSE(pressUntil(quits, 0.5));
    EXPECT_TRUE(pressUntil(quits, 2.0));
}

// The server accepts the login, but never sends the profile.
TEST_F(LoginTest, StopsWaitingForAProfileThatNeverArrives)
{
    UseGameContent();
    Log::Capture log;
    DevConfig::ownResourceServer = "http://127.0.0.1:1/";
    PlayerManager::Instance().roleData = {};
    MatchRunner game;
    Template::Find("Online")->Make();
    UIManager& ui = UIManager::Instance();
    ServerConfig::ins.mLoginIP = ServeLogin({{}, 0, ServeGate(), 77});
    const auto shows = [&](MenuType type) {
        return Until([&] {
            Init::m_init = true;
            server.Poll();
            server.Flush();
            return ui.IsCurrent(type);
        });
    };
    game.world.Frame(0.01);
    SceneGameLogin::ins->startLogin([] { PlayerManager::Instance().Init([] {}); });
    EXPECT_TRUE(shows(MenuType::Loading));
    EXPECT_TRUE(shows(MenuType::Tips));
    EXPECT_FALSE(ui.IsOverlayMenu(ui.FindMenu(MenuType::Loading)));
}

// The configuration arrives late, when the player has already started a local match.
TEST_F(LoginTest, OpensNoMenuDuringALocalMatch)
{
    UseGameContent();
    DevConfig::ownResourceServer = "http://127.0.0.1:1/";
    MatchRunner game;
    Template::Find("Online")->Make();
    UIManager& ui = UIManager::Instance();
    game.Begin(MatchPlan());
    ASSERT_TRUE(Until([] { return GameManager::IsPlaying(); }, 30.0, 0.02));
    SceneGameLogin::ins->startLogin([] {});
    Init::m_init = true;
    game.world.Run(0.5);
    EXPECT_TRUE(ui.AreKeysForPlay());
    ui.Pause(nullptr);
    game.world.Run(0.5);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Pause));
    ui.ClosePause();
    game.Game().EndRound(true);
    const auto begins = [] {
        Init::m_init = true; // no server provides the configuration here
        return ServerConfig::ins.mInit;
    };
    EXPECT_TRUE(Until(begins, 10.0, 0.02));
}

// Cuts the connections to the login server and the gate after more and more bytes, until the login succeeds.
TEST_F(LoginTest, ReportsOneResultWhereverTheConnectionBreaks)
{
    World world;
    Log::Capture log;
    const std::string gate = ServeGate();
    int succeeded = 0;
    for (int cut = 0; succeeded < 2 && cut < 500; ++cut) {
        FaultyLink link(server, 0, gate, {.cutAfter = cut});
        FaultyLink loginLink(server, 0, ServeLogin({{}, 0, fmt::format("127.0.0.1:{}", link.port), 77}),
                             {.cutAfter = 2 * cut});
        links = {&link, &loginLink};
        SCOPED_TRACE(cut);
        const Outcome outcome = LogIn(fmt::format("127.0.0.1:{}", loginLink.port));
        ASSERT_EQ(outcome.calls, 1);
        succeeded += outcome.result == LoginResult::OK;
        LoginHelper::Dispose();
        links.clear();
    }
    EXPECT_EQ(succeeded, 2);
}
