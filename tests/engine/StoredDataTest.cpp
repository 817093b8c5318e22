#include "engine/data/Library.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/data/Value.h"
#include "tests/engine/SdlVersion.h"

#include <chrono>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

struct StoredData : testing::Test {
    StoredData() { std::filesystem::remove_all(StoredFiles::Folder()); }
    const std::filesystem::path file = StoredFiles::Folder() / "some/where/a.json";
};

TEST_F(StoredData, AKillDuringASaveLeavesTheOldOrTheNewFile)
{
#ifdef __SANITIZE_ADDRESS__
    constexpr int Kills = 20; // with the sanitizer, each fork copies a much larger process
#else
    constexpr int Kills = 200;
#endif
    const std::string contents[] = {std::string(60000, 'a'), std::string(90000, 'b')};
    auto before = std::chrono::steady_clock::now();
    ASSERT_TRUE(StoredFiles::Write(file, contents[0]));
    auto oneSave = std::chrono::steady_clock::now() - before;
    std::array<int, 2> met{};
    for (int i = 0; i < Kills; ++i) {
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            StoredFiles::Write(file, contents[i % 2]);
            [[maybe_unused]] ssize_t written = write(ready[1], "!", 1);
            for (size_t save = size_t(i + 1);; ++save)
                StoredFiles::Write(file, contents[save % 2]);
        }
        char byte;
        ASSERT_EQ(read(ready[0], &byte, 1), 1);
        std::this_thread::sleep_for(oneSave * (i / 2 % 10) / 8);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(ready[0]);
        close(ready[1]);
        auto found = StoredFiles::Read(file);
        ASSERT_TRUE(found);
        ASSERT_TRUE(*found == contents[0] || *found == contents[1])
            << "kill " << i << " left " << found->size();
        ++met[*found == contents[1]];
    }
    EXPECT_GT(met[0], 0);
    EXPECT_GT(met[1], 0);
}

TEST_F(StoredData, TwoProcessesCanSaveTheSameFileAtOnce)
{
    const std::string contents[] = {std::string(600000, 'a'), std::string(900000, 'b')};
    ASSERT_TRUE(StoredFiles::Write(file, contents[0]));
    pid_t copies[2];
    for (int i = 0; i < 2; ++i) {
        copies[i] = fork();
        ASSERT_GE(copies[i], 0);
        if (copies[i] == 0) {
            bool areSaved = true;
            for (int save = 0; save < 40; ++save)
                areSaved &= StoredFiles::Write(file, contents[i]);
            _exit(areSaved ? 0 : 1);
        }
    }
    for (pid_t copy : copies) {
        int result = -1;
        while (waitpid(copy, &result, WNOHANG) == 0) {
            auto found = StoredFiles::Read(file);
            ASSERT_TRUE(found && (*found == contents[0] || *found == contents[1]));
        }
        EXPECT_EQ(result, 0) << "a save failed";
    }
}

// Simulates a program start with these environment variables, before the folder for stored files is chosen.
class OtherHome {
public:
    explicit OtherHome(const char* data, const char* home = nullptr)
    {
        setenv("XDG_DATA_HOME", data, 1);
        if (home)
            setenv("HOME", home, 1);
        StoredFiles::SetFolder({});
    }
    ~OtherHome()
    {
        for (const auto& [name, value] : before)
            value ? setenv(name, value->c_str(), 1) : unsetenv(name);
        StoredFiles::SetFolder(own);
    }

private:
    static std::optional<std::string> Value(const char* name)
    {
        const char* value = std::getenv(name);
        return value ? std::optional<std::string>(value) : std::nullopt;
    }

    const std::filesystem::path own = StoredFiles::Folder();
    const std::pair<const char*, std::optional<std::string>> before[2] = {
        {"XDG_DATA_HOME", Value("XDG_DATA_HOME")}, {"HOME", Value("HOME")}};
};

TEST_F(StoredData, WithoutAHomeNothingIsWrittenIntoTheCurrentFolder)
{
    if (CallsSdl3())
        GTEST_SKIP() << "SDL 3 ignores changes to the environment after it has read it";
    OtherHome none("/proc/nowhere");
    Log::Capture log;
    std::filesystem::path instead = StoredFiles::Folder();
    EXPECT_TRUE(log.Contains("The folder for stored files can't be created"));
    EXPECT_TRUE(instead.is_absolute());
    EXPECT_TRUE(StoredFiles::Write(instead / "a.json", "kept for now"));
    EXPECT_EQ(StoredFiles::Folder(), instead);
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST_F(StoredData, AnEmptyXdgDataHomeMeansTheFolderInTheUsersHome)
{
    if (CallsSdl3())
        GTEST_SKIP() << "SDL 3 ignores changes to the environment after it has read it";
    StoredFiles::TemporaryFolder home;
    OtherHome other("", home.path.c_str());
    EXPECT_TRUE(StoredFiles::Folder().string().starts_with(home.path.string() + "/"))
        << StoredFiles::Folder();
}

TEST_F(StoredData, AFailedSaveReportsAnErrorAndKeepsTheOldFile)
{
    ASSERT_TRUE(StoredFiles::Write(file, "old"));
    std::filesystem::create_directory(file.string() + ".new"); // blocks the new file's name
    std::string problem;
    EXPECT_FALSE(StoredFiles::Write(file, "new", &problem));
    EXPECT_NE(problem.find("a.json"), std::string::npos) << problem;
    EXPECT_EQ(StoredFiles::Read(file), "old");
    EXPECT_FALSE(StoredFiles::Read(StoredFiles::Folder() / "missing"));
}

TEST_F(StoredData, WriteSoonDoesntBlockAndItsDataCanBeReadAtOnce)
{
    const std::filesystem::path other = StoredFiles::Folder() / "b.json", fresh = file.string() + ".new";
    ASSERT_TRUE(StoredFiles::Write(file, "old"));
    const int held = open(fresh.c_str(), O_WRONLY | O_CREAT, 0644);
    ASSERT_EQ(flock(held, LOCK_EX), 0); // simulates a slow disk
    StoredFiles::WriteSoon(file, "1");
    StoredFiles::WriteSoon(other, "2");
    StoredFiles::WriteSoon(file, "3");
    StoredFiles::WriteSoon(file, "4");
    close(held);
    EXPECT_EQ(StoredFiles::Read(file), "4");
    EXPECT_EQ(StoredFiles::Read(other), "2");
    StoredFiles::WriteSoon(file, "5");
    EXPECT_TRUE(StoredFiles::Write(file, "6"));
    EXPECT_EQ(StoredFiles::Read(file), "6");

    std::filesystem::create_directory(fresh); // blocks the new file's name
    Log::Capture log;
    StoredFiles::WriteSoon(file, "7");
    StoredFiles::Finish();
    EXPECT_TRUE(log.Contains("a.json"));
    EXPECT_EQ(StoredFiles::Read(file), "6");
}

TEST_F(StoredData, SettingsPersistAndADamagedFileIsRenamed)
{
    std::filesystem::path settings = StoredFiles::Folder() / "settings.json";
    auto readAgain = [&] {
        StoredFiles::SetFolder(StoredFiles::Folder() / "other");
        StoredSettings::Has("x");
        StoredFiles::SetFolder(StoredFiles::Folder().parent_path());
    };
    readAgain();
    EXPECT_EQ(StoredSettings::GetInt("QualityLevel", 10), 10);
    StoredSettings::SetInt("QualityLevel", 2);
    StoredSettings::SetText("NewPlayerName", "Käse 茶");
    readAgain();
    EXPECT_EQ(StoredSettings::GetInt("QualityLevel", 10), 2);
    EXPECT_EQ(StoredSettings::GetText("NewPlayerName"), "Käse 茶");
    EXPECT_EQ(StoredSettings::GetText("QualityLevel"), "");
    StoredSettings::Remove("QualityLevel");
    EXPECT_FALSE(StoredSettings::Has("QualityLevel"));

    Log::Capture log;
    std::string half = StoredFiles::Read(settings)->substr(0, 12);
    StoredFiles::Write(settings, half);
    readAgain();
    EXPECT_FALSE(StoredSettings::Has("NewPlayerName"));
    StoredSettings::SetInt("QualityLevel", 1);
    EXPECT_EQ(StoredFiles::Read(settings.string() + ".damaged"), half);
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST(Localization, FollowsTheLanguageAndLogsAMissingTermOnce)
{
    Library::Add("language", "Testish", *Value::FromJson(R"({"code":"te","ui_bot":"Bobot"})"));
    Library::Add("language", "Otherish", *Value::FromJson(R"({"code":"ot","ui_bot":"Autobot"})"));
    uint32_t before = Localization::Changes();
    ASSERT_TRUE(Localization::SetLanguage("Testish"));
    EXPECT_NE(Localization::Changes(), before);
    EXPECT_EQ(Localization::Text("ui_bot"), "Bobot");
    EXPECT_EQ(Localization::TextIn("Otherish", "ui_bot"), "Autobot");
    EXPECT_TRUE(Localization::SetLanguageCode("ot"));
    EXPECT_EQ(Localization::CurrentLanguage(), "Otherish");
    EXPECT_EQ(Localization::Text("ui_bot"), "Autobot");
    EXPECT_FALSE(Localization::SetLanguage("Klingon"));
    EXPECT_EQ(Localization::CurrentCode(), "ot");

    Log::Capture log;
    EXPECT_EQ(Localization::Text("ui_missing"), "");
    EXPECT_EQ(Localization::Text("ui_missing"), "");
    EXPECT_EQ(log.Count(Log::Level::Warning), 1);
    Library::Remove("language", "Testish");
    Library::Remove("language", "Otherish");
    Localization::SetLanguage("English");
}

} // namespace

TEST(StoredFiles, AFolderCanBeClaimedByOneProgramOnly)
{
    const StoredFiles::TemporaryStorage own;
    const std::filesystem::path folder = own.folder / "not there yet";
    {
        const StoredFiles::Claim first(folder);
        EXPECT_TRUE(first);
        EXPECT_FALSE(StoredFiles::Claim(folder));
    }
    EXPECT_TRUE(StoredFiles::Claim(folder));
}

namespace {

// Sets a temporary folder for this test alone. Programs that use the common one at the same time would also
// remove what the killed program left there.
struct PrivateTemporaryFolder {
    PrivateTemporaryFolder() { setenv("TMPDIR", folder.path.c_str(), 1); }
    ~PrivateTemporaryFolder() { setenv("TMPDIR", before.c_str(), 1); }

    const std::string before = std::filesystem::temp_directory_path().string();
    const StoredFiles::TemporaryFolder folder;
};

} // namespace

TEST(StoredFiles, TheNextProgramRemovesFoldersOfAKilledOne)
{
    const PrivateTemporaryFolder place;
    const StoredFiles::TemporaryFolder living;
    int pipeEnds[2];
    ASSERT_EQ(pipe(pipeEnds), 0);
    const pid_t program = fork();
    if (program == 0) {
        const StoredFiles::TemporaryFolder own;
        StoredFiles::Write(own.path / "deep/down", "here");
        const std::string path = own.path.string();
        std::ignore = write(pipeEnds[1], path.data(), path.size());
        raise(SIGKILL);
    }
    waitpid(program, nullptr, 0);
    close(pipeEnds[1]);
    std::string left(4096, ' ');
    left.resize(size_t(std::max<ssize_t>(read(pipeEnds[0], left.data(), left.size()), 0)));
    close(pipeEnds[0]);
    ASSERT_FALSE(left.empty());

    const StoredFiles::TemporaryFolder next;
    EXPECT_FALSE(std::filesystem::exists(left));
    EXPECT_TRUE(std::filesystem::exists(living.path));
    EXPECT_TRUE(StoredFiles::Claim(next.path));
}
