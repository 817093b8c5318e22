#include "engine/device/Phone.h"
#include "engine/object/ComponentType.h"
#include "services/adverts/ADMgr.h"

#include <gtest/gtest.h>

namespace {

// A phone whose advert network writes down what it is asked.
class AdvertNetworks : public testing::Test {
protected:
    AdvertNetworks()
    {
        PhoneClass& bridge = world.Get<Phone>().Register("com.brixel.gdtsdkbridge.GDTADBridge");
        for (const char* method :
             {"enableDebug", "bind", "loadBanner", "showBanner", "hasBannerCachedFinished", "closeBanner",
              "loadInter", "showInter", "hasInterCachedFinished", "loadRewardAd", "showRewardAd",
              "hasCachedFinished"})
            bridge.methods[method] = [this, method](auto& arguments) { return Answer(method, arguments); };
        registry.OnADLoadFail.Add(registry, [this](auto, auto& text) { calls += "[fail " + text + "]"; });
        registry.OnADSkiped.Add(registry, [this](auto, auto&) { calls += "[skip]"; });
        registry.OnADClose.Add(registry, [this](auto, auto& text) { calls += "[" + text + "]"; });
        world.Run(0.1);
    }

    PhoneValue Answer(const std::string& method, const std::vector<PhoneValue>& arguments)
    {
        if (isBroken)
            throw std::runtime_error("out of order");
        calls += method + "(";
        for (const PhoneValue& argument : arguments)
            calls += argument.index() == 1   ? std::get<std::string>(argument) + ","
                     : argument.index() == 2 ? (std::get<bool>(argument) ? "true," : "false,")
                                             : "activity,";
        calls += ")";
        if (method.starts_with("load") && failsLoads)
            world.Get<Phone>().Send(manager, "OnADLoadFail", "7_none");
        return method.starts_with("has") ? PhoneValue(true) : PhoneValue();
    }

    std::string Take() { return std::exchange(calls, {}); }

    World world;
    Log::Capture log;
    ADMgr& registry = GameObject::Create("Adverts").Add<ADMgr>();
    std::string manager, calls;
    bool failsLoads = false, isBroken = false;
};

} // namespace

TEST_F(AdvertNetworks, EachManagerSpeaksToItsNetworkInItsOwnWords)
{
    struct Case {
        const char* manager;
        int type;
        const char *load, *show, *cached, *close, *skip;
    };
    for (const Case& c :
         {Case{"GDTBannerADMgr", 703, "loadBanner(place,)", "showBanner()", "hasBannerCachedFinished()",
               "closeBanner()", ""},
          Case{"GDTInterADMgr", 702, "loadInter(place,)", "showInter()", "hasInterCachedFinished()", "", ""},
          Case{"GDTFullScreenADMgr", 704, "loadInter(place,)", "showInter()", "hasInterCachedFinished()", "",
               ""},
          Case{"GDTRewardADMgr", 701, "loadRewardAd(place,anna,)", "showRewardAd()", "hasCachedFinished()",
               "", "[skip]"}}) {
        SCOPED_TRACE(c.manager);
        auto& own = dynamic_cast<IADManager&>(GameObject::Create("Any").Add(*ComponentType::Find(c.manager)));
        EXPECT_FALSE(own.ADShow()) << "not bound yet";
        own.SetAPPKEY("key");
        own.SetPOSID("place");
        own.InitSDK();
        EXPECT_EQ(Take(), "enableDebug(false,false,)bind(activity,key,TEST,)");
        EXPECT_EQ(int(own.SDKType()), c.type);
        own.ADLoad("anna", false);
        EXPECT_EQ(Take(), c.load);
        EXPECT_TRUE(own.ADShow());
        EXPECT_EQ(Take(), c.show);
        EXPECT_TRUE(own.HasCached());
        EXPECT_EQ(Take(), c.cached);
        own.ADClose();
        EXPECT_EQ(Take(), c.close);
        world.Get<Phone>().Send(c.manager, "OnADSkip");
        world.Get<Phone>().Send(c.manager, "OnADClose");
        world.Run(0.1);
        EXPECT_EQ(Take(), std::string(c.skip) + "[ADVIDEO_CLOSE]");
        isBroken = true;
        own.ADLoad("anna", false);
        EXPECT_FALSE(own.ADShow());
        EXPECT_FALSE(own.HasCached());
        isBroken = false;
    }
}

TEST_F(AdvertNetworks, AFailedLoadIsTriedFourTimesAgainAndAWatchedAdvertIsReplaced)
{
    manager = "GDTRewardADMgr";
    registry.InitSDK(R"({"version":3,"RunForever":{},"GDTRewardADMgr":{"SetAPPKEY":12,"SetPOSID":"p"}})");
    EXPECT_EQ(registry.mAllADType, std::vector{701});
    EXPECT_EQ(Take(), "enableDebug(false,false,)bind(activity,12,TEST,)");
    failsLoads = true;
    registry.LoadAD(701, "anna", false);
    world.Run(1.0);
    std::string expected = "loadRewardAd(p,anna,)";
    for (int i = 0; i < 4; ++i)
        expected += "[fail 7_none]loadRewardAd(p,UUID,)";
    EXPECT_EQ(Take(), expected + "[fail 7_none]");
    failsLoads = false;
    world.Get<Phone>().Send(manager, "OnADComplete");
    world.Run(0.1);
    EXPECT_EQ(Take(), "loadRewardAd(p,UUID,)");
}

TEST_F(AdvertNetworks, AWrongSettingEndsTheConfigurationAndIsTold)
{
    for (const char* document : {"{", R"({"GDTInterADMgr":5})", R"({"GDTInterADMgr":{"Destroy":""}})"})
        EXPECT_THROW(registry.InitSDK(document), std::runtime_error) << document;
    EXPECT_FALSE(registry.IsConfigAD());
    registry.LoadAD(702, "anna", false);
    EXPECT_EQ(Take(), "");
}
