// The lesson at the first start, and what can interrupt it.
#include "app/MatchRunner.h"
#include "arena/Switch.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "tests/Content.h"
#include "tests/play/Newcomer.h"
#include "tests/play/Tries.h"
#include "ui/framework/MenuType.h"

namespace {

using FightButton = Newcomer::FightButton;
using enum Person::By;

struct Lesson : testing::Test {
    Person::By by = Finger;
    std::unique_ptr<MatchRunner> match;
    std::optional<Newcomer> newcomer;
    GameOptions* options = nullptr;
    GameOptions before;

    void SetUp() override
    {
        UseGameContent();
        match = std::make_unique<MatchRunner>();
        options = &SettingsManager::Instance().GameOptions;
        before = std::exchange(*options, GameOptions());
        newcomer.emplace(match->world, by, 1, [this] { match->Frame(); });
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
        ASSERT_TRUE(newcomer->Until([&] { return options->teachIndex == 3; }, 30.0));
    }
    Player& Me() { return match->Game().getMyPlayer(); }

    // Follows the lesson until it reaches `step`, or its end for 7. Returns false if that takes too long.
    bool DoAsShownUntil(int step, double seconds = 30.0)
    {
        const auto isThere = [&] { return step == 7 ? !options->teachMode : options->teachIndex == step; };
        for (const double end = match->world.clock.real + seconds; match->world.clock.real < end;) {
            if (isThere())
                return true;
            newcomer->DoAsShown();
        }
        return isThere();
    }
};
struct LessonByDevice : Lesson, testing::WithParamInterface<Person::By> {
    LessonByDevice() { by = GetParam(); }
};

TEST_P(LessonByDevice, ShowsTheControlsOneByOneAndRunsOnlyOnce)
{
    const InputCancasRoot& touch = *InputCancasRoot::Instance();
    EXPECT_TRUE(touch.Joystick->IsActive() && touch.Finger->IsActive());
    EXPECT_FALSE(touch.Dash->IsActive() || touch.Throw->IsActive() || touch.btnPause->IsActive());
    EXPECT_FALSE(newcomer->Until([&] { return options->teachIndex != 3; }, 20.0))
        << "the lesson must not continue without input";

    ASSERT_TRUE(DoAsShownUntil(6));
    EXPECT_TRUE(touch.Dash->IsActive() && touch.Jump->IsActive());
    EXPECT_FALSE(touch.Joystick->IsActive());
    ASSERT_TRUE(DoAsShownUntil(7, 3.0));
    EXPECT_TRUE(touch.Throw->IsActive() && touch.Joystick->IsActive());

    // The player must still hit the lever that opens their booth, however long they have read the
    // instructions.
    ASSERT_TRUE(newcomer->Until([] { return UIManager::Instance().IsCurrent(MenuType::Instructions); }, 3.0));
    newcomer->Wait(15.0);
    newcomer->DoAsShown();
    ASSERT_TRUE(newcomer->Until([&] { return newcomer->IsPlaying(); }, 1.0));
    const Switch* lever = nullptr;
    for (const Switch* each : match->world.FindAll<Switch>())
        if (!lever || glm::distance(each->Position2D(), Me().Position2D()) <
                          glm::distance(lever->Position2D(), Me().Position2D()))
            lever = each;
    const auto isNear = [&] { return glm::distance(lever->Position2D(), Me().Position2D()) < 1.8f; };
    for (int frame = 0; frame < 300 && !isNear(); ++frame) {
        newcomer->Walk(Normalized(lever->Position2D() - Me().Position2D()));
        match->Frame();
    }
    newcomer->Walk(Vec2(0.0f));
    EXPECT_TRUE(touch.teachAttack->IsActive()) << "the button for the hit must be pointed out";
    EXPECT_GT(touch.Attack->Get<CanvasGroup>()->alpha, 0.0f);
    newcomer->Press(FightButton::Swing);
    EXPECT_TRUE(newcomer->Until([&] { return Me().hasCompletedTutorial; }, 0.5));
    newcomer->Wait(0.1);
    EXPECT_FALSE(touch.teachAttack->IsActive());

    *options = {};
    SettingsManager::Instance().LoadOptions();
    EXPECT_FALSE(options->teachMode);
}

TEST_F(Lesson, ContinuesWhereverThePlayerStandsInTheRing)
{
    for (Vec2 way : {Vec2(0.0f, -1.0f), Vec2(-1.0f, 0.0f)}) { // along the door, into the corner
        newcomer->Walk(way);
        newcomer->Wait(2.0);
    }
    newcomer->Walk(Vec2(0.0f));
    EXPECT_EQ(options->teachIndex, 6);
}

// Interrupts the lesson in a random frame.
TEST_P(LessonByDevice, ContinuesAfterInterruptions)
{
    UIManager& ui = UIManager::Instance();
    InputMapping& input = match->world.Get<InputMapping>();
    const auto tap = [&](Key key) {
        for (bool isDown : {true, false}) {
            input.KeyChanged(key, isDown);
            match->Frame();
        }
    };
    const std::pair<const char*, std::function<void()>> interruptions[]{
        {"a pause", [&] { ui.Pause(nullptr); }},
        {"a notice", [&] { ui.ShowTips("The server is away"); }},
        {"a short notice", [&] { ui.ShowToast(ToastType::Tips2, "Hello", 1.0f); }},
        {"another pad", [&] { input.PadConnected(2, "other", "Another pad", false); }},
        {"the key for the controls", [&] { tap(Key::I); }},
        {"another app",
         [&] {
             match->world.Get<Screen>().TellBackground(true);
             match->world.Frame(20.0);
             match->world.Get<Screen>().TellBackground(false);
         }},
    };
    for (int round = 0; round < Setting("TRIES", 12); ++round) {
        const auto& [name, interrupt] = interruptions[size_t(round) % std::size(interruptions)];
        SCOPED_TRACE(fmt::format("Round {}, {}", round, name));
        if (round > 0) {
            ui.QuitMatch(false, 0);
            match->world.Run(0.5);
            *options = {};
            Begin();
        }
        const int frames = newcomer->random.Range(0, 200);
        for (const uint64_t end = match->world.clock.frame + uint64_t(frames);
             match->world.clock.frame < end;)
            newcomer->DoAsShown();
        interrupt();
        newcomer->Wait(newcomer->random.Range(0.0f, 0.5f));
        ASSERT_TRUE(DoAsShownUntil(7, 60.0));
        ASSERT_EQ(newcomer->ReachWholeMatch(), "");
        input.PadDisconnected(2);
    }
}
INSTANTIATE_TEST_SUITE_P(, LessonByDevice, testing::Values(Finger, Keys, Pad),
                         [](auto& by) { return std::string(NameOf(by.param)); });

TEST_F(Lesson, RestartsIfItWasLeftAndOtherMatchesHaveAllControls)
{
    for (int step : {3, 6}) {
        ASSERT_TRUE(DoAsShownUntil(step));
        UIManager::Instance().QuitMatch(false, 0); // before its end, as when the app is closed
        match->world.Run(1.0);
        EXPECT_TRUE(UIManager::Instance().IsCurrent(MenuType::Lobby));
        EXPECT_TRUE(options->teachMode);
        MatchPlan plan;
        plan.hasHuman = true;
        plan.includeTutorial = false; // the end of the tutorial level would show all controls
        plan.menus = MatchPlan::Menus::manual;
        options->showArrow = true; // as if the lesson had been left near its end
        match->Begin(plan);
        ASSERT_EQ(newcomer->ReachWholeMatch(), "");
        EXPECT_FALSE(UIManager::Instance().IsOverlayMenu(UIManager::Instance().FindMenu(MenuType::Arrow)));
        match->Leave();
        options->teachMode = true;
        options->teachIndex = -step; // a value that the lesson never stores
        Begin();
    }
    EXPECT_TRUE(DoAsShownUntil(7));
}

TEST_F(Lesson, HeldStickHasNoEffectWhileTheDashIsTaught)
{
    Touches& touches = match->world.Get<Touches>();
    const Vec2 stick = MiddleOf(*InputCancasRoot::Instance()->Joystick->Find("Ring"));
    const auto tremble = [&](Vec2 way) {
        touches.Move(1, stick + way * 80.0f + newcomer->random.Range(-2.0f, 2.0f));
        match->Frame();
    };
    touches.Down(1, stick);
    for (int frame = 0; frame < 600 && options->teachIndex == 3; ++frame)
        tremble(Normalized(SpawnArea::OfFirstPlayer().center->Position2D() - Me().Position2D()));
    ASSERT_EQ(options->teachIndex, 6);
    for (int frame = 0; frame < 120; ++frame)
        tremble({-1.0f, 0.0f});
    newcomer->Hold(FightButton::Dash, true);
    for (int frame = 0; frame < 120 && options->teachMode; ++frame)
        tremble({-1.0f, 0.0f});
    EXPECT_FALSE(options->teachMode);
}

TEST_F(Lesson, MovesThePlayerBackAfterADashInTheWrongDirection)
{
    ASSERT_TRUE(DoAsShownUntil(6));
    newcomer->Wait(0.3);
    for (int turn = 0; turn < 3; ++turn) {
        Me().setLastInputMove({-1.0f, 0.0f});
        newcomer->Press(FightButton::Dash);
        newcomer->Wait(1.5);
    }
    EXPECT_TRUE(options->teachMode);
    EXPECT_TRUE(DoAsShownUntil(7, 3.0));
}

} // namespace
