#include "services/adverts/ADMgr.h"

#include "engine/data/Value.h"
#include "engine/object/ComponentType.h"
#include "services/AdMgrHelper.h"

COMPONENT(ADMgr)

namespace {

void Configure(IADManager& manager, const Value& settings)
{
    if (!settings.Is(Value::Kind::Record))
        throw std::runtime_error("An advert manager's settings are no record");
    for (const auto& [name, value] : settings.members) {
        const std::string text = value.Is(Value::Kind::Text) ? value.AsText() : value.ToJson();
        if (name == "SetAPPKEY")
            manager.SetAPPKEY(text);
        else if (name == "SetPOSID")
            manager.SetPOSID(text);
        else
            throw std::runtime_error("Advert managers have no setting " + name);
    }
}

} // namespace

void ADMgr::OnStart()
{
    gameObject().MoveToScene(World::Current().LastingScene());
    OnADComplete.Add(*this, [this](EADSDKType type, auto&) { LoadAD(int(type), DEFAULT_USER, false); });
    OnADLoadFail.Add(*this, [this](EADSDKType type, auto&) { LoadAD(int(type), DEFAULT_USER, true); });
    AdMgrHelper::Init(*this);
    const std::pair<AdvertEvent*, std::string_view> events[] = {
        {&OnADShow, "OnADShow"},         {&OnADClose, "OnADClose"},   {&OnADComplete, "OnADComplete"},
        {&OnADLoadFail, "OnADLoadFail"}, {&OnADLoadOk, "OnADLoadOk"}, {&OnADClicked, "OnADClicked"},
        {&OnADSkiped, "OnADSkiped"}};
    for (const auto& [event, name] : events)
        event->Add(*this, [name = name](EADSDKType type, const std::string& message) {
            const auto kind = std::ranges::find(AllAdvertKinds(), type, &AdvertKind::type);
            Log::Info("{0}:{1} Msg:{2}", name, kind->name, message);
        });
}

void ADMgr::InitSDK(const std::string& jsonConfig)
{
    if (mHasInitSDK || jsonConfig.empty())
        return;
    std::string error;
    const std::optional<Value> config = Value::FromJson(jsonConfig, &error);
    if (!config)
        throw std::runtime_error(error);
    for (const auto& [name, settings] : config->members) {
        // Only adverts: the document comes from outside and must not make any other class.
        const AdvertKind* kind = FindAdvertKind(name);
        const ComponentType* type = kind ? ComponentType::Find(name) : nullptr;
        if (!type)
            continue;
        auto& manager = dynamic_cast<IADManager&>(GameObject::Create(name).Add(*type));
        Configure(manager, settings);
        manager.InitSDK();
        managers[int(kind->type)] = &manager;
        mAllADType.push_back(int(kind->type));
    }
    mHasInitSDK = true;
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
        Log::Error("Advert {0} doesn't load: {1}", sdkType, problem.what());
    }
}

bool ADMgr::ShowADByADType(int sdkType)
{
    IADManager* manager = Find(sdkType);
    try {
        return manager && manager->ADShow();
    } catch (const std::exception& problem) {
        Log::Error("Advert {0} doesn't show: {1}", sdkType, problem.what());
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
