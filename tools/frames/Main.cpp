// Plays the game like a new player, from the first logo on, without a window. Prints each frame that took too
// long, and how many frames of play allocated memory.
#include "app/GameRun.h"
#include "engine/data/Log.h"
#include "engine/data/Options.h"
#include "engine/data/StoredFiles.h"
#include "engine/render/Painter.h"
#include "online/DevConfig.h"
#include "tests/play/Monkey.h"
#include "tests/play/Newcomer.h"
#include "tools/frames/Driver.h"

#include <unistd.h>

namespace {

struct Options {
    double seconds = 90.0;        // seconds of matches
    double menus = 60.0;          // seconds in the menus after that
    double longest = 8.0;         // ms of CPU time; frames that took longer are printed
    int seed = 7;                 // for the game and for what its player does
    bool skipsLesson = false;     // begins without the first lesson
    bool showsCallStacks = false; // print which functions allocated memory during play; slows frames down
    // Resource server. None answers at this address, and without one the lobby has no online views.
    std::string server = "http://127.0.0.1:1/";

    FIELDS(Options, seconds, menus, longest, seed, skipsLesson, showsCallStacks, server)
};

class Watcher {
public:
    explicit Watcher(const Options& chosen) : options(chosen)
    {
        Driver::Watch();
        // Measures from within the world's frame, not in Frame(): pressing a button runs some frames
        // directly, and menus open in those.
        game.world.At(Stage::Input, [this] { BeginFrame(); });
        game.world.At(Stage::Send, [this] { EndFrame(); });
    }

    void Frame()
    {
        game.device->Poll();
        // At least 60 frames for each second of the game, even if this machine is slower.
        game.world.Frame(std::min(game.device->Elapsed(), 1.0 / 60.0));
        game.device->Present();
    }

    void Play()
    {
        Newcomer newcomer(game.world, Person::By::Keys, options.seed, [this] { Frame(); });
        while (!newcomer.IsPlaying() && !IsInLobby())
            newcomer.DoAsShown();
        OpenLobbyViews(newcomer);
        newcomer.ReachWholeMatch(120.0);
        for (const double end = game.world.clock.real + options.seconds; game.world.clock.real < end;) {
            if (!newcomer.IsPlaying()) {
                if (UIManager::Instance().IsCurrent(MenuType::RoundEnd))
                    newcomer.Wait(6.0); // time for the replay
                newcomer.DoAsShown();
                continue;
            }
            const float angle = newcomer.random.Range(0.0f, 2.0f * Pi);
            newcomer.Walk({std::cos(angle), std::sin(angle)});
            newcomer.Press(Newcomer::FightButton(newcomer.random.Range(0, 3)),
                           newcomer.random.Range(0.02f, 0.5f));
        }
        Leave(newcomer);
        OpenLobbyViews(newcomer);
        Monkey monkey(game.world, options.seed, [&](double seconds) { newcomer.Wait(seconds); });
        monkey.preferred = {"Close", "BTN_CLOSE", "Back", "BTN_BACK"};
        monkey.avoided = {"BTN_Fight", "BTN_START", "BTN_READY", "Single"}; // these would start a match
        for (const double end = game.world.clock.real + options.menus; game.world.clock.real < end;)
            monkey.Act();
        fmt::print("{} of {} frames of play allocated memory.\n", allocating, fights);
        for (const std::string& line : Memory::CallStacks(400))
            fmt::print("{}\n", line);
    }

private:
    // Leaves the match through the pause menu, after a second in it.
    void Leave(Newcomer& newcomer)
    {
        const UIManager& ui = UIManager::Instance();
        newcomer.Walk(Vec2(0.0f)); // keys that are held would move the focus in the menu
        while (!ui.IsCurrent(MenuType::Lobby)) {
            if (ui.IsCurrent(MenuType::Pause)) {
                newcomer.Wait(1.0);
                Person(game.world, Person::By::Keys).Press("Quit");
            } else if (newcomer.IsPlaying()) {
                newcomer.Press(Newcomer::FightButton::Pause);
            } else {
                newcomer.DoAsShown();
            }
        }
    }

    // Opens each view of the lobby, and prints the slowest frame of it.
    void OpenLobbyViews(Newcomer& newcomer)
    {
        Person person(game.world, Person::By::Keys);
        if (IsInLobby())
            newcomer.Wait(4.0);
        for (const char* view : {"Single", "Together", "Ranked", "Friends", "Shop", "Hats"}) {
            if (!IsInLobby())
                return;
            slowest = 0.0;
            decoded = 0;
            if (!person.Press(view))
                continue;
            newcomer.Wait(0.5);
            fmt::print("{:6.2f} s {:>16}: {:5.1f} ms at most, {} pictures decoded\n", game.world.clock.real,
                       view, slowest, decoded);
            for (int i = 0; i < 5 && !(IsInLobby() && person.FindControl("Single")); ++i) {
                person.GoBack("Back");
                newcomer.Wait(0.6);
            }
        }
    }

    void BeginFrame()
    {
        isFight = IsFight();
        begun = CpuTime();
        drawn = Driver::drawing;
        made = Driver::making;
        allocations = Memory::allocations;
        Memory::areCallStacksKept = isFight && options.showsCallStacks;
        --Memory::ignored;
    }
    void EndFrame()
    {
        ++Memory::ignored;
        const double ours = CpuTime() - begun - (Driver::drawing - drawn);
        const int pictures = game.painter->LastFrame().decoded;
        slowest = std::max(slowest, ours);
        decoded += pictures;
        if (ours > options.longest)
            fmt::print("{:6.2f} s {:>16}: {:5.1f} ms, {:5.1f} of them in the graphics driver; {} pictures "
                       "decoded, {} allocations\n",
                       game.world.clock.real, MenuName(), ours, Driver::making - made, pictures,
                       Memory::allocations - allocations);
        const bool goesOn = isFight && IsFight();
        Memory::EndFrame(goesOn);
        fights += goesOn;
        allocating += goesOn && Memory::allocations != allocations;
    }

    static bool IsFight()
    {
        return UIManager::Exists() && UIManager::Instance().IsCurrent(MenuType::Game) &&
               GameManager::IsPlaying();
    }
    static bool IsInLobby()
    {
        return UIManager::Exists() && UIManager::Instance().IsCurrent(MenuType::Lobby);
    }
    static std::string MenuName()
    {
        UIMenuBase* menu = UIManager::Exists() ? UIManager::Instance().GetCurrentMenu() : nullptr;
        return menu ? menu->gameObject().Name() : "Logo";
    }

    const Options options;
    GameRun game{{.screen = DeviceOptions{.size = {480.0f, 270.0f}, .hasWindow = false},
                  .hasSound = true,
                  .seed = options.seed}};
    int fights = 0, allocating = 0; // frames of play, and those of them that allocated memory
    // Since a view of the lobby was opened: the CPU time of the slowest frame, in ms, and the number of
    // pictures that frames had to decode.
    double slowest = 0.0;
    int decoded = 0;

    // Values at the start of the frame.
    bool isFight = false;
    double begun = 0.0, drawn = 0.0, made = 0.0;
    uint64_t allocations = 0;
};

} // namespace

int main(int count, char** words)
{
    Log::SetMinimumLevel(Log::Level::Error);
    Options options;
    try {
        ReadOptions(options, std::span<const char* const>(words + 1, size_t(count - 1)));
    } catch (const std::exception& problem) {
        fmt::print(stderr, "frames: {}\n", problem.what());
        return 2;
    }
    setenv("ALSOFT_DRIVERS", "null", 0); // mix sounds even without a sound device
    const StoredFiles::TemporaryStorage stored;
    DevConfig::ownResourceServer = options.server;
    if (options.skipsLesson)
        StoredFiles::Write(stored.folder / "options.json", R"({"teachMode": false})");
    Watcher(options).Play();
    return 0;
}
