// Problems of a running server, and what its log tells the operator.
#include "protocol/messages/SocialMessages.h"
#include "protocol/Network.h"
#include "tests/server/TestServer.h"
#include "tools/link/Built.h"
#include "tools/link/ServerProgram.h"

#include "engine/data/Log.h"

#include <fcntl.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {

struct Operator : testing::Test {
    Operator() { test.server.reset(); }

    ServerProgram Start()
    {
        return {Built::Server, {"--data", folder, "--clientConfig", Built::ClientConfig}, log};
    }
    // Whether the server starts for a user with fewer rights. `asOther` takes them from root.
    bool Starts(const std::string& asOther) const
    {
        const std::string command =
            fmt::format(R"(timeout 10 {} "{}" --data "{}" --clientConfig "{}" >/dev/null 2>>"{}")",
                        geteuid() == 0 ? asOther : "", Built::Server, folder, Built::ClientConfig, log);
        return std::system(command.c_str()) == 0;
    }
    // Returns the last line of the log.
    std::string LastLogLine() const
    {
        std::ifstream file(log);
        std::string last;
        for (std::string line; std::getline(file, line);)
            last = line;
        return last;
    }
    // Whether a client can log in within a short time.
    static bool CanLogIn(const ServerProgram& server, const std::string& device)
    {
        Network network;
        bool isIn = false;
        auto phone = std::make_shared<Player>();
        network.Connect(phone, server.login);
        phone->Call<R2C_Login>(C2R_Login{{}, 2.23f, device, ""},
                               [&](const R2C_Login* reply) { isIn = reply; });
        using Clock = std::chrono::steady_clock;
        for (const auto end = Clock::now() + std::chrono::seconds(2); Clock::now() < end && !isIn;) {
            network.Flush();
            network.PollUntil(Clock::now() + std::chrono::milliseconds(5));
        }
        return isIn;
    }

    Log::Capture quiet;
    TestServer test;
    const std::string folder = test.settings.data, log = folder + ".log";
    const std::string changes = folder + "/accounts.db-wal";
};

} // namespace

TEST_F(Operator, AccountsFileIsPrivateAndUsedByOneServerOnly)
{
    ServerProgram server = Start();
    struct stat file{};
    ASSERT_EQ(stat((folder + "/accounts.db").c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);
    EXPECT_THROW(Start(), std::runtime_error);
    EXPECT_NE(LastLogLine().find("another server is using it"), std::string::npos) << LastLogLine();
}

TEST_F(Operator, FullDiskKeepsOutOnlyNewPlayersAndTheServerStops)
{
    ServerProgram server = Start();
    EXPECT_TRUE(CanLogIn(server, "known"));
    if (!std::filesystem::exists(changes))
        GTEST_SKIP() << "On btrfs, there is no such file";
    server.LimitFiles(std::filesystem::file_size(changes));
    EXPECT_FALSE(CanLogIn(server, "new"));
    EXPECT_TRUE(CanLogIn(server, "known"));
    EXPECT_LT(server.Stop(), 12);
    EXPECT_NE(LastLogLine().find("Free disk space"), std::string::npos) << LastLogLine();
}

// The server has few file descriptors, and another client has opened connections for most of them without
// sending anything. Players must still be able to log in.
TEST_F(Operator, PlayersCanLogInDespiteManyIdleConnections)
{
    const auto isLetIn = [&] {
        const rlimit few{100, 100};
        setrlimit(RLIMIT_NOFILE, &few);
        const ServerProgram server = Start();
        Network network;
        for (int line = 0; line < 85; ++line)
            network.Connect(std::make_shared<Player>(), server.login);
        network.PollUntil(std::chrono::steady_clock::now() + std::chrono::milliseconds(300));
        return CanLogIn(server, "phone");
    };
    EXPECT_EXIT(_exit(isLetIn() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST_F(Operator, LogNamesAFolderThatCannotBeWrittenTo)
{
    Start().Stop();
    EXPECT_NE(LastLogLine().find("All data is stored"), std::string::npos) << LastLogLine();
    chmod(folder.c_str(), 0555);
    EXPECT_FALSE(Starts("setpriv --reuid 65534 --regid 65534 --clear-groups"));
    EXPECT_NE(LastLogLine().find(folder), std::string::npos) << LastLogLine();
    chmod(folder.c_str(), 0755);
}

// They may contain the password.
TEST_F(Operator, SettingsThatCannotBeReadAreNotIgnored)
{
    const std::string settings = folder + "/settings.json";
    std::ofstream(settings) << "{}";
    chmod(settings.c_str(), 0);
    EXPECT_FALSE(Starts("setpriv --bounding-set=-all"));
    EXPECT_NE(LastLogLine().find(settings), std::string::npos) << LastLogLine();
}

// It would keep the data folder from the next server, which the player's game starts with a correct address.
TEST_F(Operator, ServerOfAGameDoesNotWaitForAWrongAddress)
{
    std::ofstream(folder + "/settings.json") << R"({"address": "10.255.255.254", "endsWithParent": 1})";
    const auto start = std::chrono::steady_clock::now();
    EXPECT_FALSE(Starts(""));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9));
    EXPECT_NE(LastLogLine().find("can't listen on 10.255.255.254"), std::string::npos) << LastLogLine();
}

TEST_F(Operator, LogThatNobodyReadsDoesNotStopTheServer)
{
    mkfifo(log.c_str(), 0600);
    const int reader = open(log.c_str(), O_RDWR | O_NONBLOCK);
    ServerProgram server = Start();
    while (write(reader, "x", 1) == 1) {}
    const auto makeItLog = [&] {
        Network network;
        auto stranger = std::make_shared<Player>();
        network.Connect(stranger, server.login);
        stranger->Write("\xff\xff\xff\xff");
        for (int i = 0; i < 100 && stranger->IsOpen(); ++i) {
            network.Flush();
            network.PollUntil(std::chrono::steady_clock::now() + std::chrono::milliseconds(20));
        }
    };
    makeItLog();
    EXPECT_TRUE(CanLogIn(server, "while the log is full"));
    close(reader);
    makeItLog();
    EXPECT_TRUE(CanLogIn(server, "after the reader has ended"));
}

TEST_F(Operator, LogSaysHowToRepairADamagedDatabase)
{
    std::ofstream(folder + "/accounts.db") << std::string(8192, '\0'); // as after a power cut
    EXPECT_THROW(Start(), std::runtime_error);
    EXPECT_NE(LastLogLine().find("restore a backup"), std::string::npos) << LastLogLine();
}

// For example, ./play with a wrong option ends before its server has started.
TEST_F(Operator, ServerEndsIfItsParentHasAlreadyEnded)
{
    const std::string command =
        fmt::format(R"(timeout 10 "{}" --data "{}" --clientConfig "{}" --httpPort 0 --loginPort 0 )"
                    R"(--gatePort 0 --endsWithParent 1 >/dev/null 2>>"{}")",
                    Built::Server, folder, Built::ClientConfig, log);
    EXPECT_EQ(std::system(command.c_str()), 0);
}

// The changes in a "-wal" file would damage a backup of another moment.
TEST_F(Operator, BackupIsNotMixedWithTheChangesOfALaterDatabase)
{
    const std::string file = folder + "/accounts.db", backup = folder + "/backup.db",
                      later = folder + "/later";
    const auto addPlayers = [&](const std::string& name) {
        for (int i = 0; i < 300; ++i)
            test.server->accounts.Open(fmt::format("{} {}", name, i), [](auto&) {});
        test.server->store.Finish();
    };
    test.Start();
    addPlayers("early");
    test.server.reset();
    std::filesystem::copy_file(file, backup);
    test.Start();
    if (!std::filesystem::exists(changes))
        GTEST_SKIP() << "On btrfs, there is no such file";
    addPlayers("late");
    test.server->store.Run("PRAGMA wal_checkpoint(TRUNCATE)");
    addPlayers("last");
    std::filesystem::copy_file(changes, later);
    test.server.reset();

    std::filesystem::copy_file(backup, file, std::filesystem::copy_options::overwrite_existing);
    std::filesystem::rename(later, changes);
    EXPECT_THROW(Start(), std::runtime_error);
    EXPECT_NE(LastLogLine().find("delete accounts.db-wal"), std::string::npos) << LastLogLine();
    std::filesystem::remove(changes);
    std::filesystem::remove(folder + "/accounts.db-shm");
    test.Start();
    EXPECT_TRUE(test.server->accounts.Knows("early 299"));
    EXPECT_FALSE(test.server->accounts.Knows("late 0"));
}

// A server that stops would otherwise report changes as lost that it still stores.
TEST_F(Operator, WaitingForASlowDiskIsNotAFailure)
{
    test.Start();
    test.server->store.Write(
        [](Store::Changes&) { std::this_thread::sleep_for(std::chrono::milliseconds(50)); });
    EXPECT_TRUE(test.server->store.Finish(std::chrono::seconds(0)));
}

// A new player isn't told that their account is stored if it would be lost at the next start.
TEST_F(Operator, NothingIsConfirmedOnceTheDatabaseIsDeleted)
{
    const ServerProgram server = Start();
    EXPECT_TRUE(CanLogIn(server, "early"));
    std::filesystem::remove(folder + "/accounts.db");
    EXPECT_FALSE(CanLogIn(server, "late"));
    EXPECT_NE(LastLogLine().find("Restart the server"), std::string::npos) << LastLogLine();
}
