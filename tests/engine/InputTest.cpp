#include "engine/data/Library.h"
#include "engine/input/InputMapping.h"

#include <gtest/gtest.h>

namespace {

struct Input : testing::Test {
    Input() : ready((AddContent(), true)), input(world.Get<InputMapping>()) {}
    static void AddContent()
    {
        Library::Add("action", "Dash", *Value::FromJson(R"({"number": 2})"));
        Library::Add("action", "MoveHorizontal", *Value::FromJson(R"({"number": 0})"));
        Library::Add("keymap", "One",
                     *Value::FromJson(R"({"category": 2, "key": [{"name": "Dash", "code": "Space"},
            {"name": "MoveHorizontal", "code": "A", "sign": -1}, {"name": "MoveHorizontal", "code": "D"}]})"));
        Library::Add(
            "padmap", "Any",
            *Value::FromJson(
                R"({"button": [{"name": "Dash", "is": "South"}], "axis": [{"name": "MoveHorizontal", "is": "LeftX"}]})"));
    }
    void Frame() { world.Frame(1.0 / 60.0); }

    bool ready;
    World world;
    InputMapping& input;
};

TEST_F(Input, AKeyTappedBetweenTwoFramesIsPressedForOneFrame)
{
    InputPlayer& player = *input.Find(0);
    input.KeyChanged(Key::Space, true);
    input.KeyChanged(Key::Space, false);
    Frame();
    EXPECT_TRUE(player.GetButtonDown(2));
    EXPECT_TRUE(player.GetButtonDown("Dash"));
    EXPECT_EQ(input.FirstKeyPressed(), Key::Space);
    Frame();
    EXPECT_FALSE(player.GetButton(2));
    EXPECT_TRUE(player.GetShortPress(2));
    Frame();
    EXPECT_FALSE(player.GetShortPress(2));
    EXPECT_FALSE(input.Find(1)->GetButton(2));
    EXPECT_FALSE(player.GetButton("Nothing"));
}

TEST_F(Input, QuickTapsAllCountAtLowFrameRates)
{
    input.PadConnected(1, "pad", "Pad", false);
    const InputPlayer& player = *input.Find(0);
    for (int tap = 0; tap < 6; ++tap) {
        for (bool isDown : {true, false})
            if (tap % 3 == 0)
                input.PadButtonChanged(1, PadButton::South, isDown);
            else
                input.KeyChanged(Key::Space, isDown);
        world.Frame(0.2);
        EXPECT_TRUE(player.GetButtonDown(2) && player.GetAnyButtonDown()) << tap;
        EXPECT_EQ(player.GetButtonUp(2), tap > 0) << tap;
        EXPECT_EQ(player.GetShortPress(2), tap > 0) << tap;
    }
    Frame();
    input.KeyChanged(Key::Space, true);
    Frame();
    input.PadButtonChanged(1, PadButton::South, true);
    Frame();
    EXPECT_FALSE(player.GetButtonDown(2)) << "the button was already held by the key";
}

TEST_F(Input, ASlowFrameDoesntMakeAShortPressLong)
{
    const auto isShort = [&](int framesDown, double lastFrame) {
        input.KeyChanged(Key::Space, true);
        for (int i = 0; i < framesDown; ++i)
            Frame();
        input.KeyChanged(Key::Space, false);
        world.Frame(lastFrame);
        return input.Find(0)->GetShortPress(2);
    };
    EXPECT_TRUE(isShort(1, 0.5));
    EXPECT_TRUE(isShort(90, 1.0));
    EXPECT_FALSE(isShort(130, 0.02));
}

TEST_F(Input, KeysCanBeReboundAndResetToTheirDefaults)
{
    InputPlayer& player = *input.Find(0);
    player.FindKeyboardMap(2)->elements[0].code = Key::Q;
    input.KeyChanged(Key::Q, true);
    input.KeyChanged(Key::A, true);
    Frame();
    EXPECT_TRUE(player.GetButton(2));
    EXPECT_EQ(player.GetAxis(0), -1.0f);
    EXPECT_FALSE(player.GetButton(0));
    player.FindKeyboardMap(2)->elements[1].code = Key(1 << 30); // invalid, as in a file edited by hand
    Frame();
    EXPECT_EQ(player.GetAxis(0), 0.0f);
    player.LoadDefaultKeyboardMaps();
    Frame();
    EXPECT_FALSE(player.GetButton(2));
}

TEST_F(Input, AStickAtRestIsIgnoredButItCanPointCloseToAnAxis)
{
    input.PadConnected(7, "0300", "Pad", true);
    const InputPlayer& player = *input.Find(0);
    input.PadAxisChanged(7, PadAxis::LeftX, 0.2f);
    Frame();
    EXPECT_EQ(player.GetAxis(0), 0.0f);
    input.PadAxisChanged(7, PadAxis::LeftX, 0.1f);
    input.PadAxisChanged(7, PadAxis::LeftY, 0.95f);
    Frame();
    EXPECT_FLOAT_EQ(player.GetAxis(0), 0.1f);
}

TEST_F(Input, GamepadsCanBeConnectedAndDisconnectedAtAnyTime)
{
    int lost = 0;
    input.onDisconnected = [&](const Pad& pad, InputPlayer& player) { lost = pad.id * 10 + player.id; };
    input.PadConnected(7, "0300", "Pad", true);
    input.PadConnected(8, "0300", "Pad", true);
    input.PadButtonChanged(8, PadButton::South, true);
    input.PadAxisChanged(7, PadAxis::LeftX, 0.6f);
    Frame();
    EXPECT_TRUE(input.Find(1)->GetButtonDown(2));
    EXPECT_TRUE(input.Find(1)->GetAnyButtonDown());
    EXPECT_FLOAT_EQ(input.Find(0)->GetAxis(0), 0.6f);
    EXPECT_TRUE(input.SystemPlayer().GetButton(2));
    EXPECT_TRUE(input.SystemPlayer().GetAnyButtonDown());
    input.PadDisconnected(8);
    input.PadButtonChanged(8, PadButton::South, false);
    Frame();
    EXPECT_EQ(lost, 81);
    EXPECT_FALSE(input.Find(1)->GetButton(2));
}

TEST_F(Input, APadStaysWithItsPlayerWhenACableReplacesBluetooth)
{
    const std::string_view bluetooth = "050000005e040000130b000005050000";
    const std::string_view cable = "030000005e040000120b000001050000";
    input.PadConnected(1, bluetooth, "Pad", true, "1");
    input.PadConnected(2, bluetooth, "Pad", true, "2");
    Frame();
    input.PadConnected(3, cable, "Pad", true); // before the Bluetooth connection ends
    input.PadDisconnected(1);
    EXPECT_EQ(input.Find(0)->pads, std::vector{3});
    EXPECT_TRUE(input.Find(2)->pads.empty());

    input.PadDisconnected(2); // this one changes to its cable the other way round
    EXPECT_EQ(input.Find(0)->pads, std::vector{3}) << "this cable belongs to the first player";
    input.PadConnected(4, cable, "Pad", true);
    EXPECT_EQ(input.Find(1)->pads, std::vector{4});

    input.PadConnected(5, bluetooth, "Pad", true, "5");
    input.PadConnected(6, cable, "Pad", true);
    world.Frame(10.0);
    input.PadDisconnected(5);
    EXPECT_EQ(input.Find(3)->pads, std::vector{6}) << "a friend's pad";

    world.Frame(10.0);
    input.PadConnected(7, cable, "Pad", true);
    input.PadConnected(8, bluetooth, "Pad", true, "8"); // and ends at once, as after a failed pairing
    input.PadDisconnected(8);
    EXPECT_EQ(input.Find(2)->pads, std::vector{7}) << "a cable that was there before";
}

TEST_F(Input, APlayerWhoHasLeftDoesntGetThePadOfAnother)
{
    const std::string_view bluetooth = "050000005e040000130b000005050000";
    const std::string_view cable = "030000005e040000120b000001050000";
    input.PadConnected(1, bluetooth, "Pad", true, "1");
    input.PadConnected(2, bluetooth, "Pad", true, "2");
    input.PadConnected(3, bluetooth, "Pad", true, "3");
    input.PadDisconnected(2); // switched off
    world.Frame(60.0);
    input.PadConnected(4, cable, "Pad", true); // before the Bluetooth connection ends
    input.PadDisconnected(1);
    EXPECT_EQ(input.Find(0)->pads, std::vector{4});
    input.PadDisconnected(3);
    input.PadConnected(5, cable, "Pad", true);
    EXPECT_EQ(input.Find(2)->pads, std::vector{5});
    input.PadConnected(6, bluetooth, "Pad", true, "2");
    EXPECT_EQ(input.Find(1)->pads, std::vector{6});

    input.PadDisconnected(6);
    input.PadDisconnected(4);
    input.PadConnected(7, cable, "Pad", true, "2");
    EXPECT_EQ(input.Find(1)->pads, std::vector{7}) << "the serial number is the same with a cable";
}

TEST_F(Input, OfEqualPadsWithoutSerialNumbersTheLastOneLostReturnsFirst)
{
    for (int id : {1, 2, 3})
        input.PadConnected(id, "0300", "Pad", true);
    input.PadDisconnected(2); // its player leaves
    world.Frame(60.0);
    input.PadDisconnected(3);
    input.PadConnected(4, "0300", "Pad", true);
    EXPECT_EQ(input.Find(2)->pads, std::vector{4});

    input.PadDisconnected(1); // the receiver of both is unplugged
    Frame();
    input.PadDisconnected(4);
    for (int id : {5, 6})
        input.PadConnected(id, "0300", "Pad", true);
    EXPECT_EQ(input.Find(0)->pads, std::vector{5});
    EXPECT_EQ(input.Find(2)->pads, std::vector{6});
}

} // namespace
