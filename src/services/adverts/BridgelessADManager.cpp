// The managers of networks whose classes aren't part of the app. The configuration may name them and the game
// may call them like all others, but they never show an advert.
#include "engine/device/Phone.h"
#include "engine/object/ComponentType.h"
#include "services/adverts/AdvertSpec.h"

namespace {

struct GADManager : ADManagerBase {
    using ADManagerBase::ADManagerBase;
    void SetAPPKEY(const std::string&) override {}
    void SetPOSID(const std::string&) override {}
    void Listen(Component&) {}
};

// Accepts every request to show an advert, but shows nothing.
struct GADBannerManager : GADManager {
    using GADManager::GADManager;
    void ADLoad(const std::string& userId, bool useCount) override
    {
        GADManager::ADLoad(userId, useCount);
        hasCachedFinished = hasCachedFinished || m_WhenLoadFailTimes > 0;
    }
    bool ADShow() override { return true; }
    bool HasCached() const override { return hasCachedFinished; }

    bool hasCachedFinished = false;
};

// Its first load never ends, so all others are ignored.
struct GADVideoManager : GADManager {
    using GADManager::GADManager;
    void ADLoad(const std::string& userId, bool useCount) override
    {
        if (!std::exchange(isLoading, true))
            GADManager::ADLoad(userId, useCount);
    }

    bool isLoading = false;
};

struct ManagerWithoutSettings : ADManagerBase {
    using ADManagerBase::ADManagerBase;
    void SetAPPKEY(const std::string&) override { RejectSetting(); }
    void SetPOSID(const std::string&) override { RejectSetting(); }

private:
    [[noreturn]] void RejectSetting() const
    {
        throw std::runtime_error(fmt::format(
            "{} doesn't support settings: remove them from the client configuration", kind.manager));
    }
};

constexpr AdvertMessage fbMessages[] = {
    {"OnADShow", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"OnADClose", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"OnADComplete", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"OnADLoadFail", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"OnADClicked"},
};
constexpr AdvertMessage fbLoaded[] = {{"OnADLoadOk", &ADMgr::OnADLoadOk, "ADVIDEO_LOAD_SUCCESS"}};
constexpr AdvertMessage fbRewardLoaded[] = {{"OnADLoadOk"}};

struct FBManager : ManagerWithoutSettings {
    using ManagerWithoutSettings::ManagerWithoutSettings;
    void Listen(Component& self)
    {
        ForwardMessages(self, kind.type, fbMessages);
        ForwardMessages(self, kind.type, kind.style == EADStyle::RewardVideo ? fbRewardLoaded : fbLoaded);
    }
};

// Reports that it shows a loaded advert, but returns false.
struct FBBannerManager : FBManager {
    using FBManager::FBManager;
    void Listen(Component& self)
    {
        World::Current().Get<Phone>().Receive(self, "OnADLoadOk", [this](auto&) { isLoaded = true; });
        FBManager::Listen(self);
    }
    bool ADShow() override
    {
        if (std::exchange(isLoaded, false) && ADMgr::Instance())
            ADMgr::Instance()->OnADShow.Raise(kind.type, "ADVIDEO_SHOW");
        return false;
    }
    bool HasCached() const override { return isLoaded; }

    bool isLoaded = false;
};

constexpr AdvertMessage ironSourceInterstitial[] = {
    {"onInterstitialAdOpened", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"onInterstitialAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"onInterstitialAdShowSucceeded", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"onInterstitialAdLoadFailed", &ADMgr::OnADLoadFail, "ADVideoLoadFail"},
    {"onInterstitialAdReady"},
    {"onInterstitialAdClicked"},
};
constexpr AdvertMessage ironSourceVideo[] = {
    {"onRewardedVideoAdOpened", &ADMgr::OnADShow, "ADVIDEO_SHOW"},
    {"onRewardedVideoAdClosed", &ADMgr::OnADClose, "ADVIDEO_CLOSE"},
    {"onRewardedVideoAdRewarded", &ADMgr::OnADComplete, "ADVideoComplete"},
    {"onRewardedVideoAdShowFailed", &ADMgr::OnADShowFail, "{0}"},
    {"onRewardedVideoAdLoaded"},
    {"onRewardedVideoAdClicked"},
};

struct IronSourceManager : ManagerWithoutSettings {
    using ManagerWithoutSettings::ManagerWithoutSettings;
    void Listen(Component& self)
    {
        const bool isVideo = kind.style == EADStyle::RewardVideo;
        ForwardMessages(self, kind.type,
                        isVideo ? std::span(ironSourceVideo) : std::span(ironSourceInterstitial));
    }
    void InitSDK() override { Log::Info("Not Support!!"); }
    void ADLoad(const std::string& userId, bool useCount) override
    {
        ManagerWithoutSettings::ADLoad(userId, useCount);
        if (m_WhenLoadFailTimes > 0)
            Log::Info("{0}ADLoad Not Support!", kind.manager);
    }
    bool ADShow() override
    {
        Log::Info("{0}ADShow Not Support!", kind.manager);
        return false;
    }
};

struct GADBanner : CADManager<GADBanner, GADBannerManager> {};
struct GADInterstitial : CADManager<GADInterstitial, GADVideoManager> {};
struct GADReward : CADManager<GADReward, GADVideoManager> {};
struct FBBanner : CADManager<FBBanner, FBBannerManager> {};
struct FBInterstitial : CADManager<FBInterstitial, FBManager> {};
struct FBReward : CADManager<FBReward, FBManager> {};
struct IronSourceInterstitialADMgr : CADManager<IronSourceInterstitialADMgr, IronSourceManager> {};
struct IronSourceVideoADMgr : CADManager<IronSourceVideoADMgr, IronSourceManager> {};

} // namespace

COMPONENT(GADBanner)
COMPONENT(GADInterstitial)
COMPONENT(GADReward)
COMPONENT(FBBanner)
COMPONENT(FBInterstitial)
COMPONENT(FBReward)
COMPONENT(IronSourceInterstitialADMgr)
COMPONENT(IronSourceVideoADMgr)
