#include "engine/device/Phone.h"
#include "engine/data/Log.h"

#include <gmock/gmock.h>

namespace {

class AdvertStand : public Component {};

TEST(Phone, MessagesArriveInOrderBetweenFrames)
{
    World world;
    Phone& phone = world.Get<Phone>();
    AdvertStand& stand = GameObject::Create("RewardADMgr").Add<AdvertStand>();
    std::vector<std::string> heard;
    phone.Register("com.example.Bridge").methods["show"] = [&](const std::vector<PhoneValue>& arguments) {
        phone.Send("RewardADMgr", "OnShown", std::get<std::string>(arguments[0]));
        phone.Send("RewardADMgr", "OnClosed");
        return PhoneValue(true);
    };
    phone.Receive(stand, "OnShown", [&](const std::string& text) {
        heard.push_back("shown " + text);
        phone.Send("RewardADMgr", "OnClosed", "again");
    });
    phone.Receive(stand, "OnClosed", [&](const std::string& text) { heard.push_back("closed " + text); });

    PhoneClass& bridge = *phone.FindClass("com.example.Bridge");
    EXPECT_EQ(bridge.CallStatic("show", {"id", 2, true, PhoneActivity()}), PhoneValue(true));
    EXPECT_TRUE(heard.empty());
    world.Frame(0.01);
    EXPECT_THAT(heard, testing::ElementsAre("shown id", "closed "));
    world.Frame(0.01);
    EXPECT_EQ(heard.back(), "closed again");

    Log::Capture log;
    stand.DestroyNow();
    phone.Send("RewardADMgr", "OnShown");
    world.Frame(0.01);
    EXPECT_EQ(log.Count(Log::Level::Warning), 1);
    EXPECT_THROW(bridge.CallStatic("hide"), std::runtime_error);
    EXPECT_FALSE(phone.FindClass("com.example.Absent"));
}

} // namespace
