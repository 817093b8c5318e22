#include "services/adverts/AdvertSpec.h"

#include "engine/device/Phone.h"

namespace {

using enum AdvertArgument;

constexpr AdvertMessage plainMessages[] = {
    {"OnADShow", &ADMgr::OnADShow},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"OnADComplete", &ADMgr::OnADComplete},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "{0}"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"},
    {"OnADClicked"},
};

// CSJ. If the player skips a new interstitial, a full-screen or a reward advert, this counts as watching it
// to the end.

constexpr AdvertNetwork csj{"com.qorvane.csjsdk.CSJAdBridge", "[TTADMgr] init sdk fail.",
                            "[TTADMgr] init sdk fail: {1}", Log::Level::Warning, false};
constexpr AdvertMessage csjInterstitial[] = {
    {"TTInterADVideoShow", &ADMgr::OnADShow},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"TTInterADVideoComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTInterADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"},
    {"TTInterADVideoClicked"},
};
constexpr AdvertMessage csjNewInterstitial[] = {
    {"TTNewInterADVideoShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"TTNewInterADVideoClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"TTNewInterADVideoComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTNewInterADVideoSkip", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTNewInterADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"TTNewInterADLoadOk"},
    {"TTNewInterADVideoClicked"},
};
constexpr AdvertMessage csjFullscreen[] = {
    {"TTFullADVideoShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"TTFullADVideoClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"TTFullADVideoComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTFullADVideoSkip", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTFullADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"TTFullADLoadOk"},
    {"TTFullADVideoClicked"},
};
constexpr AdvertMessage csjReward[] = {
    {"TTADVideoShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"TTADVideoClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"TTADVideoComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTADVideoSkip", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"TTADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"TTADLoadOk"},
    {"TTADClicked"},
};

// GDT

constexpr AdvertNetwork gdt{"com.brixel.gdtsdkbridge.GDTADBridge", "Can't find GDTADBridge"};
constexpr AdvertMessage gdtReward[] = {
    {"OnADShow", &ADMgr::OnADShow},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"OnADComplete", &ADMgr::OnADComplete},
    {"OnADSkip", &ADMgr::OnADSkiped},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "{0}"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"},
    {"OnADClicked"},
};

// KS. This network loads adverts by itself after `bind`.

constexpr AdvertNetwork ks{"com.qorvane.kssdk.KSADBridge", "[KSADMgr] init sdk fail.",
                           "[KSADMgr] init sdk fail: {1}", Log::Level::Warning, false};
constexpr AdvertLines ksLines{.showError = "{0}ADLoad Error: {1}", .showErrorLevel = Log::Level::Info};
constexpr AdvertMessage ksMessages[] = {
    {"OnADShow", &ADMgr::OnADShow},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"OnADComplete", &ADMgr::OnADComplete},
    {"OnADSkip", &ADMgr::OnADSkiped},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "{0}"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk},
    {"OnADClicked", &ADMgr::OnADClicked},
};

// LG. There is no default key, so the configuration must set it.

constexpr AdvertNetwork lg{"com.pelvantro.lgsdkbridge.LGSdkBridge", "{0} init sdk fail.",
                           "{0} init sdk fail: {1}", Log::Level::Warning, false};
constexpr AdvertMessage lgMessages[] = {
    {"OnADShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"OnADComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"OnADSkiped", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"},
    {"OnADClicked"},
};

// Momo, Yorvex and Quenvix. All except the Quenvix banner check for a loaded advert before they show it.

constexpr AdvertNetwork momo{"com.qorvane.momoad.MomoAdBridge", "Can't find MomoAdBridge"};
constexpr AdvertNetwork yorvex{"com.qorvane.yorvex.YorvexBridge", "Can't find YorvexBridge"};
constexpr AdvertNetwork quenvix{"com.qorvane.quenvix.QuenvixBridge", "Can't find QuenvixBridge"};
constexpr AdvertLines loadAdLines{
    .loading = "{0} loadAd", .showing = "{0} loadAd", .queryError = "{0} HasCached Error:{1}"};
constexpr AdvertMessage momoBanner[] = {
    {.method = "MomoBannerAdInitResult", .error = "-/---初始化失败--{0}"},
    {"MomoAdBannerLoaded"},
    {"MomoAdBannerAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"MomoAdBannerAdClick"},
    {"MomoAdBannerAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"MomoAdBannerAdFailed", &ADMgr::OnADLoadFail, "ADBannerLoadFail"},
};
constexpr AdvertMessage momoInterstitial[] = {
    {.method = "MomoInterstitialAdInitResult", .error = "-/---初始化失败--{0}"},
    {"MomoAdInterstitialLoaded"},
    {"MomoAdInterstitialAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"MomoAdInterstitialAdClick"},
    {"MomoAdInterstitialAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"MomoAdInterstitialAdFailed", &ADMgr::OnADLoadFail, "ADInterstitialLoadFail"},
};
constexpr AdvertMessage momoVideo[] = {
    {"MomoAdInitResult"},
    {"MomoAdVideoAdLoaded"},
    {"MomoAdVideoAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"MomoAdVideoAdClick"},
    {"MomoAdVideoAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"MomoAdVideoAdComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"MomoAdVideoAdShowFail", &ADMgr::OnADShowFail, "{0}"},
    {"MomoAdVideoAdFailed", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
};
constexpr AdvertMessage yorvexBanner[] = {
    {.method = "YorvexBannerAdInitResult", .error = "-/---初始化失败--{0}"},
    {"YorvexBannerLoaded"},
    {"YorvexBannerAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"YorvexBannerAdClick"},
    {"YorvexBannerAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"YorvexBannerAdFailed", &ADMgr::OnADLoadFail, "ADBannerLoadFail"},
};
constexpr AdvertMessage yorvexInterstitial[] = {
    {.method = "YorvexInterstitialAdInitResult", .error = "-/---初始化失败--{0}"},
    {"YorvexInterstitialLoaded"},
    {"YorvexInterstitialAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"YorvexInterstitialAdClick"},
    {"YorvexInterstitialAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"YorvexInterstitialAdFailed", &ADMgr::OnADLoadFail, "ADInterstitialLoadFail"},
};
constexpr AdvertMessage yorvexVideo[] = {
    {"YorvexInitResult"},
    {"YorvexVideoAdLoaded"},
    {"YorvexVideoAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"YorvexVideoAdClick"},
    {"YorvexVideoAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"YorvexVideoAdComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"YorvexVideoAdShowFail", &ADMgr::OnADShowFail, "{0}"},
    {"YorvexVideoAdFailed", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
};
constexpr AdvertMessage yorvexFullscreen[] = {
    {.method = "YorvexFullAdInitResult", .error = "-/---初始化失败--{0}"},
    {"YorvexFullAdLoaded"},
    {"YorvexFullAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"YorvexFullAdClick"},
    {"YorvexFullAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"YorvexFullAdSkip", &ADMgr::OnADSkiped, "ADVIDEO_SKIP"},
    {"YorvexFullAdFailed", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
};
constexpr AdvertMessage quenvixBanner[] = {
    {"OnADShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"OnADClose"},
    {"OnADComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"},
    {"OnADClicked"},
};
constexpr AdvertMessage quenvixInterstitial[] = {
    {.method = "QuenvixInitResult", .error = "{0}"},
    {"AdInterstitialLoaded"},
    {"AdInterstitialShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"AdInterstitialClick"},
    {"AdInterstitialClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"AdInterstitialComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"AdInterstitialShowFail", &ADMgr::OnADShowFail, "{0}"},
    {"AdInterstitialLoadFailed", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
};
constexpr AdvertMessage quenvixVideo[] = {
    {"QuenvixInitResult"},
    {"QuenvixVideoAdLoaded"},
    {"QuenvixVideoAdShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"QuenvixVideoAdClick"},
    {"QuenvixVideoAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"QuenvixVideoAdComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"QuenvixVideoAdShowFail", &ADMgr::OnADShowFail, "{0}"},
    {"QuenvixVideoAdFailed", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
};

constexpr std::string_view ownTitle = "蓝莓集市", csjTitle = "云梯演练场";

constexpr AdvertSpec specs[] = {
    {.manager = "CSJBannerADMgr",
     .network = csj,
     .load = {"loadBanner", {Placement}},
     .show = {"showBanner"},
     .hasCached = {"hasBannerCachedFinished"},
     .close = {"closeBanner"},
     .messages = plainMessages,
     .lines = {.loadError = "{0}ADLoad Error: {1}"},
     .title = csjTitle},
    {.manager = "CSJInterstitialADMgr",
     .network = csj,
     .load = {"loadInteraction", {Placement}},
     .show = {"showInteractionAd"},
     .hasCached = {"hasInteractionFinished"},
     .messages = csjInterstitial,
     .lines = {.loadError = "{0}ADLoad Error: {1}",
               .queryError = "[CSJ Interaction HasCachedAll] error: {1}"},
     .title = csjTitle},
    {.manager = "CSJNewInterstitialADMgr",
     .network = csj,
     .load = {"loadNewInteraction", {Placement, Two}},
     .show = {"showNewInteractionAd"},
     .hasCached = {"hasNewInteractionCachedFinished"},
     .messages = csjNewInterstitial,
     .lines = {.shown = "{1}",
               .loadError = "",
               .showError = "",
               .queryError = "[CSJ NewInteraction HasCachedAll] error: {1}"},
     .title = csjTitle},
    {.manager = "CSJFullscreenADMgr",
     .network = csj,
     .load = {"loadFullScreenAd", {Placement, Two}},
     .show = {"showFullScreenAd"},
     .hasCached = {"hasFullScreenCachedFinished"},
     .messages = csjFullscreen,
     .lines = {.shown = "{1}",
               .loadError = "",
               .showError = "",
               .queryError = "[CSJ FullScreen HasCachedAll] error: {1}"},
     .title = csjTitle},
    {.manager = "CSJRewardADMgr",
     .network = csj,
     .load = {"loadAd", {Placement, Two, User}},
     .show = {"showAd", {TextEmpty}},
     .hasCached = {"hasCachedFinished"},
     .messages = csjReward,
     .lines = {.loadError = "", .showError = "", .queryError = "[CSJ Reward HasCachedAll] error: {1}"},
     .title = ownTitle},

    {.manager = "GDTBannerADMgr",
     .network = gdt,
     .load = {"loadBanner", {Placement}},
     .show = {"showBanner"},
     .hasCached = {"hasBannerCachedFinished"},
     .close = {"closeBanner"},
     .messages = plainMessages,
     .title = "TEST"},
    {.manager = "GDTInterADMgr",
     .network = gdt,
     .load = {"loadInter", {Placement}},
     .show = {"showInter"},
     .hasCached = {"hasInterCachedFinished"},
     .messages = plainMessages,
     .title = "TEST"},
    {.manager = "GDTFullScreenADMgr",
     .network = gdt,
     .load = {"loadInter", {Placement}},
     .show = {"showInter"},
     .hasCached = {"hasInterCachedFinished"},
     .messages = plainMessages,
     .title = "TEST"},
    {.manager = "GDTRewardADMgr",
     .network = gdt,
     .load = {"loadRewardAd", {Placement, User}},
     .show = {"showRewardAd"},
     .hasCached = {"hasCachedFinished"},
     .messages = gdtReward,
     .title = "TEST"},

    {.manager = "KSFullScreenADMgr",
     .network = ks,
     .show = {"LoadFullScreen", {Placement}},
     .hasCached = {"hasCachedFinished"},
     .messages = ksMessages,
     .lines = ksLines},
    {.manager = "KSInterstitialADMgr",
     .network = ks,
     .show = {"LoadInterAd", {Placement}},
     .hasCached = {"hasCachedFinished"},
     .messages = ksMessages,
     .lines = ksLines},
    {.manager = "KSRewardADMgr",
     .network = ks,
     .show = {"LoadRewardAd", {Placement}},
     .hasCached = {"hasCachedFinished"},
     .messages = ksMessages,
     .lines = ksLines},

    {.manager = "LGFullscreenADMgr",
     .network = lg,
     .load = {"loadFullScreenAd", {Placement, Two}},
     .show = {"showFullScreenAd"},
     .hasCached = {"hasFullScreenCachedFinished"},
     .messages = lgMessages,
     .lines = {.loading = "{0} ADLoad:", .showing = "LG Full ADShow", .loadError = "", .showError = ""},
     .placement = "600673691",
     .title = ownTitle},
    {.manager = "LGRewardADMgr",
     .network = lg,
     .load = {"loadVideoAd", {Placement, Two, User}},
     .show = {"showVideoAd"},
     .hasCached = {"hasVideoCachedFinished"},
     .messages = lgMessages,
     .lines = {.loading = "{0} ADLoad:", .showing = "LG Reward ADShow:", .loadError = "", .showError = ""},
     .placement = "425643451",
     .title = ownTitle},

    {.manager = "MomoAdBannerMgr",
     .network = momo,
     .load = {"adLoadBannerAd", {Placement}},
     .show = {"adShowBannerAd", {TextOne}},
     .hasCached = {"hasBannerAdCachedFinished"},
     .messages = momoBanner,
     .lines = loadAdLines,
     .key = "6921",
     .loadsWhenShown = true},
    {.manager = "MomoAdInterstitialMgr",
     .network = momo,
     .load = {"adLoadInterstitialAd", {Placement}},
     .show = {"adShowInterstitialAd"},
     .hasCached = {"hasInterstitialAdCachedFinished"},
     .messages = momoInterstitial,
     .lines = loadAdLines,
     .key = "6921",
     .loadsWhenShown = true},
    {.manager = "MomoAdVideoADMgr",
     .network = momo,
     .load = {"adLoadVideoAd", {Placement}},
     .show = {"adShowVideoAd"},
     .hasCached = {"hasVideoAdCachedFinished"},
     .messages = momoVideo,
     .lines = loadAdLines,
     .key = "6921",
     .placement = "8506",
     .loadsWhenShown = true},

    {.manager = "YorvexBannerMgr",
     .network = yorvex,
     .load = {"adLoadBannerAd", {Placement}},
     .show = {"adShowBannerAd"},
     .hasCached = {"hasBannerAdCachedFinished"},
     .messages = yorvexBanner,
     .lines = loadAdLines,
     .key = "6921",
     .loadsWhenShown = true},
    {.manager = "YorvexInterstitialMgr",
     .network = yorvex,
     .load = {"adLoadInterstitialAd", {Placement}},
     .show = {"adShowInterstitialAd"},
     .hasCached = {"hasInterstitialAdCachedFinished"},
     .messages = yorvexInterstitial,
     .lines = loadAdLines,
     .key = "6921",
     .loadsWhenShown = true},
    {.manager = "YorvexVideoADMgr",
     .network = yorvex,
     .load = {"adLoadVideoAd", {Placement}},
     .show = {"adShowVideoAd"},
     .hasCached = {"hasVideoAdCachedFinished"},
     .messages = yorvexVideo,
     .lines = loadAdLines,
     .key = "6921",
     .placement = "8506",
     .loadsWhenShown = true},
    {.manager = "YorvexFullscreenMgr",
     .network = yorvex,
     .load = {"adLoadFullAd", {Placement}},
     .show = {"adShowFullAd"},
     .hasCached = {"hasFullAdCachedFinished"},
     .messages = yorvexFullscreen,
     .lines = loadAdLines,
     .key = "6921",
     .loadsWhenShown = true},

    {.manager = "QuenvixBannerADMgr",
     .network = quenvix,
     .load = {"adLoadBanner", {Placement}},
     .show = {"adShowBanner"},
     .hasCached = {"hasBannerCachedFinished"},
     .messages = quenvixBanner,
     .lines = {.loading = "{0} loadAd",
               .showing = "Quenvix adShowBanner",
               .loadError = "{0}ADLoad Error: {1}"},
     .key = "6921",
     .placement = "8508"},
    {.manager = "QuenvixInterstitialADMgr",
     .network = quenvix,
     .load = {"adLoadInterstitialAd", {Placement}},
     .show = {"adShowInterstitialAd"},
     .hasCached = {"hasInterstitialCachedFinished"},
     .messages = quenvixInterstitial,
     .lines = {.loading = "{0} loadAd",
               .showing = "Quenvix adShowInterstitialAd",
               .queryError = "{0} HasCached Error:{1}"},
     .key = "6921",
     .placement = "8507",
     .loadsWhenShown = true},
    {.manager = "QuenvixVideoADMgr",
     .network = quenvix,
     .load = {"adLoadVideoAd", {Placement}},
     .show = {"adShowVideoAd"},
     .hasCached = {"hasVideoAdCachedFinished"},
     .messages = quenvixVideo,
     .lines = loadAdLines,
     .key = "6921",
     .placement = "8506",
     .loadsWhenShown = true},
};

} // namespace

std::span<const AdvertSpec> AllAdvertSpecs()
{
    return specs;
}

const AdvertSpec& FindAdvertSpec(std::string_view manager)
{
    return *std::ranges::find(specs, manager, &AdvertSpec::manager);
}

void ForwardMessages(Component& self, EADSDKType type, std::span<const AdvertMessage> messages)
{
    for (const AdvertMessage& message : messages)
        World::Current().Get<Phone>().Receive(self, message.method, [type, &message](auto& received) {
            if (!message.error.empty())
                Log::Error(message.error, received);
            ADMgr* registry = ADMgr::Instance();
            if (registry && message.event)
                (registry->*message.event)
                    .Raise(type, Log::Filled(message.text, fmt::make_format_args(received)));
        });
}
