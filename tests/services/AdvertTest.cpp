#include "arena/AudioManager.h"
#include "engine/audio/Sound.h"
#include "engine/data/Library.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Phone.h"
#include "engine/object/ComponentType.h"
#include "online/ConfigDyncmicClient.h"
#include "online/DevConfig.h"
#include "online/Init.h"
#include "online/LoginHelper.h"
#include "online/RunForever.h"
#include "services/AdMgrHelper.h"
#include "services/adverts/ADMgrListener.h"
#include "tests/services/FileServer.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// A simulated phone whose advert SDKs record the calls that they receive.
class AdvertNetworks : public testing::Test {
protected:
    AdvertNetworks()
    {
        // A method marked with "?" returns whether it succeeded.
        const std::pair<const char*, const char*> bridges[] = {
            {"com.qorvane.csjsdk.CSJAdBridge",
             "bind loadBanner showBanner closeBanner hasBannerCachedFinished? loadInteraction "
             "showInteractionAd? "
             "hasInteractionFinished? loadNewInteraction showNewInteractionAd? "
             "hasNewInteractionCachedFinished? "
             "loadFullScreenAd showFullScreenAd? hasFullScreenCachedFinished? loadAd showAd? "
             "hasCachedFinished?"},
            {"com.brixel.gdtsdkbridge.GDTADBridge",
             "enableDebug bind loadBanner showBanner hasBannerCachedFinished? closeBanner loadInter "
             "showInter "
             "hasInterCachedFinished? loadRewardAd showRewardAd hasCachedFinished?"},
            {"com.qorvane.kssdk.KSADBridge",
             "bind LoadFullScreen LoadInterAd LoadRewardAd hasCachedFinished?"},
            {"com.pelvantro.lgsdkbridge.LGSdkBridge",
             "bind loadFullScreenAd showFullScreenAd? hasFullScreenCachedFinished? loadVideoAd showVideoAd? "
             "hasVideoCachedFinished?"},
            {"com.qorvane.momoad.MomoAdBridge",
             "enableDebug bind adLoadBannerAd adShowBannerAd hasBannerAdCachedFinished? adLoadInterstitialAd "
             "adShowInterstitialAd hasInterstitialAdCachedFinished? adLoadVideoAd adShowVideoAd "
             "hasVideoAdCachedFinished?"},
            {"com.qorvane.yorvex.YorvexBridge",
             "enableDebug bind adLoadBannerAd adShowBannerAd hasBannerAdCachedFinished? adLoadInterstitialAd "
             "adShowInterstitialAd hasInterstitialAdCachedFinished? adLoadVideoAd adShowVideoAd "
             "hasVideoAdCachedFinished? adLoadFullAd adShowFullAd hasFullAdCachedFinished?"},
            {"com.qorvane.quenvix.QuenvixBridge",
             "enableDebug bind adLoadBanner adShowBanner hasBannerCachedFinished? adLoadInterstitialAd "
             "adShowInterstitialAd hasInterstitialCachedFinished? adLoadVideoAd adShowVideoAd "
             "hasVideoAdCachedFinished?"},
        };
        for (auto [name, methods] : bridges) {
            PhoneClass& bridge = world.Get<Phone>().Register(name);
            std::istringstream words(methods);
            for (std::string method; words >> method;) {
                const bool answers = method.ends_with('?');
                if (answers)
                    method.pop_back();
                bridge.methods[method] = [this, method, answers](auto& arguments) {
                    AddCall(method, arguments);
                    return answers ? PhoneValue(isReady && method != refused) : PhoneValue();
                };
            }
        }
        const std::pair<AdvertEvent*, const char*> events[] = {
            {&registry.OnADShow, "show"},         {&registry.OnADClose, "close"},
            {&registry.OnADComplete, "complete"}, {&registry.OnADSkiped, "skip"},
            {&registry.OnADLoadFail, "fail"},     {&registry.OnADLoadOk, "ok"},
            {&registry.OnADClicked, "click"}};
        for (auto [event, name] : events)
            event->Add(registry, [this, name = std::string(name)](EADSDKType type, auto& text) {
                calls += name + "[" + text + "] ";
                lastType = int(type);
            });
        world.Run(0.1);
    }

    void AddCall(const std::string& method, const std::vector<PhoneValue>& arguments)
    {
        if (isBroken)
            throw std::runtime_error("out of order");
        calls += method + "(";
        for (const PhoneValue& argument : arguments) {
            if (&argument != &arguments.front())
                calls += ",";
            if (auto* text = std::get_if<std::string>(&argument))
                calls += "'" + *text + "'";
            else if (auto* flag = std::get_if<bool>(&argument))
                calls += *flag ? "true" : "false";
            else if (auto* number = std::get_if<int>(&argument))
                calls += std::to_string(*number);
            else
                calls += "activity";
        }
        calls += ") ";
        if (method.starts_with("load") && failsLoads)
            world.Get<Phone>().Send(manager, "OnADLoadFail", "7_none");
    }

    std::string TakeCalls() { return std::exchange(calls, {}); }

    World world;
    Log::Capture log;
    ADMgr& registry = GameObject::Create("Adverts").Add<ADMgr>();
    std::string manager, calls, refused;
    int lastType = 0;
    bool failsLoads = false, isBroken = false, isReady = true;
};

} // namespace

TEST_F(AdvertNetworks, EachManagerMakesTheCallsOfItsNetwork)
{
    struct Case {
        const char* manager;
        int type, style;
        const char *bind, *load, *show, *cached, *close; // the calls that the SDK receives
        const char *messages, *events;                   // the SDK's messages, and the game's events
    };
    const char* plain = "OnADShow OnADClose OnADComplete OnADLoadFail OnADLoadOk OnADClicked";
    const char* plainEvents = "show[] close[ADVIDEO_CLOSE] complete[] fail[7] ok[ADVIDEO_LOAD_SUCCESS] ";
    const char* csjBind = "bind(activity,'key','云梯演练场') ";
    const char* gdtBind = "enableDebug(false,false) bind(activity,'key','TEST') ";
    const char* watched = "show[ADVIDEO_SHOW] complete[ADVideoComplete] complete[ADVideoComplete] "
                          "close[ADVIDEO_CLOSE] fail[ADVideoLoadFail] ";
    const char* ks = "OnADLoadOk OnADLoadFail OnADShow OnADClicked OnADSkip OnADComplete OnADClose";
    const char* ksEvents = "ok[] fail[7] show[] click[] skip[] complete[] close[ADVIDEO_CLOSE] ";
    const char* lg = "OnADShow OnADComplete OnADSkiped OnADClose OnADLoadFail OnADLoadOk OnADClicked";
    const std::string lgEvents = std::string(watched) + "ok[ADVIDEO_LOAD_SUCCESS] ";
    const char* channelBind = "enableDebug(false,false) bind(activity,'key') ";
    const char* video =
        "show[ADVIDEO_SHOW] complete[ADVideoComplete] close[ADVIDEO_CLOSE] fail[ADVideoLoadFail] ";
    const Case cases[] = {
        {"CSJBannerADMgr", 403, 0, csjBind, "loadBanner('place') ", "showBanner() ",
         "hasBannerCachedFinished() ", "closeBanner() ", plain, plainEvents},
        {"CSJInterstitialADMgr", 404, 1, csjBind, "loadInteraction('place') ", "showInteractionAd() ",
         "hasInteractionFinished() ", "",
         "TTInterADVideoShow OnADClose TTInterADVideoComplete TTInterADLoadFail OnADLoadOk "
         "TTInterADVideoClicked",
         "show[] close[ADVIDEO_CLOSE] complete[ADVideoComplete] fail[ADVideoLoadFail] "
         "ok[ADVIDEO_LOAD_SUCCESS] "},
        {"CSJNewInterstitialADMgr", 405, 1, csjBind, "loadNewInteraction('place',2) ",
         "showNewInteractionAd() ", "hasNewInteractionCachedFinished() ", "",
         "TTNewInterADVideoShow TTNewInterADVideoComplete TTNewInterADVideoSkip TTNewInterADVideoClose "
         "TTNewInterADLoadFail TTNewInterADLoadOk TTNewInterADVideoClicked",
         watched},
        {"CSJFullscreenADMgr", 402, 3, csjBind, "loadFullScreenAd('place',2) ", "showFullScreenAd() ",
         "hasFullScreenCachedFinished() ", "",
         "TTFullADVideoShow TTFullADVideoComplete TTFullADVideoSkip TTFullADVideoClose TTFullADLoadFail "
         "TTFullADLoadOk TTFullADVideoClicked",
         watched},
        {"CSJRewardADMgr", 401, 2, "bind(activity,'key','蓝莓集市') ", "loadAd('place',2,'anna') ",
         "showAd('') ", "hasCachedFinished() ", "",
         "TTADVideoShow TTADVideoComplete TTADVideoSkip TTADVideoClose TTADLoadFail TTADLoadOk TTADClicked",
         watched},
        {"GDTBannerADMgr", 703, 0, gdtBind, "loadBanner('place') ", "showBanner() ",
         "hasBannerCachedFinished() ", "closeBanner() ", plain, plainEvents},
        {"GDTInterADMgr", 702, 1, gdtBind, "loadInter('place') ", "showInter() ", "hasInterCachedFinished() ",
         "", plain, plainEvents},
        {"GDTFullScreenADMgr", 704, 3, gdtBind, "loadInter('place') ", "showInter() ",
         "hasInterCachedFinished() ", "", plain, plainEvents},
        {"GDTRewardADMgr", 701, 2, gdtBind, "loadRewardAd('place','anna') ", "showRewardAd() ",
         "hasCachedFinished() ", "", "OnADShow OnADSkip OnADClose", "show[] skip[] close[ADVIDEO_CLOSE] "},
        {"KSFullScreenADMgr", 903, 3, "bind(activity,'key') ", "", "LoadFullScreen('place') ",
         "hasCachedFinished() ", "", ks, ksEvents},
        {"KSInterstitialADMgr", 902, 1, "bind(activity,'key') ", "", "LoadInterAd('place') ",
         "hasCachedFinished() ", "", ks, ksEvents},
        {"KSRewardADMgr", 901, 2, "bind(activity,'key') ", "", "LoadRewardAd('place') ",
         "hasCachedFinished() ", "", ks, ksEvents},
        {"LGFullscreenADMgr", 202, 3, "bind(activity,'key','蓝莓集市') ", "loadFullScreenAd('place',2) ",
         "showFullScreenAd() ", "hasFullScreenCachedFinished() ", "", lg, lgEvents.c_str()},
        {"LGRewardADMgr", 201, 2, "bind(activity,'key','蓝莓集市') ", "loadVideoAd('place',2,'anna') ",
         "showVideoAd() ", "hasVideoCachedFinished() ", "", lg, lgEvents.c_str()},
        {"MomoAdBannerMgr", 1003, 0, channelBind, "adLoadBannerAd('place') ", "adShowBannerAd('1') ",
         "hasBannerAdCachedFinished() ", "",
         "MomoBannerAdInitResult MomoAdBannerLoaded MomoAdBannerAdShow MomoAdBannerAdClick "
         "MomoAdBannerAdClosed MomoAdBannerAdFailed",
         "show[ADVIDEO_SHOW] close[ADVIDEO_CLOSE] fail[ADBannerLoadFail] "},
        {"MomoAdInterstitialMgr", 1001, 1, channelBind, "adLoadInterstitialAd('place') ",
         "adShowInterstitialAd() ", "hasInterstitialAdCachedFinished() ", "",
         "MomoInterstitialAdInitResult MomoAdInterstitialLoaded MomoAdInterstitialAdShow "
         "MomoAdInterstitialAdClick MomoAdInterstitialAdClosed MomoAdInterstitialAdFailed",
         "show[ADVIDEO_SHOW] close[ADVIDEO_CLOSE] fail[ADInterstitialLoadFail] "},
        {"MomoAdVideoADMgr", 1002, 2, channelBind, "adLoadVideoAd('place') ", "adShowVideoAd() ",
         "hasVideoAdCachedFinished() ", "",
         "MomoAdInitResult MomoAdVideoAdLoaded MomoAdVideoAdShow MomoAdVideoAdClick MomoAdVideoAdComplete "
         "MomoAdVideoAdClosed MomoAdVideoAdShowFail MomoAdVideoAdFailed",
         video},
        {"YorvexBannerMgr", 803, 0, channelBind, "adLoadBannerAd('place') ", "adShowBannerAd() ",
         "hasBannerAdCachedFinished() ", "",
         "YorvexBannerAdInitResult YorvexBannerLoaded YorvexBannerAdShow YorvexBannerAdClick "
         "YorvexBannerAdClosed YorvexBannerAdFailed",
         "show[ADVIDEO_SHOW] close[ADVIDEO_CLOSE] fail[ADBannerLoadFail] "},
        {"YorvexInterstitialMgr", 801, 1, channelBind, "adLoadInterstitialAd('place') ",
         "adShowInterstitialAd() ", "hasInterstitialAdCachedFinished() ", "",
         "YorvexInterstitialAdInitResult YorvexInterstitialLoaded YorvexInterstitialAdShow "
         "YorvexInterstitialAdClick YorvexInterstitialAdClosed YorvexInterstitialAdFailed",
         "show[ADVIDEO_SHOW] close[ADVIDEO_CLOSE] fail[ADInterstitialLoadFail] "},
        {"YorvexVideoADMgr", 802, 2, channelBind, "adLoadVideoAd('place') ", "adShowVideoAd() ",
         "hasVideoAdCachedFinished() ", "",
         "YorvexInitResult YorvexVideoAdLoaded YorvexVideoAdShow YorvexVideoAdClick YorvexVideoAdComplete "
         "YorvexVideoAdClosed YorvexVideoAdShowFail YorvexVideoAdFailed",
         video},
        {"YorvexFullscreenMgr", 804, 3, channelBind, "adLoadFullAd('place') ", "adShowFullAd() ",
         "hasFullAdCachedFinished() ", "",
         "YorvexFullAdInitResult YorvexFullAdLoaded YorvexFullAdShow YorvexFullAdClick YorvexFullAdSkip "
         "YorvexFullAdClosed YorvexFullAdFailed",
         "show[ADVIDEO_SHOW] skip[ADVIDEO_SKIP] close[ADVIDEO_CLOSE] fail[ADVideoLoadFail] "},
        {"QuenvixBannerADMgr", 503, 0, channelBind, "adLoadBanner('place') ", "adShowBanner() ",
         "hasBannerCachedFinished() ", "", plain,
         "show[ADVIDEO_SHOW] complete[ADVideoComplete] fail[ADVideoLoadFail] ok[ADVIDEO_LOAD_SUCCESS] "},
        {"QuenvixInterstitialADMgr", 501, 3, channelBind, "adLoadInterstitialAd('place') ",
         "adShowInterstitialAd() ", "hasInterstitialCachedFinished() ", "",
         "QuenvixInitResult AdInterstitialLoaded AdInterstitialShow AdInterstitialClick "
         "AdInterstitialComplete AdInterstitialClosed AdInterstitialShowFail AdInterstitialLoadFailed",
         video},
        {"QuenvixVideoADMgr", 502, 2, channelBind, "adLoadVideoAd('place') ", "adShowVideoAd() ",
         "hasVideoAdCachedFinished() ", "",
         "QuenvixInitResult QuenvixVideoAdLoaded QuenvixVideoAdShow QuenvixVideoAdClick "
         "QuenvixVideoAdComplete QuenvixVideoAdClosed QuenvixVideoAdShowFail QuenvixVideoAdFailed",
         video},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.manager);
        auto& adManager =
            dynamic_cast<IADManager&>(GameObject::Create("Any").Add(*ComponentType::Find(c.manager)));
        adManager.ADLoad("anna", false);
        EXPECT_FALSE(adManager.ADShow() || adManager.HasCached())
            << "nothing may be shown before the network is initialised";
        adManager.SetAPPKEY("key");
        adManager.SetPOSID("place");
        adManager.InitSDK();
        EXPECT_EQ(TakeCalls(), c.bind);
        EXPECT_EQ(int(adManager.SDKType()), c.type);
        EXPECT_EQ(int(adManager.ADStyle()), c.style);
        adManager.ADLoad("anna", false);
        EXPECT_EQ(TakeCalls(), c.load);
        EXPECT_TRUE(adManager.HasCached());
        EXPECT_EQ(TakeCalls(), c.cached);
        EXPECT_TRUE(adManager.ADShow());
        EXPECT_TRUE(TakeCalls().ends_with(c.show));
        adManager.ADClose();
        EXPECT_EQ(TakeCalls(), c.close);
        std::istringstream messages(c.messages);
        for (std::string message; messages >> message;)
            world.Get<Phone>().Send(c.manager, message, "7");
        world.Run(0.1);
        EXPECT_EQ(TakeCalls(), c.events);
        EXPECT_EQ(lastType, c.type);
        isBroken = true;
        EXPECT_FALSE(adManager.HasCached());
        isBroken = false;
    }
    EXPECT_FALSE(log.Contains("No component handles"));
}

TEST_F(AdvertNetworks, ExceptionsOfANetworkAreCaughtAndLogged)
{
    registry.InitSDK(R"({"CSJRewardADMgr":{"SetPOSID":"p"},"CSJBannerADMgr":{},"KSRewardADMgr":{}})");
    isBroken = true;
    for (int type : registry.mAllADType) {
        registry.LoadAD(type, "anna", false);
        EXPECT_FALSE(registry.ShowADByADType(type));
    }
    EXPECT_TRUE(log.Contains("An advert of type 401 can't be loaded: out of order"));
    EXPECT_TRUE(log.Contains("CSJBannerADMgrADLoad Error: out of order"));
    EXPECT_TRUE(log.Contains("CSJBannerADMgr ADShow Error:out of order"));
    EXPECT_TRUE(log.Contains("KSRewardADMgrADLoad Error: out of order"));
    isBroken = false;
    isReady = false;
    EXPECT_FALSE(registry.ShowADByADType(401))
        << "ShowADByADType must return false if the network has no advert";
}

TEST_F(AdvertNetworks, GameCanCloseABanner)
{
    registry.InitSDK(R"({"CSJBannerADMgr":{}})");
    TakeCalls();
    registry.ADForceClose(401); // isn't configured
    EXPECT_EQ(TakeCalls(), "");
    registry.ADForceClose(403);
    EXPECT_EQ(TakeCalls(), "closeBanner() ");
}

TEST_F(AdvertNetworks, ShowingWithoutALoadedAdvertLoadsOne)
{
    registry.InitSDK(R"({"MomoAdVideoADMgr":{},"YorvexFullscreenMgr":{"SetPOSID":"p"},
                         "QuenvixInterstitialADMgr":{},"QuenvixBannerADMgr":{}})");
    EXPECT_TRUE(TakeCalls().starts_with("enableDebug(false,false) bind(activity,'6921') "));
    isReady = false;
    for (int i = 0; i < 6; ++i)
        registry.LoadAD(1002, "anna", true);
    TakeCalls();
    EXPECT_FALSE(registry.ShowADByADType(1002));
    EXPECT_EQ(TakeCalls(), "hasVideoAdCachedFinished() adLoadVideoAd('8506') ")
        << "an advert must be loaded even after all retries";
    EXPECT_FALSE(registry.ShowADByADType(804));
    EXPECT_EQ(TakeCalls(), "hasFullAdCachedFinished() adLoadFullAd('p') ");
    EXPECT_FALSE(registry.ShowADByADType(501));
    EXPECT_EQ(TakeCalls(), "hasInterstitialCachedFinished() adLoadInterstitialAd('8507') ");
    EXPECT_TRUE(registry.ShowADByADType(503));
    EXPECT_EQ(TakeCalls(), "adShowBanner() ");
}

TEST_F(AdvertNetworks, NetworksWithoutAnSdkCanBeConfigured)
{
    registry.InitSDK(R"({"GADBanner":{"SetPOSID":"p"},"GADReward":{},"FBBanner":{},"FBReward":{},
                         "IronSourceVideoADMgr":{}})");
    EXPECT_EQ(registry.mAllADType, (std::vector{103, 101, 303, 301, 602}));
    for (int type : registry.mAllADType) {
        EXPECT_FALSE(registry.HasCachedByType(type));
        registry.LoadAD(type, "anna", false);
        EXPECT_EQ(registry.HasCachedByType(type), type == 103);
        EXPECT_EQ(registry.ShowADByADType(type), type == 103);
    }
    EXPECT_EQ(TakeCalls(), "");
    for (const char* name : {"FBBanner", "FBReward"})
        world.Get<Phone>().Send(name, "OnADLoadOk");
    world.Run(0.1);
    EXPECT_EQ(TakeCalls(), "ok[ADVIDEO_LOAD_SUCCESS] ");
    EXPECT_TRUE(registry.HasCachedByType(303));
    EXPECT_FALSE(registry.ShowADByADType(303));
    EXPECT_EQ(TakeCalls(), "show[ADVIDEO_SHOW] ");
    EXPECT_FALSE(registry.HasCachedByType(303) || registry.HasCachedByType(301));
    world.Get<Phone>().Send("IronSourceVideoADMgr", "onRewardedVideoAdRewarded");
    world.Run(0.1);
    EXPECT_EQ(TakeCalls(), "complete[ADVideoComplete] ");
    EXPECT_FALSE(log.Contains("No component handles"));
}

TEST_F(AdvertNetworks, FirstNetworkWithAnAdvertShowsItAndRewardsItOnce)
{
    registry.InitSDK(R"({"YorvexVideoADMgr":{},"CSJRewardADMgr":{},"GDTRewardADMgr":{},"GDTBannerADMgr":{},
                         "MomoAdVideoADMgr":{}})");
    ConfigDyncmicClient::ins.OrderADReward = {"MQuenby", "", "Unknown", "CSJ", "GDT"};
    TakeCalls();
    int earned = 0, failed = 0;
    const auto show = [&] { return AdMgrHelper::ShowAD(3, [&] { ++earned; }, [&] { ++failed; }); };
    const auto send = [&](const char* name, const char* message) {
        world.Get<Phone>().Send(name, message);
        world.Run(0.1);
    };
    refused = "hasVideoAdCachedFinished";
    EXPECT_TRUE(show());
    EXPECT_EQ(TakeCalls(),
              "hasVideoAdCachedFinished() adLoadVideoAd('8506') hasCachedFinished() showAd('') ");
    send("CSJRewardADMgr", "TTADVideoShow");
    TakeCalls();
    refused = "showAd";
    ConfigDyncmicClient::ins.OrderADReward = {"CSJ", "GDT"};
    EXPECT_TRUE(show());
    EXPECT_EQ(TakeCalls(), "hasCachedFinished() showAd('') hasCachedFinished() "
                           "showRewardAd() ");
    EXPECT_EQ(earned, 0);
    send("GDTBannerADMgr", "OnADComplete");
    EXPECT_EQ(earned, 0) << "watching another advert must not earn the reward";
    send("GDTRewardADMgr", "OnADSkip");
    EXPECT_EQ(earned, 0) << "skipping the advert must not earn the reward";
    send("GDTRewardADMgr", "OnADComplete");
    send("GDTRewardADMgr", "OnADComplete");
    EXPECT_EQ(earned, 1);
    send("CSJRewardADMgr", "TTADVideoComplete");
    EXPECT_EQ(earned, 2) << "the advert that was shown first must be rewarded, too";

    EXPECT_TRUE(show());
    AdMgrHelper::SwitchAdHandle(1);
    send("GDTRewardADMgr", "OnADComplete");
    EXPECT_EQ(earned, 2) << "the callback must not be called after SwitchAdHandle()";

    ConfigDyncmicClient::ins.OrderADReward = {"Momo"};
    int toasts = 0;
    LoginHelper::showToast = [&](const std::string&) { ++toasts; };
    EXPECT_TRUE(show());
    send("MomoAdVideoADMgr", "MomoAdVideoAdShowFail");
    EXPECT_EQ(toasts, 1) << "the player must be told";
    LoginHelper::showToast = nullptr;
    send("MomoAdVideoADMgr", "MomoAdVideoAdComplete");
    EXPECT_EQ(earned, 2);
    EXPECT_EQ(failed, 1);

    isReady = false;
    TakeCalls();
    EXPECT_FALSE(show());
    EXPECT_EQ(TakeCalls(), "hasVideoAdCachedFinished() adLoadVideoAd('8506') ")
        << "an advert must be loaded for the next request";
    ConfigDyncmicClient::ins.EnableADReward = false;
    EXPECT_FALSE(show());
    EXPECT_EQ(TakeCalls(), "");
    ConfigDyncmicClient::ins = {};
}

TEST_F(AdvertNetworks, SecondRequestBeforeTheAdvertAppearsIsIgnored)
{
    registry.InitSDK(R"({"YorvexVideoADMgr":{},"KSRewardADMgr":{},"GDTBannerADMgr":{},"GDTInterADMgr":{}})");
    ConfigDyncmicClient::ins.OrderADReward = {"MQuenby", "KS"};
    ConfigDyncmicClient::ins.OrderADInterstitial = {"GDT"};
    int earned = 0, toasts = 0;
    LoginHelper::showToast = [&](const std::string&) { ++toasts; };
    for (int round : {1, 2}) {
        refused = "hasVideoAdCachedFinished"; // the other network loads its advert only when it shows it
        EXPECT_TRUE(AdMgrHelper::ShowAD(3, [] {}));
        world.Get<Phone>().Send("KSRewardADMgr", "OnADLoadFail", "7_none");
        world.Run(0.1);
        EXPECT_EQ(toasts, round) << "the player must be told";
        EXPECT_TRUE(AdMgrHelper::ShowAD(3, [&] { ++earned; }))
            << "after a failure the player must be able to try again at once";
        world.Run(3.0);
        world.Get<Phone>().Send("GDTBannerADMgr", "OnADClose"); // the player closes a banner meanwhile
        world.Run(0.1);
        refused.clear();
        TakeCalls();
        EXPECT_FALSE(AdMgrHelper::ShowAD(4)) << "the game must not forget the video for another advert";
        EXPECT_FALSE(AdMgrHelper::ShowAD(3));
        EXPECT_EQ(TakeCalls(), "");
        for (const char* message : {"OnADShow", "OnADComplete", "OnADClose"})
            world.Get<Phone>().Send("KSRewardADMgr", message);
        world.Run(0.1);
        EXPECT_EQ(earned, round);
    }
    LoginHelper::showToast = nullptr;
    ConfigDyncmicClient::ins = {};
}

TEST_F(AdvertNetworks, GameIsMutedDuringAnAdvertButNotIfItNeverAppears)
{
    Library::Add("sound", "event:/hum", *Value::FromJson(R"({"loop": true, "room": 0,
        "layer": [{"wave": "Sine", "pitch": 200, "seconds": 1, "fall": 0}]})"));
    GameObject::Create("Audio").Add<AudioManager>();
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    SoundInstance hum = SoundInstance::Create("event:/hum");
    hum.Play();
    const auto isHeard = [&](double later) {
        world.Run(later);
        sounds.RenderLoopback(0.2f); // skips what was already buffered
        return std::ranges::any_of(sounds.RenderLoopback(0.1f), [](float wave) { return wave > 0.01f; });
    };
    registry.InitSDK(R"({"GDTRewardADMgr":{},"GDTBannerADMgr":{}})");
    ConfigDyncmicClient::ins.OrderADReward = {"GDT"};
    EXPECT_TRUE(isHeard(0.1));

    int earned = 0;
    EXPECT_TRUE(AdMgrHelper::ShowAD(3, [&] { ++earned; }));
    world.Get<Phone>().Send("GDTBannerADMgr", "OnADClose"); // the player closes a banner meanwhile
    world.Get<Phone>().Send("GDTRewardADMgr", "OnADLoadFail", "7_none"); // not the advert that is to appear
    EXPECT_FALSE(isHeard(9.0));
    EXPECT_TRUE(isHeard(2.0)) << "the sound must return if no advert appears";
    world.Get<Phone>().Send("GDTRewardADMgr", "OnADComplete");
    world.Run(0.1);
    EXPECT_EQ(earned, 1) << "a late advert must still be rewarded";

    EXPECT_TRUE(AdMgrHelper::ShowAD(3));
    world.Get<Phone>().Send("GDTRewardADMgr", "OnADShow");
    EXPECT_FALSE(isHeard(30.0)) << "the game must stay muted during a long advert";
    world.Get<Phone>().Send("GDTRewardADMgr", "OnADClose");
    EXPECT_TRUE(isHeard(0.1));
    ConfigDyncmicClient::ins = {};
}

TEST_F(AdvertNetworks, BannersAndFullScreenAdvertsHaveMinimumIntervals)
{
    registry.InitSDK(
        R"({"YorvexBannerMgr":{},"GDTFullScreenADMgr":{},"GADInterstitial":{},"GDTInterADMgr":{}})");
    ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    config.OrderADBanner = config.OrderADFullScreen = config.OrderADInterstitial = {"GAD", "MQuenby", "GDT"};
    config.EnableADBannerCountTimes = 2;
    for (int left : {1, 0}) {
        EXPECT_TRUE(AdMgrHelper::ShowAD(1));
        world.Get<Phone>().Send("YorvexBannerMgr", "YorvexBannerAdClosed");
        world.Run(0.1);
        EXPECT_EQ(config.EnableADBannerCountTimes, left);
        EXPECT_FALSE(AdMgrHelper::ShowAD(1)) << "a closed banner must not return before the next round";
        config.ADBannerClose = false;
    }
    EXPECT_FALSE(AdMgrHelper::ShowAD(1)) << "no more banners may be shown than configured";
    config.EnableADBannerCountTimes = -1;
    EXPECT_TRUE(AdMgrHelper::ShowAD(1));
    config.EnableADBannerTime = 60;
    EXPECT_FALSE(AdMgrHelper::ShowAD(1));

    EXPECT_TRUE(AdMgrHelper::ShowAD(2));
    config.EnableADIntervalTime = 60;
    EXPECT_FALSE(AdMgrHelper::ShowAD(2));
    TakeCalls();
    EXPECT_TRUE(AdMgrHelper::ShowAD(4));
    EXPECT_EQ(TakeCalls(), "hasInterCachedFinished() showInter() ");
    EXPECT_FALSE(AdMgrHelper::ShowAD(0));
    config = {};
}

TEST_F(AdvertNetworks, FailedLoadsAreRetriedFourTimesAndWatchedAdvertsReplaced)
{
    manager = "GDTRewardADMgr";
    registry.InitSDK(R"({"version":3,"RunForever":{},"GDTRewardADMgr":{"SetAPPKEY":12,"SetPOSID":"p"}})");
    EXPECT_EQ(registry.mAllADType, std::vector{701});
    EXPECT_EQ(TakeCalls(), "enableDebug(false,false) bind(activity,'12','TEST') ");
    failsLoads = true;
    registry.LoadAD(701, "anna", false);
    world.Run(1.0);
    std::string expected = "loadRewardAd('p','anna') ";
    for (int i = 0; i < 4; ++i)
        expected += "fail[7_none] loadRewardAd('p','UUID') ";
    EXPECT_EQ(TakeCalls(), expected + "fail[7_none] ");
    failsLoads = false;
    world.Get<Phone>().Send(manager, "OnADComplete");
    world.Run(0.1);
    EXPECT_EQ(TakeCalls(), "complete[] loadRewardAd('p','UUID') ");
}

TEST_F(AdvertNetworks, InvalidSettingsThrowAndConfigureNothing)
{
    for (const char* document : {"{", R"({"GDTInterADMgr":5})", R"({"GDTInterADMgr":{"Destroy":""}})",
                                 R"({"FBReward":{"SetAPPKEY":"key"}})"})
        EXPECT_THROW(registry.InitSDK(document), std::runtime_error) << document;
    EXPECT_TRUE(registry.mAllADType.empty());
    registry.LoadAD(702, "anna", false);
    EXPECT_EQ(TakeCalls(), "");
}

TEST_F(AdvertNetworks, NetworksListedBeforeAnInvalidSettingStillLoad)
{
    FileServer server;
    DevConfig::ownResourceServer = server.base;
    server.files[GlobalDefine::GetClientDynamicConfigUrl().substr(server.base.size())] =
        R"({"GDTRewardADMgr":{"SetPOSID":"p"},"GDTInterADMgr":5})";
    GameObject::Create("Configuration").Add<RunForever>();
    RunForever::CheckConfig();
    for (int tries = 0; tries < 5000 && !log.Contains("AD init Err"); ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        world.Frame(0.001);
    }
    EXPECT_NE(TakeCalls().find("loadRewardAd('p',"), std::string::npos);
    DevConfig::ownResourceServer.clear();
    ConfigDyncmicClient::ins = {};
}

TEST(WatchedAdverts, AreRememberedForThisRunAndCountedPermanently)
{
    const StoredFiles::TemporaryStorage stored;
    EXPECT_FALSE(RunForever::GetHasWatchAD("hat"));
    RunForever::SetHasWatchAD("hat");
    RunForever::SetHasWatchAD("hat");
    EXPECT_TRUE(RunForever::GetHasWatchAD("hat"));
    RunForever::ClearHasWatchAD();
    EXPECT_FALSE(RunForever::GetHasWatchAD("hat"));
    EXPECT_EQ(StoredSettings::GetInt("wp_ad_hat"), 2);
}

TEST_F(AdvertNetworks, FirstLoadedAdvertOfAStyleIsShownNowOrASecondLater)
{
    using enum EADStyle;
    registry.ADShowBase(RewardVideo);
    registry.ADLoad(-1);
    EXPECT_FALSE(registry.IsConfigAD() || registry.HasCached(RewardVideo));
    EXPECT_EQ(TakeCalls(), "") << "no network may be called before one is configured";
    registry.InitSDK(R"({"GDTBannerADMgr":{},"GDTRewardADMgr":{},"CSJRewardADMgr":{}})");
    EXPECT_EQ(registry.GetADStyle(703), Banner);
    EXPECT_EQ(registry.GetADStyle(999), RewardVideo);
    EXPECT_FALSE(registry.HasCached(Interstitial));
    TakeCalls();

    refused = "hasCachedFinished";
    const std::string asksBoth = "hasCachedFinished() loadRewardAd('','UUID') "
                                 "hasCachedFinished() loadAd('',2,'UUID') ";
    registry.ADShowBase(RewardVideo);
    EXPECT_EQ(TakeCalls(), asksBoth);
    refused = "";
    world.Run(0.9);
    EXPECT_EQ(TakeCalls(), "");
    world.Run(5.0);
    EXPECT_EQ(TakeCalls(), "hasCachedFinished() showRewardAd() ") << "only one advert may be shown";

    refused = "hasCachedFinished";
    registry.ADLoad(-1);
    EXPECT_EQ(TakeCalls(), "hasBannerCachedFinished() " + asksBoth);
    registry.LoadAD(701);
    registry.LoadADAutoAll();
    EXPECT_EQ(TakeCalls(), "loadRewardAd('','2') loadAd('',2,'3') loadRewardAd('','4') loadBanner('') ");

    for (const char* wrong : {"", ",", "401,,402", "x", "401;402", "99999999999"})
        EXPECT_FALSE(registry.ParseConfig(wrong)) << wrong;
    EXPECT_TRUE(registry.ParseConfig("702,404"));
    EXPECT_EQ(registry.mAllADType, (std::vector{703, 701, 401, 702, 404}));
    registry.InitSDKByType(901);
    EXPECT_TRUE(log.Contains("other ad sdk"));
    registry.InitSDKByType(702);
    EXPECT_TRUE(registry.HasCached(Interstitial));
}

TEST_F(AdvertNetworks, RewardsOfWatchedAdvertsAreRequestedOneByOne)
{
    GameObject::Create("Listener").Add<ADMgrListener>();
    world.Run(0.1);
    registry.InitSDK(R"({"CSJRewardADMgr":{},"LGRewardADMgr":{},"GDTRewardADMgr":{},"YorvexVideoADMgr":{}})");
    const auto showAndClose = [&](EADSDKType type, bool isWatched) {
        registry.OnADShow.Raise(type, "");
        if (isWatched)
            registry.OnADComplete.Raise(type, "");
        registry.OnADClose.Raise(type, "");
    };
    showAndClose(EADSDKType::CSJReward, true);
    showAndClose(EADSDKType::YorvexVideo, false);
    showAndClose(EADSDKType::GDTReward, true);
    showAndClose(EADSDKType::LGReward, true);
    world.Run(1.0);
    EXPECT_TRUE(log.Contains("RequestReward:CSJReward"));
    EXPECT_FALSE(log.Contains("RequestReward:LGReward"));
    world.Run(5.0);
    EXPECT_TRUE(log.Contains("RequestReward:LGReward"));
    EXPECT_FALSE(log.Contains("RequestReward:GDT") || log.Contains("RequestReward:Yorvex"));
}
