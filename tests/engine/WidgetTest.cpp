#include "engine/device/Screen.h"
#include "engine/object/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Clip.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RowList.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"

#include <gtest/gtest.h>

namespace {

struct WidgetTest : testing::Test {
    World world;
    Touches& touches = world.Get<Touches>();
    GameObject& canvas = GameObject::Create("Canvas");

    WidgetTest()
    {
        world.Get<Screen>().Resize({1920.0f, 1080.0f});
        canvas.Add<Canvas>();
        canvas.Add<UIRect>();
    }
    GameObject& Place(GameObject& parent, Vec2 at, Vec2 size)
    {
        GameObject& object = GameObject::Create("Widget", &parent);
        UIRect& rect = object.Add<UIRect>();
        rect.position = at;
        rect.size = size;
        return object;
    }
    void Frame() { world.Frame(1.0 / 60.0); }
    void Down(Vec2 fromMiddle) { touches.Down(1, At(fromMiddle)), Frame(); }
    void Move(Vec2 fromMiddle) { touches.Move(1, At(fromMiddle)), Frame(); }
    void Up(Vec2 fromMiddle) { touches.Up(1, At(fromMiddle)), Frame(); }
    static Vec2 At(Vec2 fromMiddle) { return Vec2(960.0f, 540.0f) + fromMiddle; }
};

struct ListTest : WidgetTest {
    GameObject& window = Place(canvas, {0.0f, 0.0f}, {600.0f, 400.0f});
    ScrollView& view = window.Add<ScrollView>();
    GameObject& content = Place(window, {0.0f, 0.0f}, {600.0f, 0.0f});
    RowList& list = content.Add<RowList>();
    int clicks = 0, fills = 0;

    ListTest()
    {
        window.Add<Clip>();
        UIRect& place = *content.Get<UIRect>();
        place.pivot = {0.5f, 1.0f};
        place.anchorMin = {0.0f, 1.0f};
        place.anchorMax = {1.0f, 1.0f};
        place.size.x = 0.0f;
        view.content = place;
        view.OnEnabled();
        Value row = *Value::FromJson(R"({"components": [{"type": "UIRect"}, {"type": "Button"}]})");
        Template::Add("TestRow", row);
        list.row = "TestRow";
        list.height = 100.0f;
        list.Show(1000, [this](GameObject& object, int index) {
            object.SetName(std::to_string(index));
            ++fills;
            object.Get<Button>()->onClick.assign(1, [this] { ++clicks; });
        });
    }
    std::string TouchableAt(Vec2 at) const
    {
        const Touchable* found = touches.FindAt(At(at));
        return found ? found->gameObject().Name() : "none";
    }
};

} // namespace

TEST_F(ListTest, OnlyVisibleRowsHaveObjects)
{
    EXPECT_LE(content.ChildCount(), 6);
    EXPECT_EQ(TouchableAt({0.0f, 150.0f}), "0");
    EXPECT_EQ(TouchableAt({0.0f, 250.0f}), "none") << "nothing is touched outside the window";
    view.SetPosition(0.0f);
    Frame();
    EXPECT_LE(content.ChildCount(), 6);
    EXPECT_EQ(TouchableAt({0.0f, -150.0f}), "999");
    view.SetPosition(0.5f);
    Frame();
    ASSERT_TRUE(list.FindRow(500));
    EXPECT_TRUE(list.FindRow(500)->IsActive());
    EXPECT_FALSE(list.FindRow(999));
}

TEST_F(ListTest, ADragOnAButtonScrollsAndTheListGlidesOn)
{
    Down({0.0f, 0.0f});
    Up({0.0f, 4.0f});
    EXPECT_EQ(clicks, 1) << "a finger may move a little during a tap";

    Down({0.0f, -100.0f});
    for (float y = -100.0f; y <= 100.0f; y += 20.0f)
        Move({0.0f, y});
    float offset = (1.0f - view.Position()) * view.ScrollRange();
    EXPECT_GT(offset, 120.0f);
    Up({0.0f, 100.0f});
    EXPECT_EQ(clicks, 1) << "a drag is no click";
    world.Run(0.3);
    float later = (1.0f - view.Position()) * view.ScrollRange();
    EXPECT_GT(later, offset + 50.0f);
    world.Run(3.0);
    float rest = view.Position();
    Frame();
    EXPECT_EQ(view.Position(), rest);
}

TEST_F(ListTest, QuickFlicksAllScroll)
{
    for (int flick = 0; flick < 5; ++flick) {
        const float before = view.Position();
        Down({0.0f, -150.0f}); // while the list still glides, on another row than before
        for (float y = -150.0f; y <= 150.0f; y += 75.0f)
            Move({0.0f, y});
        EXPECT_GE((before - view.Position()) * view.ScrollRange(), 250.0f) << flick;
        Up({0.0f, 150.0f});
        world.Run(0.1);
    }
    EXPECT_EQ(clicks, 0);
}

TEST_F(ListTest, AListPulledPastItsEndReturns)
{
    world.clock.SetScale(0.0f); // menus also move while the match is paused
    Down({0.0f, 150.0f});
    for (float y = 150.0f; y >= -150.0f; y -= 30.0f)
        Move({0.0f, y});
    EXPECT_GT(view.Position(), 1.0f);
    Up({0.0f, -150.0f});
    world.Run(1.5);
    EXPECT_FLOAT_EQ(view.Position(), 1.0f);
}

TEST_F(ListTest, TheMouseWheelScrollsTheListUnderThePointer)
{
    touches.Wheel(At({0.0f, 0.0f}), -1.0f);
    world.Run(1.0);
    EXPECT_LT(view.Position(), 1.0f);
    touches.Wheel(At({0.0f, 0.0f}), 9.0f);
    world.Run(1.0);
    EXPECT_NEAR(view.Position(), 1.0f, 1e-4f);
}

TEST_F(WidgetTest, ALayoutArrangesItsChildren)
{
    GameObject& row = Place(canvas, {0.0f, 0.0f}, {600.0f, 100.0f});
    Layout& layout = row.Add<Layout>();
    layout.flow = Flow::Row;
    layout.spacing = {20.0f, 0.0f};
    std::vector<GameObject*> children;
    for (float width : {100.0f, 200.0f, 60.0f})
        children.push_back(&Place(row, {0.0f, 0.0f}, {width, 50.0f}));
    auto left = [&](int i) {
        const UIRect& rect = *children[size_t(i)]->Get<UIRect>();
        return rect.LocalToScreen(rect.LocalArea().low).x - 960.0f;
    };
    Frame();
    EXPECT_FLOAT_EQ(left(0), -200.0f);
    EXPECT_FLOAT_EQ(left(1), -80.0f);
    EXPECT_FLOAT_EQ(left(2), 140.0f);

    children[0]->SetActive(false);
    Frame();
    EXPECT_FLOAT_EQ(left(1), -140.0f) << "the others fill the gap";
    children[2]->Add<LayoutItem>().share = 1.0f;
    layout.Rebuild();
    EXPECT_FLOAT_EQ(left(1), -300.0f);
    EXPECT_FLOAT_EQ(children[2]->Get<UIRect>()->size.x, 380.0f) << "it takes the remaining width";

    layout.flow = Flow::Grid;
    layout.columns = 2;
    layout.align = Align::Left;
    children[0]->SetActive(true);
    layout.Rebuild();
    EXPECT_FLOAT_EQ(left(2), -300.0f) << "the third one begins the second line";
}

TEST_F(WidgetTest, ExactlyOneToggleOfAGroupIsOn)
{
    GameObject& group = Place(canvas, {0.0f, 0.0f}, {600.0f, 100.0f});
    ToggleGroup& choice = group.Add<ToggleGroup>();
    Toggle& first = Place(group, {-200.0f, 0.0f}, {100.0f, 100.0f}).Add<Toggle>();
    Toggle& second = Place(group, {200.0f, 0.0f}, {100.0f, 100.0f}).Add<Toggle>();
    std::vector<int> chosen;
    choice.onChanged = [&](int index) { chosen.push_back(index); };
    Frame();
    EXPECT_TRUE(first.isOn);
    for (Vec2 at : {Vec2(200.0f, 0.0f), Vec2(200.0f, 0.0f), Vec2(-200.0f, 0.0f)}) {
        Down(at);
        Up(at);
    }
    EXPECT_EQ(chosen, (std::vector<int>{1, 0}));
    EXPECT_FALSE(second.isOn);
}

TEST_F(WidgetTest, ASliderFollowsItsFingerAlsoOutsideItsArea)
{
    Slider& slider = Place(canvas, {0.0f, 0.0f}, {400.0f, 100.0f}).Add<Slider>();
    slider.maxValue = 10.0f;
    slider.isWhole = true;
    Down({0.0f, 0.0f});
    EXPECT_EQ(slider.value, 5.0f);
    Move({120.0f, 300.0f});
    EXPECT_EQ(slider.value, 8.0f);
    Up({900.0f, 300.0f});
    EXPECT_TRUE(slider.OnMove(Way::Left));
    EXPECT_EQ(slider.value, 7.0f);
}

TEST_F(ListTest, ScrollsFromASliderWithoutChangingIt)
{
    Slider& slider = Place(content, {0.0f, -100.0f}, {400.0f, 100.0f}).Add<Slider>();
    UIRect& rect = *slider.Get<UIRect>();
    rect.anchorMin = rect.anchorMax = {0.5f, 1.0f};
    Frame();
    const Vec2 middle = rect.LocalToScreen(rect.LocalArea().Middle()) - At({0.0f, 0.0f});
    Down(middle + Vec2(50.0f, 0.0f));
    Move(middle + Vec2(52.0f, 100.0f));
    Up(middle + Vec2(52.0f, 100.0f));
    EXPECT_EQ(slider.value, 0.0f);
    EXPECT_LT(view.Position(), 1.0f);
    view.SetPosition(1.0f);
    world.Run(0.5);
    Down(middle);
    Up(middle);
    EXPECT_EQ(slider.value, 0.5f);
    Down(middle);
    Move(middle + Vec2(100.0f, 0.0f));
    Move(middle + Vec2(100.0f, 300.0f));
    EXPECT_EQ(slider.value, 0.75f);
    EXPECT_EQ(view.Position(), 1.0f);
}

TEST_F(WidgetTest, EachBackspaceDeletesALetterThatCanBeSeen)
{
    TextField& field = Place(canvas, {0.0f, 0.0f}, {400.0f, 100.0f}).Add<TextField>();
    field.BeginEdit();
    TextInput& input = world.Get<TextInput>();
    // Accents, a family of two, a heart with a variation selector.
    input.Type("e\u0302\u0303👨\u200d👧❤\ufe0f");
    Frame();
    for (const char* left : {"e\u0302\u0303👨\u200d👧", "e\u0302\u0303👨\u200d", "e\u0302\u0303", "", ""}) {
        input.Press(Key::Backspace);
        Frame();
        EXPECT_EQ(field.text, left);
    }
}

TEST_F(WidgetTest, KoreanSyllablesStayInFrontOfTheKeysThatFinishThem)
{
    TextField& field = Place(canvas, {0.0f, 0.0f}, {400.0f, 100.0f}).Add<TextField>();
    std::string sent;
    field.onEndEdit = [&](const std::string& text) { // as in the chat
        sent = text;
        field.text.clear();
        field.BeginEdit();
    };
    field.BeginEdit();
    TextInput& input = world.Get<TextInput>();
    const auto compose = [&](std::initializer_list<std::string_view> steps) {
        for (std::string_view letters : steps)
            input.Compose(letters);
    };
    const auto finish = [&](std::string_view syllable) {
        input.Compose("");
        input.Type(syllable);
    };
    const auto space = [&] {
        input.Press(Key::Space);
        input.Type(" ");
    };
    compose({"ㅎ", "하", "한"});
    Frame();
    space();
    finish("한");
    compose({"", ""});
    Frame();
    EXPECT_EQ(field.text, "한 ");

    // In slow frames, SDL reports the keys before letters that were written earlier.
    compose({"ㄱ", "구"});
    Frame();
    space();
    compose({"국"});
    finish("국");
    compose({"", "", "ㅋ"});
    Frame();
    EXPECT_EQ(field.text, "한 국 ");

    space();
    input.Press(Key::Return);
    finish("ㅋ");
    compose({"ㅋ"}); // finished the one before
    finish("ㅋ");
    compose({"", "", "ㅇ", "으", "응"});
    finish("응");
    compose({"", ""});
    Frame();
    EXPECT_EQ(sent, "한 국 ㅋㅋ 응");
    EXPECT_EQ(field.text, "");
}

TEST_F(WidgetTest, ATextFieldCountsLettersNotBytes)
{
    TextField& field = Place(canvas, {0.0f, 0.0f}, {400.0f, 100.0f}).Add<TextField>();
    field.limit = 8;
    std::vector<std::string> ended;
    field.onEndEdit = [&](const std::string& text) { ended.push_back(text); };
    TextInput& input = world.Get<TextInput>();
    EXPECT_FALSE(input.IsOn());
    Down({0.0f, 0.0f});
    Up({0.0f, 0.0f});
    ASSERT_TRUE(input.IsOn());

    input.Compose("ni");
    Frame();
    EXPECT_EQ(field.text, "") << "unfinished letters don't count yet";
    input.Type("你好\n吗\t朋友\x7f");
    input.Type("飞盘大乱斗");
    Frame();
    EXPECT_EQ(field.text, "你好吗朋友飞盘大");
    input.Press(Key::Backspace);
    Frame();
    EXPECT_EQ(field.text, "你好吗朋友飞盘");
    Down({600.0f, 0.0f});
    Up({600.0f, 0.0f});
    EXPECT_FALSE(input.IsOn()) << "a press outside the field ends editing";
    EXPECT_EQ(ended, (std::vector<std::string>{"你好吗朋友飞盘"}));

    field.BeginEdit();
    input.Type("x");
    input.Press(Key::Escape);
    Frame();
    EXPECT_EQ(field.text, "你好吗朋友飞盘") << "Escape discards what was typed";
}

TEST_F(WidgetTest, ADropDownCoversTheMenuUntilAnOptionIsChosen)
{
    Template::Add("TestOption", *Value::FromJson(R"({"components": [{"type": "UIRect",
        "fields": {"size": [200, 100]}}, {"type": "Button"}, {"type": "Text"}]})"));
    DropDown& drop = Place(canvas, {0.0f, 100.0f}, {200.0f, 100.0f}).Add<DropDown>();
    GameObject& list = Place(drop.gameObject(), {0.0f, 0.0f}, {4000.0f, 4000.0f});
    list.Add<Touchable>();
    GameObject& holder = Place(list, {0.0f, -200.0f}, {200.0f, 300.0f});
    holder.Add<Layout>();
    drop.list = list;
    drop.holder = holder;
    drop.option = "TestOption";
    drop.options = {"one", "two", "three"};
    drop.isTerms = false;
    drop.OnEnabled();
    int behind = 0;
    Place(canvas, {0.0f, 0.0f}, {200.0f, 100.0f}).Add<Button>().onClick.push_back([&] { ++behind; });
    auto tap = [this](Vec2 at) { Down(at), Up(at), world.Run(0.3); }; // quicker presses would be ignored

    for (int i = 0; i < 2; ++i) {
        drop.gameObject().SetLocalScale(Vec3(0.66f)); // as when it bounces after a press
        drop.Open();
        EXPECT_FLOAT_EQ(list.Scale().x, 1.0f);
        drop.gameObject().SetLocalScale(Vec3(1.0f));
        drop.Get<UIRect>()->position.y += 50.0f; // as when the window gets another shape
        drop.Get<UIRect>()->UpdatePosition();
        Frame();
        EXPECT_FLOAT_EQ(list.Position().y, drop.gameObject().Position().y);
        drop.Close();
    }

    tap({0.0f, 200.0f});
    ASSERT_TRUE(drop.IsOpen());
    tap({0.0f, 0.0f}); // the second option covers the button
    EXPECT_EQ(drop.chosen, 1);
    EXPECT_FALSE(drop.IsOpen());
    EXPECT_EQ(behind, 0);
    tap({0.0f, 200.0f});
    tap({600.0f, 0.0f});
    EXPECT_FALSE(drop.IsOpen()) << "a press outside the list closes it";
    EXPECT_EQ(drop.chosen, 1);
    tap({0.0f, 0.0f});
    EXPECT_EQ(behind, 1);
}
