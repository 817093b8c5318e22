// Opens menus and notices over a match at random moments. Once they are closed, the match must go on as
// before. The environment variable MATCHES is the number of matches.
#include "engine/data/Random.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuToast.h"

namespace {

struct MenusOverAMatch : ScriptedMatch {
    UIManager& ui = UIManager::Instance();
    InputMapping& input = world.Get<InputMapping>();
    Random random{1};
    std::string history;

    void Play(double seconds)
    {
        for (double end = world.clock.real + seconds; world.clock.real < end && !runner->IsOver();)
            runner->Frame();
    }
    void Tap(Key key)
    {
        input.KeyChanged(key, true);
        Play(0.05);
        input.KeyChanged(key, false);
        Play(0.05);
    }
    void OpenSomething()
    {
        const int kind = random.Range(0, 7);
        // One letter for each kind: pause, tips, question, short notice, instructions, pause, controller.
        history += fmt::format(" {}@{}", "ptqsipc"[kind], int(game.gameState));
        switch (kind) {
        case 0:
            return Tap(Key::Escape);
        case 1:
            return ui.ShowTips("To be read");
        case 2:
            return ui.ShowToast(ToastType::Tips3, "Really?", -1.0f);
        case 3:
            return ui.ShowToast(ToastType::Tips2, "Not yet", 3.0f);
        case 4:
            return Tap(Key::I);
        case 5:
            return Tap(Key::P);
        default:
            if (input.Pads().empty())
                input.PadConnected(1, "pad", "A pad", false);
            else
                input.PadDisconnected(1);
        }
    }
    bool IsSomethingOpen()
    {
        for (MenuType type : {MenuType::Pause, MenuType::Instructions, MenuType::Tips, MenuType::Toast,
                              MenuType::Alert, MenuType::Options})
            if (const UIMenuBase* menu = ui.FindMenu(type); menu && menu->IsOpen())
                return true;
        return false;
    }
    // Closes all menus and notices over the match, if possible with the key that leads back.
    void CloseAll()
    {
        for (int i = 0; i < 40 && IsSomethingOpen() && !runner->IsOver(); ++i) {
            auto* toast = ui.GetMenu<UIMenuToast>(MenuType::Toast);
            if (toast->IsOpen() && toast->isPassive) // keys still control the fighters
                toast->onClickClose();
            else if (!ui.AreKeysForPlay() && !ui.IsCurrent(MenuType::RoundEnd))
                Tap(Key::Escape);
            Play(0.4);
        }
        EXPECT_FALSE(IsSomethingOpen() && !runner->IsOver()) << history;
    }
    void CheckPlay()
    {
        if (!GameManager::IsPlaying() || IsSomethingOpen())
            return;
        Play(0.2);
        if (!GameManager::IsPlaying() || IsSomethingOpen())
            return;
        const UIMenuBase* current = ui.GetCurrentMenu();
        ASSERT_TRUE(current) << history;
        EXPECT_EQ(NameOf(current->MenuID), "Game") << history;
        EXPECT_TRUE(current->gameObject().IsActive()) << history;
        EXPECT_GT(world.clock.Scale(), 0.0f) << history;
        EXPECT_TRUE(world.Get<Selection>().AcceptsKeys()) << history;
        EXPECT_EQ(ui.shakeRoot->LocalScale(), Vec3(1.0f)) << history;
    }
};

TEST_F(MenusOverAMatch, DoNotDisturbTheMatchOnceClosed)
{
    const char* given = std::getenv("MATCHES");
    settings.GameOptions.teachMode = false;
    for (int seed = 1; seed <= (given ? std::atoi(given) : 6) && !HasFailure(); ++seed) {
        random = Random(seed);
        history = fmt::format("seed {}:", seed);
        settings.GameOptions.showButtonHints = random.Range(0, 2) == 0;
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = GameMode(random.Range(0, 3));
        plan.hasHuman = true;
        plan.menus = MatchPlan::Menus::shown;
        plan.includeTutorial = false;
        runner->Begin(plan);
        settings.matchScoreGoal = 2;
        const double latest = world.clock.real + 1200.0;
        while (!runner->IsOver() && world.clock.real < latest && !HasFailure()) {
            Play(random.Range(0.0f, 4.0f));
            for (int count = random.Range(1, 4); count > 0; --count) {
                OpenSomething();
                Play(random.Range(0.0f, 1.0f));
            }
            CloseAll();
            CheckPlay();
        }
        EXPECT_TRUE(runner->IsOver()) << history;
        runner->Leave();
        if (!input.Pads().empty())
            input.PadDisconnected(1);
        EXPECT_EQ(ui.GetNumMenusInStack(), 1) << history;
    }
}

} // namespace
