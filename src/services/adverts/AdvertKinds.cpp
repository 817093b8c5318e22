#include "services/adverts/CADManager.h"

namespace {

constexpr AdvertKind kinds[] = {
    {EADSDKType::GADReward, "GADReward", "GADReward", EADStyle::RewardVideo},
    {EADSDKType::GADInterstitial, "GADInterstitial", "GADInterstitial", EADStyle::FullScreenVideo},
    {EADSDKType::GADBanner, "GADBanner", "GADBanner", EADStyle::Banner},
    {EADSDKType::LGReward, "LGReward", "LGRewardADMgr", EADStyle::RewardVideo},
    {EADSDKType::LGFullscreen, "LGFullscreen", "LGFullscreenADMgr", EADStyle::FullScreenVideo},
    {EADSDKType::FBReward, "FBReward", "FBReward", EADStyle::RewardVideo},
    {EADSDKType::FBInterstitial, "FBInterstitial", "FBInterstitial", EADStyle::FullScreenVideo},
    {EADSDKType::FBBanner, "FBBanner", "FBBanner", EADStyle::Banner},
    {EADSDKType::CSJReward, "CSJReward", "CSJRewardADMgr", EADStyle::RewardVideo},
    {EADSDKType::CSJFullscreen, "CSJFullscreen", "CSJFullscreenADMgr", EADStyle::FullScreenVideo},
    {EADSDKType::CSJBanner, "CSJBanner", "CSJBannerADMgr", EADStyle::Banner},
    {EADSDKType::CSJInterstitial, "CSJInterstitial", "CSJInterstitialADMgr", EADStyle::Interstitial},
    {EADSDKType::CSJNewInterstitial, "CSJNewInterstitial", "CSJNewInterstitialADMgr", EADStyle::Interstitial},
    {EADSDKType::QuenvixInter, "QuenvixInter", "QuenvixInterstitialADMgr", EADStyle::FullScreenVideo},
    {EADSDKType::QuenvixVideo, "QuenvixVideo", "QuenvixVideoADMgr", EADStyle::RewardVideo},
    {EADSDKType::QuenvixBanner, "QuenvixBanner", "QuenvixBannerADMgr", EADStyle::Banner},
    {EADSDKType::IronSourceInterstitial, "IronSourceInterstitial", "IronSourceInterstitialADMgr",
     EADStyle::FullScreenVideo},
    {EADSDKType::IronSourceVideo, "IronSourceVideo", "IronSourceVideoADMgr", EADStyle::RewardVideo},
    {EADSDKType::GDTReward, "GDTReward", "GDTRewardADMgr", EADStyle::RewardVideo},
    {EADSDKType::GDTInter, "GDTInter", "GDTInterADMgr", EADStyle::Interstitial},
    {EADSDKType::GDTBanner, "GDTBanner", "GDTBannerADMgr", EADStyle::Banner},
    {EADSDKType::GDTFullScreen, "GDTFullScreen", "GDTFullScreenADMgr", EADStyle::FullScreenVideo},
    {EADSDKType::YorvexInter, "YorvexInter", "YorvexInterstitialMgr", EADStyle::Interstitial},
    {EADSDKType::YorvexVideo, "YorvexVideo", "YorvexVideoADMgr", EADStyle::RewardVideo},
    {EADSDKType::YorvexBanner, "YorvexBanner", "YorvexBannerMgr", EADStyle::Banner},
    {EADSDKType::YorvexFull, "YorvexFull", "YorvexFullscreenMgr", EADStyle::FullScreenVideo},
    {EADSDKType::KSReward, "KSReward", "KSRewardADMgr", EADStyle::RewardVideo},
    {EADSDKType::KSInterstitial, "KSInterstitial", "KSInterstitialADMgr", EADStyle::Interstitial},
    {EADSDKType::KSFullScreen, "KSFullScreen", "KSFullScreenADMgr", EADStyle::FullScreenVideo},
    {EADSDKType::MomoAdInter, "MomoAdInter", "MomoAdInterstitialMgr", EADStyle::Interstitial},
    {EADSDKType::MomoAdVideo, "MomoAdVideo", "MomoAdVideoADMgr", EADStyle::RewardVideo},
    {EADSDKType::MomoAdBanner, "MomoAdBanner", "MomoAdBannerMgr", EADStyle::Banner},
};

} // namespace

std::span<const AdvertKind> AllAdvertKinds()
{
    return kinds;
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
