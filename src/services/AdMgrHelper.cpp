#include "services/AdMgrHelper.h"

#include "arena/AudioManager.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "services/adverts/AdvertSpec.h"
#include "services/Reporter.h"

namespace {

struct Callbacks {
    std::function<void()> onSuccess, onFail;
};

struct PendingAdvert {
    double since;
    int type;
    EADSDKType advert;
};

struct {
    // In real seconds. Both begin with the start of the run, so that such adverts only come some time after
    // it. Banners may come at once.
    double lastFullScreenAD = 0.0, lastDieAD = 0.0;
    std::optional<double> lastBannerClose;

    // By advert, since an advert may report its end after another one was shown.
    std::map<EADSDKType, Callbacks> callbacks;
    int adHandle = 0;
    bool isPauseMusic = false;
    std::optional<PendingAdvert> pending; // accepted by its network, but not shown yet
} run;
constexpr float ShowTimeout = 10.0f;

bool IsOver(double since, int seconds)
{
    return GameClock().real - since >= seconds;
}

void Report(EADSDKType type, const char* action)
{
    static constexpr const char* categories[] = {"ADBanner_", "ADInter_", "ADReward_", "ADFullScreen_"};
    const AdvertKind& kind = KindOf(type);
    Reporter::Event(fmt::format("ev_{}{}_{}", categories[int(kind.style)], kind.name, action));
}

// Returns the networks to try, in order. Empty while adverts of this type have to wait.
std::span<const std::string> NetworkOrder(int type)
{
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    switch (type) {
    case 1:
        if (config.EnableADBanner && config.EnableADBannerCountTimes != 0 && !config.ADBannerClose &&
            (!run.lastBannerClose || IsOver(*run.lastBannerClose, config.EnableADBannerTime)))
            return config.OrderADBanner;
        break;
    case 2:
        if (config.EnableADFullScreen && IsOver(run.lastFullScreenAD, config.EnableADIntervalTime))
            return config.OrderADFullScreen;
        break;
    case 3:
        if (config.EnableADReward)
            return config.OrderADReward;
        break;
    case 4:
        if (config.EnableADInterstitial)
            return config.OrderADInterstitial;
        break;
    }
    return {};
}

bool IsOfType(const AdvertKind& kind, int type)
{
    if (kind.type == EADSDKType::GADInterstitial) // although its style is full screen
        return type == 4;
    static constexpr int types[] = {1, 4, 3, 2};
    return types[int(kind.style)] == type;
}

void Load(ADMgr& registry, const AdvertKind& kind)
{
    registry.LoadAD(int(kind.type), std::to_string(Random::Effects().Range(1, 10'000'000)), false);
}

// Shows the first advert that is ready. Networks without one are asked to load one for the next time.
EADSDKType ShowFirstReady(ADMgr& registry, int type)
{
    for (const std::string& key : NetworkOrder(type)) {
        const auto kind = std::ranges::find_if(AllAdvertKinds(), [&](const AdvertKind& each) {
            return !key.empty() && each.orderKey == key && IsOfType(each, type);
        });
        if (kind == AllAdvertKinds().end())
            continue;
        if (!registry.HasCachedByType(int(kind->type))) {
            Load(registry, *kind);
            continue;
        }
        Report(kind->type, "Request");
        if (registry.ShowADByADType(int(kind->type)))
            return kind->type;
    }
    return EADSDKType::None;
}

void SetPlaying(bool isPlaying, bool isSilent = false)
{
    LoginHelper::sendSwitchHeartBeatState(isPlaying);
    if (isPlaying)
        LoginHelper::ForceUpdate(); // sends what is buffered before the app is in the background
    if (std::exchange(run.isPauseMusic, isSilent) != isSilent && AudioManager::Exists())
        AudioManager::Instance().OnPauseAudio(isSilent);
}

// Ends the wait for an advert that has appeared, ended or failed. Another pending advert isn't affected.
void RemovePending(EADSDKType type)
{
    if (run.pending && run.pending->advert == type)
        run.pending.reset();
}

// Lets the game continue after an advert has ended or failed, unless another one is about to appear.
void ContinueAfter(EADSDKType type)
{
    RemovePending(type);
    if (!run.pending)
        SetPlaying(false);
}

// Tells players who have asked for a video why there is none. They don't ask for adverts of other types, or
// for those without a reward.
void ReportNone(int type, const std::function<void()>& onSuccess)
{
    if (type == 3 && onSuccess && LoginHelper::showToast)
        LoginHelper::showToast(
            Localization::Text(ServerConfig::ins.mLogin ? "advert_none" : "lobby_offline"));
}

// Ends the wait for an advert that its network can't show after all.
void GiveUp(EADSDKType type)
{
    if (run.pending && run.pending->advert == type)
        ReportNone(run.pending->type, run.callbacks[type].onSuccess);
    ContinueAfter(type);
}

// Some networks accept an advert, and then neither show it nor report anything. After a timeout, the game
// continues as if the advert had been closed. If it appears later, it still earns its reward.
Sequence GiveUpPendingAdvert(double since)
{
    co_await WaitReal(ShowTimeout);
    if (run.pending && run.pending->since == since)
        GiveUp(run.pending->advert);
}

void CountClosedBanner()
{
    ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    config.ADBannerClose = true;
    run.lastBannerClose = GameClock().real;
    if (config.EnableADBannerCountTimes > 0)
        --config.EnableADBannerCountTimes;
}

// Calls one of the callbacks that wait for this advert, and removes both.
void Finish(EADSDKType type, std::function<void()> Callbacks::* call)
{
    const auto waiting = run.callbacks.extract(type);
    if (waiting && waiting.mapped().*call)
        (waiting.mapped().*call)();
}

} // namespace

void AdMgrHelper::Init(ADMgr& registry)
{
    run = {};
    run.lastFullScreenAD = run.lastDieAD = GameClock().real;
    registry.OnADComplete.Add(registry, [](EADSDKType type, auto&) {
        ContinueAfter(type);
        Report(type, "Complete");
        if (run.adHandle == 0)
            Finish(type, &Callbacks::onSuccess);
    });
    registry.OnADClose.Add(registry, [](EADSDKType type, auto&) {
        ContinueAfter(type);
        if (type == EADSDKType::YorvexBanner)
            CountClosedBanner();
        Report(type, "Close");
    });
    registry.OnADSkiped.Add(registry, [](EADSDKType type, auto&) {
        ContinueAfter(type);
        Report(type, "Skip");
    });
    registry.OnADShowFail.Add(registry, [](EADSDKType type, auto&) {
        GiveUp(type);
        Finish(type, &Callbacks::onFail);
    });
    registry.OnADShow.Add(registry, [](EADSDKType type, auto&) {
        RemovePending(type);
        Report(type, "Show");
    });
    registry.OnADClicked.Add(registry, [](EADSDKType type, auto&) { Report(type, "Click"); });
    registry.OnADLoadOk.Add(registry, [](EADSDKType type, auto&) { Report(type, "LoadOk"); });
    registry.OnADLoadFail.Add(registry, [](EADSDKType type, auto&) {
        // KS loads an advert only when it is to be shown. Other networks have already loaded the pending one.
        if (run.pending && run.pending->advert == type && KindOf(type).orderKey == "KS")
            GiveUp(type);
        Report(type, "LoadFail");
    });
}

void AdMgrHelper::Preload(ADMgr& registry)
{
    for (const AdvertKind& kind : AllAdvertKinds())
        if (!kind.orderKey.empty() && kind.orderKey != "MTavrin") // this network loads only on demand
            Load(registry, kind);
}

bool AdMgrHelper::ShowAD(int type, std::function<void()> successCall, std::function<void()> failCall)
{
    // Some networks load an advert only when it is to be shown. A player who asks again meanwhile would watch
    // two adverts for one reward. Adverts of other types must not replace the video that is pending.
    if (run.pending && (run.pending->type == type || run.pending->type == 3))
        return false;
    ADMgr* registry = ADMgr::Instance();
    const EADSDKType advert = registry ? ShowFirstReady(*registry, type) : EADSDKType::None;
    if (advert == EADSDKType::None) {
        ReportNone(type, successCall);
        return false;
    }
    run.callbacks[advert] = {std::move(successCall), std::move(failCall)};
    run.adHandle = 0;
    if (type == 2)
        run.lastFullScreenAD = GameClock().real;
    if (type != 1) { // all others may put the game into the background
        SetPlaying(true, type != 4);
        run.pending = {GameClock().real, type, advert};
        registry->Start(GiveUpPendingAdvert(run.pending->since));
    }
    return true;
}

void AdMgrHelper::SwitchAdHandle(int handle)
{
    run.adHandle = handle;
}

bool AdMgrHelper::checkDieADCanShow()
{
    return IsOver(run.lastDieAD, ConfigDyncmicClient::ins.EnableADDieIntervalTime);
}

void AdMgrHelper::setDieADShowTime()
{
    run.lastDieAD = GameClock().real;
}
