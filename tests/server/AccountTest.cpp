#include "tests/server/TestServer.h"

#include "engine/data/Log.h"
#include "protocol/messages/SocialMessages.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {
std::vector<int> Opcodes(const Player& player)
{
    std::vector<int> opcodes;
    for (auto& [opcode, body] : player.heard)
        opcodes.push_back(opcode);
    return opcodes;
}
} // namespace

TEST(Login, SendsAllThatTheLobbyNeedsInOrder)
{
    TestServer test([](Settings& settings) {
        settings.userIdOffset = 1000;
        settings.publicLogin = "203.0.113.5:7401";
        settings.publicGate = "203.0.113.5:7402";
    });
    const R2C_Login login = test.AskLogin("phone");
    EXPECT_EQ(login.Result, 0);
    EXPECT_EQ(login.Address, test.settings.publicGate);
    EXPECT_NE(login.Key, 0);

    auto player = test.Login("phone");
    // The profile must come after rank and friends: the client opens the lobby when it arrives.
    EXPECT_EQ(Opcodes(*player),
              (std::vector{G2C_LoginGate::opcode, G2C_SyncRankData::opcode, G2C_SyncBattleData::opcode,
                           D2C_InitFriendData::opcode, G2C_SyncPlayerData::opcode}));
    EXPECT_EQ(player->id, 1001);
    EXPECT_EQ(player->Last<G2C_SyncPlayerData>().PlayerData->AccountID, 1);
    EXPECT_EQ(test.Login("tablet")->id, 1002);
}

TEST(Login, RefusesOldVersionsWrongPasswordsAndUsedKeys)
{
    Log::Capture log;
    TestServer test([](Settings& settings) { settings.password = "271828"; });
    for (float version : {2.22f, std::nanf("")})
        EXPECT_EQ(test.AskLogin("phone", version, "271828").Result, -1);
    EXPECT_EQ(test.AskLogin("phone", 2.23f, "271829").Error, ErrorCode::ERR_AccountOrPasswordError);
    EXPECT_EQ(test.AskLogin("phone", 2.23f, "").Key, 0);
    const int64_t key = test.AskLogin("phone", 2.23f, "271828").Key;
    ASSERT_NE(key, 0);

    auto enter = [&](int64_t with) {
        auto player = test.Join(test.server->OpenGate());
        player->Call<G2C_LoginGate>(C2G_LoginGate{{}, with});
        test.Settle();
        return player->IsOpen();
    };
    EXPECT_FALSE(enter(key + 1));
    EXPECT_TRUE(enter(key));
    EXPECT_FALSE(enter(key)) << "a key must work only once";
    const int64_t old = test.AskLogin("phone", 2.23f, "271828").Key;
    test.Run(60, 1);
    EXPECT_FALSE(enter(old)) << "a key must expire";

    auto stranger = test.Join(test.server->OpenGate());
    stranger->Send(C2G_Rename{"nobody"});
    test.Settle();
    EXPECT_FALSE(stranger->IsOpen());
    EXPECT_FALSE(log.Contains("271828"));
    EXPECT_FALSE(log.Contains(std::to_string(key)));
}

TEST(Login, LimitsFastPasswordGuesses)
{
    Log::Capture log;
    TestServer test([](Settings& settings) { settings.password = "271828"; });
    std::vector<std::shared_ptr<Player>> guessers;
    for (int guess = 0; guess < 36'000; ++guess) { // for an hour, ten guesses a second
        guessers.push_back(test.Join(test.server->OpenLogin()));
        guessers.back()->Call<R2C_Login>(C2R_Login{{}, 2.23f, "phone", std::to_string(guess)});
        if (guess % 10 == 0)
            test.Run(1, 0.5);
    }
    const auto answered = std::count_if(guessers.begin(), guessers.end(), [](const auto& guesser) {
        return guesser->template Count<R2C_Login>();
    });
    EXPECT_GT(answered, 5);
    EXPECT_LT(answered, 600);
    test.Run(100);
    EXPECT_NE(test.AskLogin("phone", 2.23f, "271828").Key, 0)
        << "the guesses must be forgotten after a while";
}

// One guess at a time, for more than eight minutes.
TEST(Login, LimitsSlowPasswordGuesses)
{
    Log::Capture log;
    TestServer test([](Settings& settings) { settings.password = "271828"; });
    test.Run(61, 1);
    size_t answered = 0;
    for (int guess = 0; guess < 10'000; ++guess) {
        auto guesser = test.Join(test.server->OpenLogin());
        guesser->Call<R2C_Login>(C2R_Login{{}, 2.23f, "phone", std::to_string(guess)});
        test.Run(0.05);
        answered += guesser->Count<R2C_Login>();
        guesser->Close();
    }
    EXPECT_LT(answered, 100u) << "in " << test.now << " s";
}

TEST(Login, GuessesFromASharedAddressDoNotLockOutKnownDevices)
{
    Log::Capture log;
    TestServer test([](Settings& settings) { settings.password = "271828"; });
    const auto login = [&](const std::string& device, const std::string& password, const char* from) {
        auto end = test.server->OpenLogin();
        end->remoteAddress = from;
        auto line = test.Join(end);
        line->Call<R2C_Login>(C2R_Login{{}, 2.23f, device, password});
        test.Settle();
        return line->Last<R2C_Login>().Key != 0;
    };
    const char *school = "203.0.113.5:1000", *crowd = "203.0.113.6:1000", *home = "203.0.113.7:1000";
    ASSERT_TRUE(login("known", "271828", school));
    for (int guess = 0; guess < 20; ++guess)
        login("guesser", std::to_string(guess), school);
    EXPECT_TRUE(login("known", "271828", school));
    test.Run(100);
    EXPECT_FALSE(login("guesser", "1", school) || login("new", "271828", school))
        << "the address must still be blocked for unknown devices";
    for (int pupil = 0; pupil < 28; ++pupil, test.Run(2, 0.5))
        login(fmt::format("pupil {}", pupil), "271828", school);
    EXPECT_TRUE(login("last pupil", "271828", school))
        << "successful logins from the address must end the block";

    int accounts = 0;
    for (int i = 0; i < 200; ++i)
        accounts += login(fmt::format("made up {}", i), "271828", crowd);
    EXPECT_EQ(accounts, 60) << "new accounts from one address must be limited, as they are kept for ever";
    EXPECT_TRUE(login("made up 3", "271828", crowd));
    ASSERT_TRUE(login("203.0.113.7", "271828", home)) << "a device id may look like an address";
    for (int guess = 0; guess < 20; ++guess)
        login("203.0.113.7", std::to_string(guess), school);
    EXPECT_TRUE(login("another", "271828", home));
}

// Each login makes the server send all of the player's friends.
TEST(Login, LimitsRepeatedLoginsToOneAccount)
{
    TestServer test;
    const auto comesIn = [&] { return test.AskLogin("phone").Key != 0; };
    int times = 0;
    while (times < 1000 && comesIn())
        ++times;
    EXPECT_LT(times, 100);
    test.Run(6);
    EXPECT_TRUE(comesIn());
}

TEST(Login, DisconnectsClientsThatSendInvalidData)
{
    Log::Capture log;
    TestServer test;
    using namespace std::string_view_literals;
    for (std::string_view bytes : {"\xff\xff and then nothing for a long time"sv, "\2\0\xff\xff"sv})
        for (const auto& line : {test.server->OpenGate(), test.server->OpenLogin()}) {
            auto stranger = test.Join(line);
            stranger->Write(bytes);
            test.Settle();
            EXPECT_FALSE(stranger->IsOpen());
        }
}

TEST(Login, SecondLoginToAnAccountReplacesTheFirst)
{
    TestServer test;
    auto first = test.Login("phone"), second = test.Login("phone");
    EXPECT_FALSE(first->IsOpen());
    EXPECT_EQ(first->heard.back().first, G2C_Actor_KickGamer_Ntt::opcode);
    EXPECT_TRUE(second->IsOpen());
    EXPECT_EQ(test.server->Players(), 1u);
}

TEST(Login, DisconnectsSilentClients)
{
    TestServer test;
    auto asleep = test.Login("1"), awake = test.Login("2"), watching = test.Login("3");
    auto silent = test.Join(test.server->OpenGate());
    watching->Send(C2G_SwitchHeartBeatState{1});
    for (int i = 0; i < 10; ++i) {
        awake->Call<R2C_HeartBeat>(C2R_HeartBeat());
        test.Run(3);
    }
    EXPECT_EQ(awake->Count<R2C_HeartBeat>(), 10u);
    EXPECT_FALSE(silent->IsOpen());
    EXPECT_FALSE(asleep->IsOpen());
    EXPECT_TRUE(awake->IsOpen());
    EXPECT_TRUE(watching->IsOpen());
    test.Run(300);
    EXPECT_FALSE(watching->IsOpen());
}

TEST(Accounts, AreKeptAfterARestart)
{
    TestServer test;
    auto player = test.Login("phone");
    player->Send(C2G_Rename{"斗士 7"});
    player->Send(C2G_ChangeAvatar{5});
    test.Settle();
    test.server.reset();
    test.Start();
    const G2C_SyncPlayerData profile = test.Login("phone")->Last<G2C_SyncPlayerData>();
    EXPECT_EQ(profile.PlayerData->Name, "斗士 7");
    EXPECT_EQ(profile.PlayerData->AvatarID, 5);
}

TEST(Accounts, RefuseInvalidValues)
{
    Log::Capture log;
    TestServer test;
    auto isRefused = [&](auto message) {
        auto player = test.Login("phone");
        player->Send(message);
        test.Settle();
        return !player->IsOpen();
    };
    EXPECT_TRUE(isRefused(C2G_Rename{std::string(65, 'x')}));
    EXPECT_TRUE(isRefused(C2G_Rename{"two\nlines"}));
    for (const char* broken :
         {"\xff\xfe", "\xc0\xaf", "\xe0\x80\x80", "\xed\xa0\x80", "\xf4\x90\x80\x80", "\xe6\x96"})
        EXPECT_TRUE(isRefused(C2G_Rename{broken}));
    EXPECT_TRUE(isRefused(C2G_ChangeAvatar{-1}));
    EXPECT_TRUE(isRefused(C2G_ChangeCharacterID{1, 1001}));
    EXPECT_TRUE(isRefused(G2C_SyncPlayerData())) << "only the server may send this message";
    EXPECT_FALSE(isRefused(C2G_Rename{""}));
    EXPECT_FALSE(isRefused(C2G_ChangeCharacterID{1, 33})) << "a hat that is added later must be accepted";
}

TEST(Settings, ComeFromTheFileAndTheCommandLine)
{
    TestServer test;
    const std::string file = test.settings.data + "/settings.json";
    std::ofstream(file) << R"({"roomSize": 4, "seed": 5})";
    auto read = [&](std::vector<const char*> words) {
        words.insert(words.end(), {"--data", test.settings.data.c_str()});
        try {
            const Settings settings = Settings::Read(words);
            return fmt::format("{} {} '{}'", settings.roomSize, settings.seed, settings.password);
        } catch (const std::exception& problem) {
            return std::string(problem.what());
        }
    };
    EXPECT_EQ(read({"--seed", "7", "--password", "123456"}), "4 7 '123456'");
    EXPECT_EQ(read({"--roomSize", "7"}), "--roomSize must be from 2 to 6");
    EXPECT_EQ(read({"--silenceLimit", "3"}), "--silenceLimit must be at least 4");
    EXPECT_EQ(read({"--goldenTime", "0"}), "--goldenTime must be at least 1");
    EXPECT_EQ(read({"--roomSize", "six"}), "'roomSize' must be a number, not \"six\"");
    EXPECT_TRUE(read({"--address", "localhost"}).starts_with("--address must be this computer's IPv4"));
    for (const auto& [name, address] : {std::pair("--address", "0.0.0.0"),
                                        {"--publicLogin", "203.0.113.5:7401"},
                                        {"--publicGate", "203.0.113.5:7402"}})
        EXPECT_NE(read({name, address}).find("needs a --password"), std::string::npos) << name;
    EXPECT_EQ(read({"--address", "192.168.1.20", "--publicLogin", "192.168.1.1:7401"}), "4 5 ''")
        << "private addresses need no password";
    for (const char* address :
         {"0.0.0.0:7402", "play.example.org:7402", "203.0.113.5", "203.0.113.5:0", "203.0.113.5:74o2"})
        EXPECT_TRUE(read({"--publicGate", address}).starts_with("Players can't connect to")) << address;
    EXPECT_NE(read({"--colour", "7"}).find("There is no option 'colour'"), std::string::npos);
    EXPECT_NE(read({"seed"}).find("--name value"), std::string::npos);
    EXPECT_NE(read({"--help"}).find("There are: data address"), std::string::npos);

    for (const char* invalid : {"{", "[]", R"({"colour": 7})", R"({"roomSize": "six"})", R"({"roomSize": 7})",
                                R"({"address": ""})"}) {
        std::ofstream(file) << invalid;
        EXPECT_NE(read({}).find(file), std::string::npos) << invalid;
    }
    // Errors are logged, so they must not contain the password.
    for (const char* unquoted : {R"({"password": 271828})", R"({"password": "271828})"}) {
        std::ofstream(file) << unquoted;
        EXPECT_NE(read({}).find(file), std::string::npos) << unquoted;
        EXPECT_EQ(read({}).find("271828"), std::string::npos) << read({});
    }
}

TEST(Documents, AreServedAtTheKnownPaths)
{
    TestServer test;
    auto get = [&](const std::string& path) {
        return test.server->documents.Answer("GET " + path + " HTTP/1.1", "127.0.0.1:7401");
    };
    EXPECT_NE(get("/Skimmerel/ClientConfig/2.23/ClientStaticConfig_3.json")
                  .find(R"({"GameServerAdress":"127.0.0.1:7401"})"),
              std::string::npos);
    EXPECT_NE(get("/Skimmerel/ClientConfig/2.23/ClientDynamicConfig_3.json").find("RankConfig"),
              std::string::npos);
    EXPECT_TRUE(get("/../../etc/passwd").starts_with("HTTP/1.1 404"));
}

TEST(Documents, ReportWhatClientsCannotUse)
{
    Log::Capture log;
    TestServer test;
    EXPECT_EQ(log.Count(Log::Level::Warning), 0) << "the game's own client configuration must be valid";
    test.settings.clientConfig = test.folder.path / "clients.json";
    StoredFiles::Write(test.settings.clientConfig, R"({"MaxInviteFriends": 1, "ProtectScore": "60"})");
    test.server.reset();
    test.Start();
    EXPECT_TRUE(log.Contains("'MaxInviteFriends'") && log.Contains("ProtectScore in the"));
    StoredFiles::Write(test.settings.clientConfig, "[]");
    test.server.reset();
    EXPECT_THROW(test.Start(), std::runtime_error);
}
