// Somebody who presses whatever he finds, by finger, keys and pad, and never waits for long.
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/ui/Touches.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "tests/play/Person.h"

namespace {

struct Monkey {
    explicit Monkey(int seed) : random(seed) {}

    std::vector<Control*> Answering() const
    {
        std::vector<Control*> found;
        if (UIMenuBase* menu = UIManager::Instance().GetCurrentMenu())
            for (Control* control : menu->gameObject().GetAllInChildren<Control>())
                if (control->CanAnswer())
                    found.push_back(control);
        return found;
    }
    // Now and then what leads on, or it would look at the options for ever.
    Control* Choose(const std::vector<Control*>& controls)
    {
        if (random.Range(0, 5) < 3)
            for (std::string_view onward : {"BTN_Continue", "BTN_Fight", "BTN_READY", "BTN_ADD", "BTN_NEXT",
                                            "Single", "Rematch", "Continue", "Play", "BTN_BACK"})
                for (Control* control : controls)
                    if (control->gameObject().Name() == onward && random.Range(0, 4) > 0)
                        return control;
        return controls[size_t(random.Range(0, int(controls.size())))];
    }
    void Act()
    {
        if (GameManager::Instance().gameState == GameState::Playing)
            world.Run(random.Range(0, 8) * 1.0);
        std::vector<Control*> controls = Answering();
        InputMapping& input = world.Get<InputMapping>();
        int choice = random.Range(0, 20);
        if (choice < 13 && !controls.empty()) {
            Control& control = *Choose(controls);
            const UIRect& rect = *control.Get<UIRect>();
            rect.Settle();
            Vec2 at = rect.LocalToScreen(rect.Inside().Middle());
            int finger = random.Range(1, 3);
            world.Get<Touches>().Down(finger, at);
            world.Run(random.Range(0, 3) * 0.02);
            if (random.Range(0, 8) == 0)
                world.Get<Touches>().CancelAll();
            else
                world.Get<Touches>().Up(finger, at);
        } else if (choice < 18) {
            constexpr Key keys[] = {Key::Return, Key::Escape, Key::Left, Key::Right, Key::Up, Key::Down};
            Key key = keys[random.Range(0, int(std::size(keys)))];
            input.KeyChanged(key, true);
            world.Run(0.04);
            input.KeyChanged(key, false);
        } else if (choice == 18) {
            hasPad = !hasPad;
            hasPad ? input.PadConnected(1, "pad", "A pad", false) : input.PadDisconnected(1);
        }
        world.Run(random.Range(0, 10) * 0.08);
    }

    StoredFiles::ForThisRun stored; // whatever it sets goes with it
    MatchRunner runner;
    World& world = runner.world;
    Random random;
    bool hasPad = false;
};

} // namespace

// MONKEYS=300 lets more of them in.
TEST(Monkey, AlwaysFindsAWayOn)
{
    UseGameContent();
    const char* given = std::getenv("MONKEYS");
    for (int seed = 1; seed <= (given ? std::atoi(given) : 4); ++seed) {
        Monkey monkey(seed);
        GameOptions before = SettingsManager::Instance().GameOptions;
        SettingsManager::Instance().GameOptions.teachMode = false;
        UIManager& ui = UIManager::Instance();
        std::string way;
        double stuckSince = monkey.world.clock.real;
        for (int step = 0; step < 400; ++step) {
            monkey.Act();
            UIMenuBase* menu = ui.GetCurrentMenu();
            way += menu ? fmt::format("{} ", NameOf(menu->MenuID)) : "- ";
            bool isPlaying = GameManager::Instance().gameState == GameState::Playing;
            // Nobody is in a room of the server here.
            EXPECT_FALSE(ui.IsCurrent(UIMenuBase::MenuType::MatchSettings) && ServerConfig::ins.mRemoteMode)
                << "seed " << seed;
            if (isPlaying || !monkey.Answering().empty())
                stuckSince = monkey.world.clock.real;
            ASSERT_LT(monkey.world.clock.real - stuckSince, 40.0)
                << "seed " << seed << ", state " << int(GameManager::Instance().gameState) << ": "
                << way.substr(way.size() > 600 ? way.size() - 600 : 0);
            if (monkey.world.Get<Screen>().wantsToQuit)
                monkey.world.Get<Screen>().wantsToQuit = false;
        }
        SettingsManager::Instance().GameOptions = before;
        ServerConfig::ins = {};
    }
}
