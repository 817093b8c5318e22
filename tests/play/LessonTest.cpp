// The first lesson, taken by fingers alone.
#include "arena/SpawnArea.h"
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "engine/ui/Touches.h"
#include "fighters/Player.h"
#include "input/InputCancasRoot.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "tests/play/Person.h"
#include "ui/screens/UIMenuTeach.h"

namespace {

using MenuType = UIMenuBase::MenuType;

struct Lesson : testing::Test {
    std::unique_ptr<MatchRunner> match;
    GameOptions* options = nullptr;
    GameOptions before;

    void SetUp() override
    {
        UseGameContent();
        match = std::make_unique<MatchRunner>();
        options = &SettingsManager::Instance().GameOptions;
        before = std::exchange(*options, GameOptions());
        Begin();
    }
    void TearDown() override
    {
        *options = before;
        SettingsManager::Instance().SaveOptions();
        ServerConfig::ins = {};
    }
    void Begin()
    {
        UIManager& ui = UIManager::Instance();
        ui.Start(ui.StartTeach());
        ASSERT_TRUE(RunUntil([&] { return options->teachIndex == 3; }));
    }
    template <class Condition>
    bool RunUntil(Condition condition, double seconds = 30.0)
    {
        for (int i = 0; i < int(seconds * 60.0) && !condition(); ++i)
            match->Frame();
        return condition();
    }
    static Vec2 MiddleOf(const GameObject& control)
    {
        const UIRect& rect = *control.Get<UIRect>();
        return rect.LocalToScreen(rect.Inside().Middle());
    }
    Player& Me() { return match->Game().getMyPlayer(); }

    // A thumb on the stick, pushed towards the ring.
    bool WalkToTheRing()
    {
        Touches& touches = match->world.Get<Touches>();
        Vec2 stick = MiddleOf(*InputCancasRoot::Instance()->Joystick->Find("Ring"));
        touches.Down(1, stick);
        bool hasArrived = RunUntil([&] {
            Vec2 way = SpawnArea::OfFirstPlayer().center->Position2D() - Me().Position2D();
            touches.Move(1, stick + Normalized(way) * 80.0f);
            return options->teachIndex == 6;
        });
        touches.Up(1, stick);
        return hasArrived;
    }
    bool Dash()
    {
        Touches& touches = match->world.Get<Touches>();
        Vec2 button = MiddleOf(*InputCancasRoot::Instance()->Dash);
        RunUntil([] { return false; }, 0.3);
        touches.Down(1, button);
        match->Frame();
        match->Frame();
        touches.Up(1, button);
        return RunUntil([&] { return !options->teachMode; }, 3.0);
    }
};

TEST_F(Lesson, WaitsForEachDeedAndNeverComesAgain)
{
    const InputCancasRoot& touch = *InputCancasRoot::Instance();
    EXPECT_TRUE(touch.Joystick->IsActive() && touch.Finger->IsActive());
    EXPECT_FALSE(touch.Dash->IsActive() || touch.Throw->IsActive() || touch.btnPause->IsActive());
    EXPECT_FALSE(RunUntil([&] { return options->teachIndex != 3; }, 20.0)) << "it doesn't go on by itself";

    ASSERT_TRUE(WalkToTheRing());
    EXPECT_TRUE(touch.Dash->IsActive() && touch.Jump->IsActive());
    EXPECT_FALSE(touch.Joystick->IsActive());
    ASSERT_TRUE(Dash());
    EXPECT_TRUE(touch.Throw->IsActive() && touch.Joystick->IsActive());

    Person person(match->world, Person::By::Finger);
    ASSERT_TRUE(RunUntil([] { return UIManager::Instance().IsCurrent(MenuType::Instructions); }));
    match->world.Run(0.5);
    EXPECT_TRUE(person.Press("BTN_Continue"));
    EXPECT_TRUE(RunUntil([&] { return match->Game().gameState == GameState::Playing; }, 2.0));
    // Who doesn't find the lever isn't left in his booth.
    EXPECT_TRUE(RunUntil([&] { return Me().hasCompletedTutorial; }, 15.0));

    *options = {};
    SettingsManager::Instance().LoadOptions();
    EXPECT_FALSE(options->teachMode);
}

TEST_F(Lesson, LeftInTheMiddleBeginsAgain)
{
    ASSERT_TRUE(WalkToTheRing());
    UIManager::Instance().QuitMatch(false, 0); // a call, or the end of the app
    match->world.Run(1.0);
    EXPECT_TRUE(UIManager::Instance().IsCurrent(MenuType::Lobby));
    EXPECT_TRUE(options->teachMode);
    Begin();
    EXPECT_TRUE(WalkToTheRing());
    EXPECT_TRUE(Dash());
}

} // namespace
