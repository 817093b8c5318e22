#include "services/adverts/SimulatedAdverts.h"

#include "engine/device/Phone.h"
#include "engine/device/Screen.h"
#include "engine/object/Template.h"
#include "tests/Content.h"
#include "tests/play/Viewer.h"

namespace {

struct SimulatedAdvertsTest : testing::Test {
    SimulatedAdvertsTest() { UseGameContent(); }

    World world;
    Log::Capture log;
    Viewer viewer{world};
    ADMgr& registry = GameObject::Create("Adverts").Add<ADMgr>();
};

TEST_F(SimulatedAdvertsTest, SecondNetworkShowsAnAdvertIfTheFirstHasNone)
{
    PhoneClass& first = *world.Get<Phone>().FindClass("com.qorvane.csjsdk.CSJAdBridge");
    const PhoneClass working = first;
    const PhoneClass::Method fails = [&](auto&) {
        world.Get<Phone>().Send("CSJRewardADMgr", "TTADLoadFail", "20001");
        return PhoneValue();
    };
    const PhoneClass::Method throws = [](auto&) -> PhoneValue { throw std::runtime_error("out of order"); };
    const PhoneClass::Method keepsSilent = [](auto&) { return PhoneValue(); };

    registry.InitSDK(R"({"CSJRewardADMgr":{},"GDTRewardADMgr":{}})");
    ConfigDyncmicClient::ins.OrderADReward = {"CSJ", "GDT"};
    int earned = 0;
    for (auto& [name, method] : {std::pair("fails", fails), {"throws", throws}, {"is silent", keepsSilent}}) {
        SCOPED_TRACE(name);
        for (auto& [call, usual] : first.methods)
            usual = method;
        AdMgrHelper::Preload(registry);
        world.Run(20.0);
        const int before = earned;
        EXPECT_TRUE(AdMgrHelper::ShowAD(3, [&] { ++earned; }));
        world.Run(0.1);
        EXPECT_EQ(earned, before + 1);
    }
    first = working;
    AdMgrHelper::Preload(registry);
    world.Run(20.0);
    EXPECT_TRUE(registry.HasCachedByType(int(EADSDKType::CSJReward)))
        << "the network must load adverts again";
}

TEST_F(SimulatedAdvertsTest, EachFormatOfEachNetworkCanBeShownAndClosed)
{
    std::string document;
    for (const AdvertKind& kind : AllAdvertKinds())
        if (kind.orderKey != "GAD" && !kind.orderKey.empty())
            document += fmt::format("{}\"{}\":{{}}", document.empty() ? "{" : ",", kind.manager);
    registry.InitSDK(document + "}");
    bool isInBackground = false;
    world.Get<Screen>().onBackground.Add(registry, [&](bool inBackground) { isInBackground = inBackground; });
    int shown = 0;
    registry.OnADShow.Add(registry, [&](EADSDKType which, auto&) { shown = int(which); });

    for (const int type : registry.mAllADType) {
        SCOPED_TRACE(type);
        for (int tries = 0; tries < 20 && !registry.HasCachedByType(type); ++tries) {
            registry.LoadAD(type, "anna", false);
            world.Run(3.0);
        }
        viewer.patience = 2.0;
        viewer.seen = 0;
        ASSERT_TRUE(registry.ShowADByADType(type));
        world.Run(0.1);
        Touchable* cross = world.FindFirst<Touchable>();
        EXPECT_NE(viewer.seen == 1, cross != nullptr)
            << "an advert must either fill the screen or lie over the game";
        EXPECT_EQ(shown, type) << "the event must name the format that is shown";
        if (cross)
            for (const auto& onClick : cross->onClick)
                onClick();
        world.Run(0.1);
        EXPECT_FALSE(isInBackground);
        EXPECT_FALSE(world.FindFirst<Touchable>());
    }
}

} // namespace
