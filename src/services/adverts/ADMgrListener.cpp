#include "services/adverts/ADMgrListener.h"

#include "engine/object/ComponentType.h"

COMPONENT(ADMgrListener)

namespace {

bool NeedsRewardRequest(const AdvertKind& kind)
{
    return kind.orderKey != "GDT" && kind.orderKey != "KS" && kind.type != EADSDKType::CSJBanner &&
           kind.type != EADSDKType::CSJInterstitial;
}

} // namespace

void ADMgrListener::OnStart()
{
    ADMgr* registry = ADMgr::Instance();
    if (!registry)
        return;
    const std::pair<AdvertEvent*, std::string_view> events[] = {
        {&registry->OnADShow, "OnADShow"},         {&registry->OnADClose, "OnADClose"},
        {&registry->OnADComplete, "OnADComplete"}, {&registry->OnADLoadFail, "OnADLoadFail"},
        {&registry->OnADLoadOk, "OnADLoadOk"},     {&registry->OnADClicked, "OnADClicked"},
        {&registry->OnADSkiped, "OnADSkiped"}};
    for (const auto& [event, name] : events)
        event->Add(*this, [name = name](EADSDKType type, const std::string& message) {
            Log::Info("{0}:{1} Msg:{2}", name, KindOf(type).name, message);
        });
    registry->OnADShow.Add(*this, [this](EADSDKType type, auto&) { completed.erase(type); });
    registry->OnADComplete.Add(*this, [this](EADSDKType type, auto&) { completed.insert(type); });
    registry->OnADClose.Add(*this, [this](EADSDKType type, auto&) {
        if (completed.erase(type) && NeedsRewardRequest(KindOf(type)))
            RequestReward(type);
    });
}

void ADMgrListener::RequestReward(EADSDKType adSdkType)
{
    requests.push_back(adSdkType);
    if (requests.size() == 1)
        Start(HandleRequests());
}

Sequence ADMgrListener::HandleRequests()
{
    while (!requests.empty()) {
        co_await WaitReal(0.7f);
        Log::Info("RequestReward:{0}", KindOf(requests.front()).name);
        requests.pop_front();
    }
}
