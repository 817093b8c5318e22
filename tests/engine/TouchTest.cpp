#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selection.h"

#include <gtest/gtest.h>

namespace {

struct Button : Touchable {
    std::string events;
    Vec2 lastMove{0.0f};
    void OnTouchDown(const Touch&) override { events += "down "; }
    void OnTouchDrag(const Touch& touch) override
    {
        events += "drag ";
        lastMove = touch.moved;
    }
    void OnTouchUp(const Touch&) override { events += "up "; }
    void OnTouchClick(const Touch&) override { events += "click "; }
    void OnTouchEnter(const Touch&) override { events += "enter "; }
    void OnTouchLeave(const Touch&) override { events += "leave "; }
};

struct TouchTest : testing::Test {
    World world;
    Touches& touches = world.Get<Touches>();
    GameObject& canvas = GameObject::Create("Canvas");
    Button* left = nullptr;
    Button* right = nullptr;

    TouchTest()
    {
        canvas.Add<Canvas>();
        canvas.Add<UIRect>();
        left = &Place("Left", {0.0f, 0.0f});
        right = &Place("Right", {1.0f, 0.0f});
    }
    Button& Place(std::string_view name, Vec2 corner)
    {
        GameObject& object = GameObject::Create(name, &canvas);
        UIRect& rect = object.Add<UIRect>();
        rect.SetAnchor(corner);
        rect.pivot = corner;
        rect.size = {300.0f, 300.0f};
        return object.Add<Button>();
    }
    void Frame() { world.Frame(1.0 / 60.0); }
};

} // namespace

TEST_F(TouchTest, EachFingerBelongsToTheWidgetItPressed)
{
    touches.Down(1, {50, 50});
    touches.Down(2, {1250, 50});
    Frame();
    touches.Move(1, {1240, 60}); // onto the other button
    Frame();
    EXPECT_EQ(left->lastMove, Vec2(1190, 10));
    touches.Up(1, {1240, 60});
    touches.Up(2, {1250, 50});
    Frame();
    EXPECT_EQ(left->events, "enter down leave drag up ");
    EXPECT_EQ(right->events, "enter down enter leave up click leave ");
    EXPECT_TRUE(touches.Held().empty());
}

TEST_F(TouchTest, TheShortestTapLastsAFrame)
{
    touches.Down(1, {50, 50});
    touches.Up(1, {50, 50});
    Frame();
    EXPECT_EQ(left->events, "enter down ");
    Frame();
    EXPECT_EQ(left->events, "enter down up click leave ");
}

TEST_F(TouchTest, AQuickSecondTapIgnoresAWidgetThatHasJustAppeared)
{
    left->onClick.push_back([&] { left->gameObject().SetActive(false); });
    Button& next = Place("Next", {0.0f, 0.0f});
    next.gameObject().SetSiblingIndex(0); // below `left`
    const auto tap = [&](double frame) {
        touches.Down(1, {50, 50});
        touches.Up(1, {50, 50});
        world.Frame(frame);
        Frame();
    };
    struct {
        const char* what;
        double wait, frame;
        bool isAccepted;
    } const cases[]{{"at once", 0.0, 1.0 / 60.0, false},
                    {"a little later", 0.2, 1.0 / 60.0, false},
                    {"during a frame of 0.8 s, so the player hasn't seen the change", 0.0, 0.8, false},
                    {"after the player has seen the change", 0.3, 1.0 / 60.0, true}};
    for (const auto& each : cases) {
        left->gameObject().SetActive(true);
        world.Run(1.0);
        next.events.clear();
        tap(1.0 / 60.0);
        world.Run(each.wait);
        tap(each.frame);
        EXPECT_EQ(next.events.find("click") != std::string::npos, each.isAccepted) << each.what;
    }
}

TEST_F(TouchTest, AQuickTapOnAnEmptyPlaceIgnoresAWidgetThatAppearsThere)
{
    Button& next = Place("Next", {0.5f, 0.5f});
    for (bool areOthersThere : {true, false}) { // false: the screen is empty, as between two menus
        left->gameObject().SetActive(areOthersThere);
        right->gameObject().SetActive(areOthersThere);
        for (bool isThere : {false, true}) {
            next.gameObject().SetActive(isThere);
            touches.Down(1, {640, 360});
            touches.Up(1, {640, 360});
            world.Run(0.1);
        }
        EXPECT_EQ(next.events.find("down"), std::string::npos) << areOthersThere;
        world.Run(1.0);
    }
}

TEST_F(TouchTest, QuickTapsOnAnUnchangedWidgetAllCount)
{
    int taps = 0;
    left->onClick.push_back([&] {
        ++taps;
        right->gameObject().SetActive(taps % 2 == 0);
    });
    for (int i = 0; i < 5; ++i) {
        touches.Down(i, {50, 50});
        touches.Up(i, {50, 50});
        Frame();
        Frame();
    }
    EXPECT_EQ(taps, 5);
}

TEST_F(TouchTest, WidgetsScaledToZeroReceiveNoTouches)
{
    right->Get<UIRect>()->pivot = Vec2(0.5f);
    right->gameObject().SetLocalScale(Vec3(0.0f));
    EXPECT_EQ(touches.FindAt({50, 50}), left);
    EXPECT_EQ(touches.FindAt({640, 360}), nullptr);
}

TEST_F(TouchTest, AllTouchesEndWhenTheWindowLosesTheFocus)
{
    touches.Down(1, {50, 50});
    Frame();
    touches.Down(2, {1250, 50});
    touches.CancelAll();
    Frame();
    Frame();
    EXPECT_TRUE(touches.Held().empty());
    EXPECT_EQ(left->events, "enter down leave up ");
}

TEST_F(TouchTest, AnchorsWorkOnAllScreenSizes)
{
    for (Vec2 size : {Vec2(1024, 768), Vec2(2520, 1080), Vec2(640, 360)}) {
        world.Get<Screen>().Resize(size);
        EXPECT_EQ(touches.FindAt({1.0f, 1.0f}), left);
        EXPECT_EQ(touches.FindAt({size.x - 2.0f, 1.0f}), right);
        EXPECT_EQ(touches.FindAt(size * 0.5f), nullptr);
    }
}

TEST_F(TouchTest, ReparentingKeepsTheScreenPositionOrTheAnchorOffset)
{
    GameObject& object = left->gameObject();
    UIRect& rect = *object.Get<UIRect>();
    rect.UpdatePosition();
    right->Get<UIRect>()->UpdatePosition();
    Vec2 seen = rect.LocalToScreen(Vec2(0.0f));
    object.SetParent(&right->gameObject());
    EXPECT_NEAR(glm::distance(rect.LocalToScreen(Vec2(0.0f)), seen), 0.0f, 0.1f);

    rect.position = {5.0f, 5.0f};
    rect.UpdatePosition();
    object.SetParent(&canvas, Keep::Local);
    EXPECT_EQ(rect.LocalToScreen({0.0f, 0.0f}), canvas.Get<Canvas>()->CanvasToScreen(Vec2(-955.0f, -535.0f)));
}

TEST_F(TouchTest, InactiveWidgetsReceiveNoTouches)
{
    left->gameObject().SetActive(false);
    canvas.Get<Canvas>()->SetEnabled(true);
    touches.Down(1, {50, 50});
    Frame();
    EXPECT_EQ(left->events, "");
    canvas.Get<Canvas>()->SetEnabled(false);
    EXPECT_EQ(touches.FindAt({1250, 50}), nullptr);
}

TEST(Camera, ConvertsBetweenWorldAndScreenPositions)
{
    World world;
    GameObject& object = GameObject::Create("Camera");
    Camera& camera = object.Add<Camera>();
    object.SetPosition({3.0f, -50.0f, -80.0f});
    camera.LookAt({3.0f, 0.0f, 0.0f});
    Vec3 middle = camera.WorldToScreen({3.0f, 0.0f, 0.0f});
    EXPECT_NEAR(middle.x, 640.0f, 0.01f);
    EXPECT_NEAR(middle.y, 360.0f, 0.01f);
    EXPECT_GT(camera.WorldToScreen({4.0f, 0.0f, 0.0f}).x, middle.x); // x grows to the right
    EXPECT_GT(camera.WorldToScreen({3.0f, 1.0f, 0.0f}).y, middle.y); // y grows upwards
    Vec3 point(7.0f, 4.0f, 0.0f);
    Vec3 back = camera.ScreenToWorld(Flat(camera.WorldToScreen(point)));
    EXPECT_NEAR(glm::distance(back, point), 0.0f, 0.01f);

    Vec4 clip = camera.Matrix() * Vec4(point, 1.0f);
    Vec3 seen = camera.WorldToViewport(point);
    EXPECT_NEAR(clip.x / clip.w * 0.5f + 0.5f, seen.x, 1e-4f);
    EXPECT_NEAR(clip.y / clip.w * 0.5f + 0.5f, seen.y, 1e-4f);
    EXPECT_LT(std::abs(clip.z / clip.w), 1.0f);
}
