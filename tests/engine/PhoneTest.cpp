#include "engine/device/Phone.h"
#include "engine/data/Log.h"

#include <gmock/gmock.h>

namespace {

class AdvertManager : public Component {};

TEST(Phone, MessagesArriveInOrderBetweenFrames)
{
    World world;
    Phone& phone = world.Get<Phone>();
    AdvertManager& manager = GameObject::Create("RewardADMgr").Add<AdvertManager>();
    std::vector<std::string> received;
    phone.Register("com.example.Bridge").methods["show"] = [&](const std::vector<PhoneValue>& arguments) {
        phone.Send("RewardADMgr", "OnShown", std::get<std::string>(arguments[0]));
        phone.Send("RewardADMgr", "OnClosed");
        return PhoneValue(true);
    };
    phone.Receive(manager, "OnShown", [&](const std::string& text) {
        received.push_back("shown " + text);
        phone.Send("RewardADMgr", "OnClosed", "again");
    });
    phone.Receive(manager, "OnClosed",
                  [&](const std::string& text) { received.push_back("closed " + text); });

    PhoneClass& bridge = *phone.FindClass("com.example.Bridge");
    EXPECT_EQ(bridge.CallStatic("show", {"id", 2, true, PhoneActivity()}), PhoneValue(true));
    EXPECT_TRUE(received.empty());
    world.Frame(0.01);
    EXPECT_THAT(received, testing::ElementsAre("shown id", "closed "));
    world.Frame(0.01);
    EXPECT_EQ(received.back(), "closed again");

    Log::Capture log;
    manager.DestroyNow();
    phone.Send("RewardADMgr", "OnShown");
    world.Frame(0.01);
    EXPECT_EQ(log.Count(Log::Level::Warning), 1);
    EXPECT_THROW(bridge.CallStatic("hide"), std::runtime_error);
    EXPECT_FALSE(phone.FindClass("com.example.Absent"));
}

} // namespace
