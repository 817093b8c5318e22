#include "engine/data/ContentSources.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/object/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selection.h"

#include <gtest/gtest.h>

namespace {

// A menu with functions that content can call. Records the calls.
struct TestMenu : Component, Operable {
    std::string calls;
    void Open() { calls += "open "; }
    void Proceed(int page) { calls += fmt::format("page {} ", page); }
    Sequence Later(const std::string& what)
    {
        calls += what + " ";
        co_await WaitReal(0.1f);
        calls += "later ";
    }
    OPERATIONS(TestMenu, Open, Proceed, Later)
};
COMPONENT(TestMenu)

struct ShrinksWhenPressed : ControlPart {
    void OnPress(bool isDown) override { gameObject().SetLocalScale(Vec3(isDown ? 0.9f : 1.0f)); }
};

constexpr const char* Keys = R"(
action UIHorizontal number=16
action UIVertical number=17
action UISubmit number=18
action UICancel number=19
keymap Menus category=7
    key UIHorizontal code=Left sign=-1
    key UIHorizontal code=Right
    key UIVertical code=Down sign=-1
    key UIVertical code=Up
    key UISubmit code=Return
    key UICancel code=Escape
)";

struct ControlTest : testing::Test {
    static void SetUpTestSuite()
    {
        ContentSources sources;
        sources.ReadText("keys.txt", Keys);
        for (auto& entry : sources.Resolve())
            UseContent(entry.kind, entry.name, entry.content);
    }

    World world;
    Touches& touches = world.Get<Touches>();
    InputMapping& input = world.Get<InputMapping>();
    Selection& selection = world.Get<Selection>();
    GameObject& canvas = GameObject::Create("Canvas");
    TestMenu* menu = nullptr;

    ControlTest()
    {
        world.Get<Screen>().Resize({1920.0f, 1080.0f});
        canvas.Add<Canvas>();
        canvas.Add<UIRect>();
        menu = &canvas.Add<TestMenu>();
        input.Players()[0].isPlaying = true;
        selection.NavigateIn(&canvas);
    }

    Button& Place(std::string_view name, Vec2 at, std::string_view does = "", Value value = {})
    {
        GameObject& object = GameObject::Create(name, &canvas);
        object.Add<UIRect>().position = at;
        Button& button = object.Add<Button>();
        button.does = does;
        button.value = std::move(value);
        return button;
    }
    void Frame() { world.Frame(1.0 / 60.0); }
    void Press(Key key)
    {
        input.KeyChanged(key, true);
        Frame();
        input.KeyChanged(key, false);
        Frame();
    }
    void Tap(Vec2 fromMiddle)
    {
        touches.Down(1, Vec2(960.0f, 540.0f) + fromMiddle);
        Frame();
        touches.Up(1, Vec2(960.0f, 540.0f) + fromMiddle);
        Frame();
    }
    std::string Selected() const { return selection.Selected() ? selection.Selected()->Name() : "none"; }
};

} // namespace

TEST_F(ControlTest, SmallButtonsAlsoReactToTouchesInAMarginAroundThem)
{
    const Button* left = &Place("Left", {0.0f, 0.0f});
    const Button* right = &Place("Right", {112.0f, 0.0f});
    Button& large = Place("Large", {-150.0f, 0.0f});
    large.Get<UIRect>()->size = {180.0f, 180.0f};
    auto at = [&](float x, float y) { return touches.FindAt({960.0f + x, 540.0f + y}); };
    EXPECT_EQ(at(0.0f, 70.0f), left);
    EXPECT_EQ(at(0.0f, 75.0f), nullptr);
    EXPECT_EQ(at(54.0f, 0.0f), left);
    EXPECT_EQ(at(58.0f, 0.0f), right);
    EXPECT_EQ(at(-62.0f, 0.0f), &large);
    EXPECT_EQ(at(-242.0f, 0.0f), nullptr);

    Button& inner = Place("Inner", {-150.0f, 0.0f});
    inner.gameObject().SetParent(&large.gameObject(), Keep::Local);
    inner.Get<UIRect>()->position = {0.0f, 0.0f};
    EXPECT_EQ(at(-150.0f, 60.0f), &inner);
    EXPECT_EQ(at(-150.0f, 80.0f), &large);

    // An element on top of the buttons blocks touches on them and in the margins around them.
    GameObject& cover = GameObject::Create("Cover", &canvas);
    cover.Add<UIRect>().size = {500.0f, 500.0f};
    cover.Add<Touchable>();
    EXPECT_EQ(at(0.0f, 70.0f), cover.Get<Touchable>());
}

TEST_F(ControlTest, AButtonThatShrinksWhenPressedAlsoReactsAtItsEdge)
{
    Button& button = Place("Open", {0.0f, 0.0f}, "Open");
    button.Get<UIRect>()->size = {400.0f, 150.0f};
    button.gameObject().Add<ShrinksWhenPressed>();
    Tap({195.0f, 0.0f});
    Tap({0.0f, -73.0f});
    EXPECT_EQ(menu->calls, "open open ");
}

TEST_F(ControlTest, KeysMoveTheFocusToTheNearestControlInThatDirection)
{
    Place("A", {-300.0f, 0.0f});
    Place("B", {0.0f, 0.0f});
    Place("C", {300.0f, 0.0f}).isInteractable = false;
    Place("D", {0.0f, -300.0f});
    Button& e = Place("E", {300.0f, -300.0f});

    Press(Key::Right);
    EXPECT_EQ(Selected(), "A") << "the first key only shows where the focus is";
    Press(Key::Right);
    EXPECT_EQ(Selected(), "B");
    Press(Key::Down);
    EXPECT_EQ(Selected(), "D");
    Press(Key::Right);
    EXPECT_EQ(Selected(), "E");
    Press(Key::Right);
    EXPECT_EQ(Selected(), "E") << "there is nothing further right";
    Press(Key::Up);
    EXPECT_EQ(Selected(), "B") << "disabled controls are skipped";
    Press(Key::Down);
    Place("F", {-300.0f, -304.0f});
    Press(Key::Down);
    EXPECT_EQ(Selected(), "D") << "a control beside it isn't below it";

    selection.Select(&e.gameObject());
    e.navigation = Navigation::Vertical;
    Press(Key::Left);
    EXPECT_EQ(Selected(), "E");
    e.left = canvas.Find("A")->Get<Control>();
    Press(Key::Left);
    EXPECT_EQ(Selected(), "A") << "an explicit link has priority";
}

TEST_F(ControlTest, KeysNavigateOnlyForActivePlayersInTheCurrentMenu)
{
    Place("A", {-300.0f, 0.0f});
    Place("B", {0.0f, 0.0f});
    Press(Key::Right);
    input.Players()[0].isPlaying = false;
    Press(Key::Right);
    EXPECT_EQ(Selected(), "A");
    input.Players()[0].isPlaying = true;
    Selection::Hold first = selection.HoldKeys(canvas), second = selection.HoldKeys(canvas);
    first.reset();
    Press(Key::Right);
    EXPECT_EQ(Selected(), "A");
    EXPECT_FALSE(selection.WasPressed("UICancel"));
    selection.NavigateIn(&GameObject::Create("Gift", canvas.Parent()));
    EXPECT_TRUE(selection.AcceptsKeys()) << "a menu above a waiting one receives keys";
    selection.NavigateIn(&canvas);
    EXPECT_FALSE(selection.AcceptsKeys());
    second.reset();
    selection.NavigateIn(nullptr);
    Press(Key::Right);
    EXPECT_EQ(Selected(), "A");
}

TEST_F(ControlTest, AnArrowKeyHeldSinceBeforeAMenuOpenedDoesntNavigateIt)
{
    Button& first = Place("First", {0.0f, 0.0f});
    Place("Second", {0.0f, -300.0f});
    std::vector<InputPlayer>& people = input.Players();
    people[1].EnableKeyboardMaps(7);
    // The player holds the arrow key before the menu opens, but may control menus only afterwards.
    for (size_t holder : {0, 1}) {
        selection.NavigateIn(nullptr);
        people[0].hasKeyboard = holder == 0;
        people[1].hasKeyboard = holder == 1;
        input.KeyChanged(Key::Down, true);
        world.Run(1.0);
        selection.NavigateIn(&canvas);
        selection.Select(&first.gameObject());
        Frame();
        people[0].isPlaying = holder == 0;
        people[1].isPlaying = holder == 1;
        world.Run(1.0);
        EXPECT_EQ(Selected(), "First");
        input.KeyChanged(Key::Down, false);
        Frame();
        Press(Key::Down);
        EXPECT_EQ(Selected(), "Second");
    }
}

TEST_F(ControlTest, APressOfHalfASecondMovesTheFocusOnce)
{
    const Button& top = Place("0", {0.0f, 0.0f});
    for (int below = 1; below < 9; ++below)
        Place(std::to_string(below), {0.0f, -50.0f * float(below)});
    Press(Key::Down); // only shows the focus
    for (auto [seconds, moves] : {std::pair{0.5, 1}, {0.7, 2}}) {
        selection.Select(&top.gameObject(), By::Keys);
        input.KeyChanged(Key::Down, true);
        world.Run(seconds);
        input.KeyChanged(Key::Down, false);
        Frame();
        EXPECT_EQ(Selected(), std::to_string(moves)) << seconds;
    }
}

TEST_F(ControlTest, ASubmitPressAlsoCountsTogetherWithAnArrowKey)
{
    for (bool isArrowDown : {true, false}) {
        input.KeyChanged(Key::Up, !isArrowDown);
        world.Run(1.0);
        input.KeyChanged(Key::Up, isArrowDown);
        Press(Key::Return);
        Place("New", {0.0f, 0.0f});
        EXPECT_TRUE(touches.HasScreenChanged()) << isArrowDown;
    }
}

TEST_F(ControlTest, PressingTheFocusedButtonCountsEvenIfTheMenuJustChanged)
{
    Button& add = Place("Add", {0.0f, 0.0f}, "Open");
    selection.Select(&add.gameObject());
    add.onClick.push_back([&] { Place("Added", {500.0f, 0.0f}); });
    Tap({0.0f, 0.0f});
    Press(Key::Return); // only makes the focus visible
    Press(Key::Return);
    EXPECT_EQ(menu->calls, "open open ");
}

TEST_F(ControlTest, ANewMenuShowsAFocusOnlyToPlayersWhoUseKeys)
{
    Button& a = Place("A", {-300.0f, 0.0f});
    Button& b = Place("B", {0.0f, 0.0f});
    GameObject& ring = GameObject::Create("Ring", &b.gameObject());
    ring.SetActive(false);
    b.focusRing = ring;

    Press(Key::Right);
    selection.SelectFirst(&b.gameObject());
    EXPECT_EQ(Selected(), "B");
    EXPECT_TRUE(ring.IsActive());
    Tap({0.0f, 0.0f});
    EXPECT_EQ(Selected(), "B");
    EXPECT_FALSE(ring.IsActive()) << "a touch hides the focus ring";
    selection.SelectFirst(&a.gameObject());
    EXPECT_EQ(Selected(), "none");

    selection.NavigateIn(nullptr); // a match, in which key presses also arrive as touches
    touches.Down(1000, Vec2(0.0f));
    Press(Key::Right);
    selection.NavigateIn(&canvas);
    selection.SelectFirst(&a.gameObject());
    EXPECT_EQ(Selected(), "A") << "players who used keys in the match also use them in menus";
}

TEST_F(ControlTest, TheFirstKeyAfterATouchSelectsWhatTheMenuPrefers)
{
    Button& a = Place("A", {-300.0f, 0.0f});
    Button& b = Place("B", {0.0f, 0.0f});
    selection.first = a.gameObject();
    const auto pressAfterTouch = [&] {
        Tap({-300.0f, 0.0f});
        selection.SelectFirst(&b.gameObject());
        EXPECT_EQ(Selected(), "none");
        Press(Key::Right);
        return Selected();
    };
    EXPECT_EQ(pressAfterTouch(), "B");
    b.navigation = Navigation::None;
    EXPECT_EQ(pressAfterTouch(), "A");
    b.navigation = Navigation::Automatic;
    b.gameObject().SetActive(false);
    EXPECT_EQ(pressAfterTouch(), "A");
}

TEST_F(ControlTest, OnlyAKeyMovesTheFocusToAControlThatNobodyHasNamed)
{
    Button& a = Place("A", {-300.0f, 0.0f}, "Open");
    Button& b = Place("B", {0.0f, 0.0f}, "Open");
    Press(Key::Right);
    b.gameObject().SetActive(false);
    selection.SelectFirst(&b.gameObject());
    EXPECT_EQ(Selected(), "none");
    Press(Key::Return);
    EXPECT_EQ(Selected(), "A");
    b.gameObject().SetActive(true);
    selection.first = b.gameObject();
    a.gameObject().SetActive(false);
    world.Run(1.0);
    Press(Key::Return);
    EXPECT_EQ(Selected(), "B");
    EXPECT_EQ(menu->calls, "") << "a key that shows the focus must not press the button";
    Press(Key::Return);
    EXPECT_EQ(menu->calls, "") << "a second press must not use it before players have seen it";
    world.Run(0.3);
    Press(Key::Return);
    EXPECT_EQ(menu->calls, "open ");
}

TEST_F(ControlTest, AButtonCallsAnOperationOfItsMenu)
{
    Place("A", {-300.0f, 0.0f}, "Open");
    Place("B", {0.0f, 0.0f}, "Proceed", 2);
    Button& c = Place("C", {300.0f, 0.0f}, "Later", "now");
    int clicks = 0;
    c.onClick.push_back([&] { ++clicks; });

    Tap({-300.0f, 0.0f});
    Tap({0.0f, 0.0f});
    Tap({300.0f, 0.0f});
    world.Run(0.2);
    EXPECT_EQ(menu->calls, "open page 2 now later ");
    EXPECT_EQ(clicks, 1);

    c.isInteractable = false;
    Tap({300.0f, 0.0f});
    EXPECT_EQ(clicks, 1);
    c.isInteractable = true;
    Press(Key::Left);
    Press(Key::Return);
    EXPECT_EQ(clicks, 2);
}

TEST(Operations, TheBuilderReportsUnknownOperations)
{
    auto errorOf = [](std::string_view button) {
        ContentSources sources;
        sources.ReadText("menu.txt",
                         fmt::format("template Screen\n    TestMenu\n    - Play\n        {}\n", button));
        sources.Resolve();
        return sources.errors.empty() ? std::string() : sources.errors.front().ToText();
    };
    EXPECT_EQ(errorOf("Button does=Proceed value=2"), "");
    EXPECT_EQ(errorOf("Button does=Procede"), "menu.txt:4: TestMenu has no operation Procede");
    EXPECT_EQ(errorOf("Button does=Proceed value=far"), "menu.txt:4: Proceed can't take \"far\"");
}

TEST(Operations, TheBuilderReportsMissingTranslations)
{
    ContentSources sources;
    sources.ReadText("menu.txt", "language English\n    play=\"Play\"\nlanguage Chinese\n    back=\"返回\"\n"
                                 "template Word\n    LocalizedText term=play\n");
    sources.Resolve();
    ASSERT_FALSE(sources.errors.empty());
    EXPECT_EQ(sources.errors.back().ToText(), "menu.txt:6: Chinese has no text for play");
}
