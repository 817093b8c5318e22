#include "services/adverts/CADManager.h"

namespace {

constexpr AdvertKind kinds[] = {
    {EADSDKType::GADReward, "GADReward", "GADReward", EADStyle::RewardVideo, "GAD"},
    {EADSDKType::GADInterstitial, "GADInterstitial", "GADInterstitial", EADStyle::FullScreenVideo, "GAD"},
    {EADSDKType::GADBanner, "GADBanner", "GADBanner", EADStyle::Banner, "GAD"},
    {EADSDKType::LGReward, "LGReward", "LGRewardADMgr", EADStyle::RewardVideo},
    {EADSDKType::LGFullscreen, "LGFullscreen", "LGFullscreenADMgr", EADStyle::FullScreenVideo},
    {EADSDKType::FBReward, "FBReward", "FBReward", EADStyle::RewardVideo},
    {EADSDKType::FBInterstitial, "FBInterstitial", "FBInterstitial", EADStyle::FullScreenVideo},
    {EADSDKType::FBBanner, "FBBanner", "FBBanner", EADStyle::Banner},
    {EADSDKType::CSJReward, "CSJReward", "CSJRewardADMgr", EADStyle::RewardVideo, "CSJ"},
    {EADSDKType::CSJFullscreen, "CSJFullscreen", "CSJFullscreenADMgr", EADStyle::FullScreenVideo, "CSJ"},
    {EADSDKType::CSJBanner, "CSJBanner", "CSJBannerADMgr", EADStyle::Banner, "CSJ"},
    {EADSDKType::CSJInterstitial, "CSJInterstitial", "CSJInterstitialADMgr", EADStyle::Interstitial, "CSJ"},
    {EADSDKType::CSJNewInterstitial, "CSJNewInterstitial", "CSJNewInterstitialADMgr", EADStyle::Interstitial,
     "CSJNEW"},
    {EADSDKType::QuenvixInter, "QuenvixInter", "QuenvixInterstitialADMgr", EADStyle::FullScreenVideo,
     "MTavrin"},
    {EADSDKType::QuenvixVideo, "QuenvixVideo", "QuenvixVideoADMgr", EADStyle::RewardVideo, "MTavrin"},
    {EADSDKType::QuenvixBanner, "QuenvixBanner", "QuenvixBannerADMgr", EADStyle::Banner, "MTavrin"},
    {EADSDKType::IronSourceInterstitial, "IronSourceInterstitial", "IronSourceInterstitialADMgr",
     EADStyle::FullScreenVideo},
    {EADSDKType::IronSourceVideo, "IronSourceVideo", "IronSourceVideoADMgr", EADStyle::RewardVideo},
    {EADSDKType::GDTReward, "GDTReward", "GDTRewardADMgr", EADStyle::RewardVideo, "GDT"},
    {EADSDKType::GDTInter, "GDTInter", "GDTInterADMgr", EADStyle::Interstitial, "GDT"},
    {EADSDKType::GDTBanner, "GDTBanner", "GDTBannerADMgr", EADStyle::Banner, "GDT"},
    {EADSDKType::GDTFullScreen, "GDTFullScreen", "GDTFullScreenADMgr", EADStyle::FullScreenVideo, "GDT"},
    {EADSDKType::YorvexInter, "YorvexInter", "YorvexInterstitialMgr", EADStyle::Interstitial, "MQuenby"},
    {EADSDKType::YorvexVideo, "YorvexVideo", "YorvexVideoADMgr", EADStyle::RewardVideo, "MQuenby"},
    {EADSDKType::YorvexBanner, "YorvexBanner", "YorvexBannerMgr", EADStyle::Banner, "MQuenby"},
    {EADSDKType::YorvexFull, "YorvexFull", "YorvexFullscreenMgr", EADStyle::FullScreenVideo, "MQuenby"},
    {EADSDKType::KSReward, "KSReward", "KSRewardADMgr", EADStyle::RewardVideo, "KS"},
    {EADSDKType::KSInterstitial, "KSInterstitial", "KSInterstitialADMgr", EADStyle::Interstitial, "KS"},
    {EADSDKType::KSFullScreen, "KSFullScreen", "KSFullScreenADMgr", EADStyle::FullScreenVideo, "KS"},
    {EADSDKType::MomoAdInter, "MomoAdInter", "MomoAdInterstitialMgr", EADStyle::Interstitial, "Momo"},
    {EADSDKType::MomoAdVideo, "MomoAdVideo", "MomoAdVideoADMgr", EADStyle::RewardVideo, "Momo"},
    {EADSDKType::MomoAdBanner, "MomoAdBanner", "MomoAdBannerMgr", EADStyle::Banner, "Momo"},
};

} // namespace

std::span<const AdvertKind> AllAdvertKinds()
{
    return kinds;
}

const AdvertKind& KindOf(EADSDKType type)
{
    return *std::ranges::find(kinds, type, &AdvertKind::type);
}

const AdvertKind* FindAdvertKind(std::string_view manager)
{
    const auto found = std::ranges::find(kinds, manager, &AdvertKind::manager);
    return found == std::end(kinds) ? nullptr : found;
}

void ADManagerBase::ADLoad(const std::string&, bool useCount)
{
    if (!useCount) {
        m_WhenLoadFailTimes = m_WhenLoadFailCount;
        return;
    }
    Log::Info("ADLoad Times:{0} Name:{1}", m_WhenLoadFailTimes, kind.manager);
    --m_WhenLoadFailTimes;
}
