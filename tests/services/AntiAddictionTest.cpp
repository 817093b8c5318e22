#include "engine/data/Log.h"
#include "engine/device/Phone.h"
#include "services/VOLPAntiAddiction.h"

#include <gtest/gtest.h>

TEST(AntiAddiction, StartsOnlyIfConfiguredAndItsFailureIsOnlyLogged)
{
    enum class Bridge { Absent, Works, Throws };
    struct Case {
        bool isOpen;
        Bridge bridge;
        bool isStarted, isFailureLogged;
    };
    for (const Case& c :
         {Case{false, Bridge::Works, false, false}, Case{true, Bridge::Works, true, false},
          Case{true, Bridge::Absent, false, false}, Case{true, Bridge::Throws, false, true}}) {
        World world;
        Log::Capture log;
        std::vector<PhoneValue> received;
        if (c.bridge != Bridge::Absent) {
            PhoneClass& bridge = world.Get<Phone>().Register("com.qorvane.myapplication.VOLPAntiAddiction");
            bridge.methods["init"] = [&](auto& arguments) {
                if (c.bridge == Bridge::Throws)
                    throw std::runtime_error("no store here");
                received = arguments;
                return PhoneValue();
            };
        }
        SDKConfig::ins = {c.isOpen, "31415"};
        GameObject::Create("Store").Add<VOLPAntiAddiction>();
        SDKConfig::ins = {};
        const std::vector<PhoneValue> expected = {std::string("31415"), PhoneActivity()};
        EXPECT_EQ(received, c.isStarted ? expected : std::vector<PhoneValue>());
        EXPECT_EQ(log.Contains("-/-失败-:no store here"), c.isFailureLogged);
    }
}
