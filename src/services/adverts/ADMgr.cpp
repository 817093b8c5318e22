#include "services/adverts/ADMgr.h"

#include "engine/data/Value.h"
#include "engine/object/ComponentType.h"
#include "services/AdMgrHelper.h"

#include <charconv>

COMPONENT(ADMgr)

namespace {

IADManager& Make(const AdvertKind& kind)
{
    return dynamic_cast<IADManager&>(
        GameObject::Create(kind.manager).Add(*ComponentType::Find(kind.manager)));
}

void Configure(IADManager& manager, const Value& settings)
{
    if (!settings.Is(Value::Kind::Record))
        throw std::runtime_error("The settings of an advert manager must be a JSON object");
    for (const auto& [name, value] : settings.Members()) {
        const std::string text = value.Is(Value::Kind::Text) ? value.AsText() : value.ToJson();
        if (name == "SetAPPKEY")
            manager.SetAPPKEY(text);
        else if (name == "SetPOSID")
            manager.SetPOSID(text);
        else
            throw std::runtime_error("Unknown setting of an advert manager: " + name);
    }
}

} // namespace

void ADMgr::OnStart()
{
    gameObject().MoveToScene(World::Current().LastingScene());
    OnADComplete.Add(*this, [this](EADSDKType type, auto&) { LoadAD(int(type), DEFAULT_USER, false); });
    OnADLoadFail.Add(*this, [this](EADSDKType type, auto&) { LoadAD(int(type), DEFAULT_USER, true); });
    AdMgrHelper::Init(*this);
}

void ADMgr::InitSDK(const std::string& jsonConfig)
{
    if (mHasInitSDK || jsonConfig.empty())
        return;
    std::string error;
    const std::optional<Value> config = Value::FromJson(jsonConfig, &error);
    if (!config)
        throw std::runtime_error(error);
    for (const auto& [name, settings] : config->Members()) {
        // Creates only advert managers. The configuration comes from outside, and must not be able to create
        // anything else.
        const AdvertKind* kind = FindAdvertKind(name);
        if (!kind)
            continue;
        IADManager& manager = Make(*kind);
        Configure(manager, settings);
        manager.InitSDK();
        managers[int(kind->type)] = &manager;
        mAllADType.push_back(int(kind->type));
    }
    mHasInitSDK = true;
}

void ADMgr::InitSDKByType(int sdkType)
{
    static constexpr int supported[] = {201, 202, 401, 402, 403, 404, 405, 501,
                                        502, 503, 701, 702, 703, 803, 1003};
    if (std::ranges::find(supported, sdkType) == std::end(supported))
        return Log::Info("other ad sdk");
    IADManager*& manager = managers[sdkType];
    if (!manager)
        manager = &Make(KindOf(EADSDKType(sdkType)));
    manager->InitSDK();
}

bool ADMgr::ParseConfig(const std::string& config)
{
    std::vector<int> types;
    for (size_t at = 0; at < config.size();) {
        const size_t comma = std::min(config.find(',', at), config.size());
        const char* const end = config.data() + comma;
        const auto [next, error] = std::from_chars(config.data() + at, end, types.emplace_back());
        if (error != std::errc() || next != end)
            return false;
        at = comma + 1;
    }
    mAllADType.insert(mAllADType.end(), types.begin(), types.end());
    return !types.empty();
}

IADManager* ADMgr::Find(int sdkType) const
{
    const auto found = managers.find(sdkType);
    return found == managers.end() ? nullptr : found->second;
}

void ADMgr::LoadAD(int sdkType, const std::string& userId, bool useCount)
{
    IADManager* manager = Find(sdkType);
    if (!manager)
        return;
    try {
        manager->ADLoad(userId, useCount);
    } catch (const std::exception& problem) {
        Log::Error("An advert of type {0} can't be loaded: {1}", sdkType, problem.what());
    }
}

void ADMgr::LoadAD(int sdkType)
{
    LoadAD(sdkType, std::to_string(++id_gen), false);
}

void ADMgr::LoadADAutoAll()
{
    for (const auto& [type, manager] : managers)
        LoadAD(type);
}

bool ADMgr::ShowADByADType(int sdkType)
{
    IADManager* manager = Find(sdkType);
    try {
        return manager && manager->ADShow();
    } catch (const std::exception& problem) {
        Log::Error("An advert of type {0} can't be shown: {1}", sdkType, problem.what());
        return false;
    }
}

bool ADMgr::HasCachedByType(int sdkType) const
{
    const IADManager* manager = Find(sdkType);
    return manager && manager->HasCached();
}

void ADMgr::ADForceClose(int sdkType)
{
    if (IADManager* manager = Find(sdkType))
        manager->ADClose();
}

IADManager* ADMgr::TryGetOneAD(int sdkType, EADStyle style) const
{
    IADManager* manager = Find(sdkType);
    return manager && manager->ADStyle() == style ? manager : nullptr;
}

EADStyle ADMgr::GetADStyle(int sdkType) const
{
    const IADManager* manager = Find(sdkType);
    return manager ? manager->ADStyle() : EADStyle::RewardVideo;
}

void ADMgr::ADLoad(int sdkType)
{
    if (!mHasInitSDK)
        return;
    for (const int type : sdkType == -1 ? mAllADType : std::vector{sdkType})
        if (!HasCachedByType(type))
            LoadAD(type, DEFAULT_USER, false);
}

bool ADMgr::HasCached(EADStyle style) const
{
    return mHasInitSDK && std::ranges::any_of(mAllADType, [&](int type) {
               return TryGetOneAD(type, style) && HasCachedByType(type);
           });
}

void ADMgr::ADShowBase(EADStyle style)
{
    if (!mHasInitSDK)
        return;
    retry.Stop();
    if (!ShowFirstReady(style))
        retry = Start(ShowLater(style));
}

Sequence ADMgr::ShowLater(EADStyle style)
{
    co_await WaitReal(1.0f);
    ShowFirstReady(style);
}

bool ADMgr::ShowFirstReady(EADStyle style)
{
    for (const int type : mAllADType) {
        if (!TryGetOneAD(type, style))
            continue;
        if (!HasCachedByType(type))
            LoadAD(type, DEFAULT_USER, false);
        else if (ShowADByADType(type))
            return true;
    }
    return false;
}
