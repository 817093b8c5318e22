#include "services/adverts/AdvertSpec.h"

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

// CSJ. Whoever skips an advert of these three has watched it, as far as this network cares.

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

// KS loads by itself once it is bound.

constexpr AdvertNetwork ks{"com.qorvane.kssdk.KSADBridge", "[KSADMgr] init sdk fail.",
                           "[KSADMgr] init sdk fail: {1}", Log::Level::Warning, false};
constexpr AdvertLines ksLines{.showFails = "{0}ADLoad Error: {1}", .showFailsAs = Log::Level::Info};
constexpr AdvertMessage ksMessages[] = {
    {"OnADShow", &ADMgr::OnADShow},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"OnADComplete", &ADMgr::OnADComplete},
    {"OnADSkip", &ADMgr::OnADSkiped},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "{0}"},
    {"OnADLoadOk", &ADMgr::OnADLoadOk},
    {"OnADClicked", &ADMgr::OnADClicked},
};

// LG. Its key has to come with the configuration.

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

constexpr std::string_view ownTitle = "蓝莓集市", csjTitle = "云梯演练场";

constexpr AdvertSpec specs[] = {
    {.manager = "CSJBannerADMgr",
     .network = csj,
     .load = {"loadBanner", {Place}},
     .show = {"showBanner"},
     .hasCached = {"hasBannerCachedFinished"},
     .close = {"closeBanner"},
     .messages = plainMessages,
     .lines = {.loadFails = "{0}ADLoad Error: {1}"},
     .title = csjTitle},
    {.manager = "CSJInterstitialADMgr",
     .network = csj,
     .load = {"loadInteraction", {Place}},
     .show = {"showInteractionAd"},
     .hasCached = {"hasInteractionFinished"},
     .messages = csjInterstitial,
     .lines = {.loadFails = "{0}ADLoad Error: {1}",
               .queryFails = "[CSJ Interaction HasCachedAll] error: {1}"},
     .title = csjTitle},
    {.manager = "CSJNewInterstitialADMgr",
     .network = csj,
     .load = {"loadNewInteraction", {Place, Two}},
     .show = {"showNewInteractionAd"},
     .hasCached = {"hasNewInteractionCachedFinished"},
     .messages = csjNewInterstitial,
     .lines = {.shown = "{1}",
               .loadFails = "",
               .showFails = "",
               .queryFails = "[CSJ NewInteraction HasCachedAll] error: {1}"},
     .title = csjTitle},
    {.manager = "CSJFullscreenADMgr",
     .network = csj,
     .load = {"loadFullScreenAd", {Place, Two}},
     .show = {"showFullScreenAd"},
     .hasCached = {"hasFullScreenCachedFinished"},
     .messages = csjFullscreen,
     .lines = {.shown = "{1}",
               .loadFails = "",
               .showFails = "",
               .queryFails = "[CSJ FullScreen HasCachedAll] error: {1}"},
     .title = csjTitle},
    {.manager = "CSJRewardADMgr",
     .network = csj,
     .load = {"loadAd", {Place, Two, User}},
     .show = {"showAd", {TextEmpty}},
     .hasCached = {"hasCachedFinished"},
     .messages = csjReward,
     .lines = {.loadFails = "", .showFails = "", .queryFails = "[CSJ Reward HasCachedAll] error: {1}"},
     .title = ownTitle},

    {.manager = "GDTBannerADMgr",
     .network = gdt,
     .load = {"loadBanner", {Place}},
     .show = {"showBanner"},
     .hasCached = {"hasBannerCachedFinished"},
     .close = {"closeBanner"},
     .messages = plainMessages,
     .title = "TEST"},
    {.manager = "GDTInterADMgr",
     .network = gdt,
     .load = {"loadInter", {Place}},
     .show = {"showInter"},
     .hasCached = {"hasInterCachedFinished"},
     .messages = plainMessages,
     .title = "TEST"},
    {.manager = "GDTFullScreenADMgr",
     .network = gdt,
     .load = {"loadInter", {Place}},
     .show = {"showInter"},
     .hasCached = {"hasInterCachedFinished"},
     .messages = plainMessages,
     .title = "TEST"},
    {.manager = "GDTRewardADMgr",
     .network = gdt,
     .load = {"loadRewardAd", {Place, User}},
     .show = {"showRewardAd"},
     .hasCached = {"hasCachedFinished"},
     .messages = gdtReward,
     .title = "TEST"},

    {.manager = "KSFullScreenADMgr",
     .network = ks,
     .show = {"LoadFullScreen", {Place}},
     .hasCached = {"hasCachedFinished"},
     .messages = ksMessages,
     .lines = ksLines},
    {.manager = "KSInterstitialADMgr",
     .network = ks,
     .show = {"LoadInterAd", {Place}},
     .hasCached = {"hasCachedFinished"},
     .messages = ksMessages,
     .lines = ksLines},
    {.manager = "KSRewardADMgr",
     .network = ks,
     .show = {"LoadRewardAd", {Place}},
     .hasCached = {"hasCachedFinished"},
     .messages = ksMessages,
     .lines = ksLines},

    {.manager = "LGFullscreenADMgr",
     .network = lg,
     .load = {"loadFullScreenAd", {Place, Two}},
     .show = {"showFullScreenAd"},
     .hasCached = {"hasFullScreenCachedFinished"},
     .messages = lgMessages,
     .lines = {.loading = "{0} ADLoad:", .showing = "LG Full ADShow", .loadFails = "", .showFails = ""},
     .place = "600673691",
     .title = ownTitle},
    {.manager = "LGRewardADMgr",
     .network = lg,
     .load = {"loadVideoAd", {Place, Two, User}},
     .show = {"showVideoAd"},
     .hasCached = {"hasVideoCachedFinished"},
     .messages = lgMessages,
     .lines = {.loading = "{0} ADLoad:", .showing = "LG Reward ADShow:", .loadFails = "", .showFails = ""},
     .place = "425643451",
     .title = ownTitle},
};

} // namespace

const AdvertSpec& FindAdvertSpec(std::string_view manager)
{
    return *std::ranges::find(specs, manager, &AdvertSpec::manager);
}
