#include "engine/data/Library.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Canvas.h"
#include "input/FingerEmulator.h"
#include "input/InputJoyStick.h"
#include "input/PlayerOperation.h"
#include "input/TouchButtons.h"

#include <gtest/gtest.h>

namespace {

// A phone's screen with the stick on the left and the throw button on the right.
struct TouchControls : testing::Test {
    TouchControls()
    {
        world.Get<Screen>().Resize({1136.0f, 640.0f});
        GameObject& canvas = GameObject::Create("canvas");
        canvas.Add<Canvas>().designSize = {1136.0f, 640.0f};
        canvas.Add<UIRect>();
        stick = Widget<InputJoyStick>(canvas, {-400.0f, -150.0f});
        GameObject& ring = GameObject::Create("ring", &stick->gameObject());
        stick->mImgBg = ring.Add<Image>();
        GameObject& knob = GameObject::Create("knob", &ring);
        stick->mImgCenter = knob.Add<Image>();
        throwButton = Widget<InputThrow>(canvas, {400.0f, -150.0f});
        Widget<InputDash>(canvas, {250.0f, -150.0f});
        Frame();
    }
    template <class T>
    T* Widget(GameObject& canvas, Vec2 place)
    {
        GameObject& object = GameObject::Create("widget", &canvas);
        UIRect& rect = object.Add<UIRect>();
        rect.position = place;
        rect.size = {120.0f, 120.0f};
        return &object.Add<T>();
    }
    void Frame() { world.Frame(1.0 / 60.0); }

    World world;
    Touches& touches = world.Get<Touches>();
    InputJoyStick* stick;
    InputThrow* throwButton;
};

const Vec2 OnStick(168.0f, 170.0f), OnThrow(968.0f, 170.0f);

TEST_F(TouchControls, TwoFingersCanMoveAndThrowAtTheSameTime)
{
    touches.Down(1, OnStick + Vec2(20.0f, 10.0f));
    touches.Down(2, OnThrow);
    touches.Move(1, OnStick + Vec2(20.0f + 300.0f, 10.0f));
    Frame();
    EXPECT_FLOAT_EQ(PlayerOperation::StickX(), 1.0f);
    EXPECT_NEAR(PlayerOperation::StickY(), 0.0f, 1e-5f);
    EXPECT_TRUE(PlayerOperation::IsThrowPressed());
    EXPECT_FALSE(PlayerOperation::IsDashPressed());
    touches.Up(2, {600.0f, 600.0f});
    Frame();
    EXPECT_FALSE(PlayerOperation::IsThrowPressed());
    EXPECT_TRUE(PlayerOperation::IsThrowPressedUp());
    EXPECT_FALSE(PlayerOperation::IsThrowPressedUp());
    EXPECT_FLOAT_EQ(PlayerOperation::StickX(), 1.0f);
    touches.Up(1, OnStick);
    Frame();
    EXPECT_EQ(PlayerOperation::StickX(), 0.0f);
}

TEST_F(TouchControls, TheStickBelongsToItsFirstFingerUntilItLifts)
{
    touches.Down(1, OnStick);
    touches.Move(1, OnStick + Vec2(100.0f, 0.0f));
    Frame();
    touches.Down(3, OnStick + Vec2(-40.0f, 0.0f));
    for (int mover : {3, 1}) {
        touches.Move(mover, OnStick + (mover == 1 ? Vec2(110.0f, 0.0f) : Vec2(-40.0f, 90.0f)));
        Frame();
        EXPECT_FLOAT_EQ(PlayerOperation::StickX(), 1.0f);
        EXPECT_NEAR(PlayerOperation::StickY(), 0.0f, 1e-5f);
    }
    touches.Up(1, OnStick);
    touches.Move(3, OnStick + Vec2(-40.0f, 100.0f));
    Frame();
    EXPECT_NEAR(PlayerOperation::StickX(), 0.0f, 1e-5f);
    EXPECT_FLOAT_EQ(PlayerOperation::StickY(), 1.0f);
}

TEST_F(TouchControls, AHeldFingerTakesANewStickButAQuickTapDoesntThrow)
{
    GameObject& controls = *stick->gameObject().Parent();
    Touchable& notice = *Widget<Touchable>(controls, {400.0f, -150.0f});
    notice.onClick.push_back([&] {
        notice.gameObject().SetActive(false);
        stick->gameObject().SetActive(true);
    });
    stick->gameObject().SetActive(false);
    touches.Down(1, OnStick);
    touches.Move(1, OnStick + Vec2(100.0f, 0.0f));
    touches.Down(2, OnThrow);
    touches.Up(2, OnThrow);
    world.Run(0.1);
    EXPECT_FLOAT_EQ(PlayerOperation::StickX(), 1.0f);
    touches.Down(2, OnThrow);
    world.Run(0.3);
    EXPECT_FALSE(PlayerOperation::IsThrowPressed());
    touches.Up(1, OnStick);
    Frame();
    EXPECT_EQ(PlayerOperation::StickX(), 0.0f);
}

TEST_F(TouchControls, AThrowIsReleasedOnlyByLiftingItsOwnFinger)
{
    touches.Down(2, OnThrow);
    touches.Down(3, OnThrow);
    Frame();
    touches.Up(3, OnThrow);
    Frame();
    EXPECT_TRUE(PlayerOperation::IsThrowPressed());
    EXPECT_FALSE(PlayerOperation::IsThrowPressedUp());
    touches.CancelAll();
    Frame();
    EXPECT_FALSE(PlayerOperation::IsThrowPressed());
    EXPECT_FALSE(PlayerOperation::IsThrowPressedUp());
}

TEST_F(TouchControls, TheStickHasADeadZoneAndCanSnapToEightDirections)
{
    touches.Down(1, OnStick);
    touches.Move(1, OnStick + Vec2(0.0f, 5.0f));
    Frame();
    EXPECT_EQ(PlayerOperation::StickY(), 0.0f);

    stick->EnableRotation360Mode = false;
    struct {
        float angle;
        Vec2 stick;
    } table[] = {{0, {1, 0}},    {29, {1, 0}},    {45, {1, 1}},   {61, {0, 1}},   {135, {-1, 1}},
                 {180, {-1, 0}}, {225, {-1, -1}}, {299, {0, -1}}, {315, {1, -1}}, {335, {1, 0}}};
    for (auto& row : table) {
        touches.Move(1, OnStick + Rotated({60.0f, 0.0f}, row.angle));
        Frame();
        EXPECT_EQ(Vec2(PlayerOperation::StickX(), PlayerOperation::StickY()), row.stick) << row.angle;
    }
}

TEST_F(TouchControls, HidingTheControlsEndsAPressButKeepsAnUnreadRelease)
{
    touches.Down(2, OnThrow);
    Frame();
    touches.Up(2, OnThrow);
    touches.Down(3, OnThrow);
    Frame();
    throwButton->gameObject().SetActive(false);
    EXPECT_FALSE(PlayerOperation::IsThrowPressed());
    EXPECT_TRUE(PlayerOperation::IsThrowPressedUp());
}

TEST_F(TouchControls, KeysAreConvertedToTouches)
{
    Library::Add("action", "MoveHorizontal", *Value::FromJson(R"({"number": 0})"));
    Library::Add("action", "Throw", *Value::FromJson(R"({"number": 4})"));
    Library::Add(
        "keymap", "One",
        *Value::FromJson(
            R"({"category": 2, "key": [{"name": "Throw", "code": "K"}, {"name": "MoveHorizontal", "code": "A", "sign": -1}]})"));
    world.Get<FingerEmulator>();
    InputMapping& mapping = world.Get<InputMapping>();
    mapping.KeyChanged(Key::A, true);
    mapping.KeyChanged(Key::K, true);
    Frame();
    Frame();
    EXPECT_FLOAT_EQ(PlayerOperation::StickX(), -1.0f);
    EXPECT_TRUE(PlayerOperation::IsThrowPressed());
    mapping.KeyChanged(Key::K, false);
    mapping.KeyChanged(Key::K, true);
    Frame();
    Frame();
    EXPECT_TRUE(PlayerOperation::IsThrowPressedUp())
        << "the key was released and pressed again within a frame";
    EXPECT_TRUE(PlayerOperation::IsThrowPressed());
    mapping.KeyChanged(Key::K, false);
    mapping.KeyChanged(Key::A, false);
    Frame();
    Frame();
    EXPECT_TRUE(PlayerOperation::IsThrowPressedUp());
    EXPECT_EQ(PlayerOperation::StickX(), 0.0f);
}

} // namespace
