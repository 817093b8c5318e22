// Kills the game at random moments, perhaps while it writes a file. Everything that was unlocked must still
// be there at the next start, whether the server's configuration has come early, late or never.
#include "app/MatchRunner.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/Value.h"
#include "online/ClientMsgListener.h"
#include "settings/DataManager.h"
#include "tests/Content.h"
#include "tests/play/Monkey.h"
#include "tests/play/Tries.h"
#include "tests/play/Viewer.h"
#include "tools/link/Built.h"

#include <csignal>
#include <sys/prctl.h>

namespace {

using Progress = std::map<std::string, double>;

// Returns what is stored about watched adverts, hats, the free fighter and unlocked fighters. None of these
// numbers may ever decrease.
Progress ReadProgress()
{
    Progress all;
    const auto read = [](std::string_view file) {
        return Value::FromJson(StoredFiles::Read(StoredFiles::Folder() / file).value_or(""))
            .value_or(Value());
    };
    const Value settings = read("settings.json"), unlocked = read(DataManager::unlockedItemsFilename);
    for (const auto& [key, value] : settings.Members())
        if (value.Is(Value::Kind::Number) && (key.starts_with("Goods") || key == "freeGetCharacter"))
            all[key] = value.number;
    for (const Value& fighter : unlocked["nolockedCharacters"].Items())
        all[fmt::format("fighter {}", fighter.AsInt())] = 1;
    return all;
}

void PlayUntilKilled(int seed)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL); // so that the game also ends if the test is killed
    Log::SetMinimumLevel(Log::Level::Error);
    MatchRunner game;
    Random chance(seed);
    Viewer viewer(game.world);
    Monkey monkey(game.world, seed, [&](double seconds) { game.world.Run(seconds); });
    monkey.preferred = {"Gift", "Advert", "Watch", "Shop", "BTN_Continue", "Right"};
    for (int presses = 0, before = chance.Range(0, 40);; ++presses) {
        if (presses == before && chance.Range(0, 4) > 0) {
            ConfigDyncmicClient::Read(StoredFiles::Read(Built::ClientConfig).value());
            ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
            Viewer::OpenNetworks();
        }
        monkey.Act();
    }
}

std::string PlayAndKillRepeatedly(int seed)
{
    StoredFiles::TemporaryStorage stored;
    Random chance(seed);
    Progress before;
    for (int run = 0; run < 4; ++run) {
        const pid_t game = fork();
        if (game == 0)
            PlayUntilKilled(seed * 100 + run);
        usleep(useconds_t(chance.Range(10'000, 1'000'000)));
        kill(game, SIGKILL);
        int status = 0;
        waitpid(game, &status, 0);
        if (!WIFSIGNALED(status) || WTERMSIG(status) != SIGKILL)
            return "the game has ended by itself";
        const Progress now = ReadProgress();
        for (const auto& [what, count] : before)
            if (!now.contains(what) || now.at(what) < count)
                return what + " is lost";
        before = now;
        for (const auto& file : std::filesystem::directory_iterator(stored.folder))
            if (file.path().string().find(".damaged") != std::string::npos)
                return "a stored file was damaged: " + file.path().filename().string();
    }
    return "";
}

} // namespace

TEST(KilledGame, KeepsEverythingThatWasUnlocked)
{
    UseGameContent();
    PlayTries(2, PlayAndKillRepeatedly);
}
