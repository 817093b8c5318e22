#include "engine/device/Phone.h"
#include "engine/object/ComponentType.h"
#include "services/adverts/AdvertSpec.h"

namespace {

class BridgeADManager : public ADManagerBase {
public:
    explicit BridgeADManager(std::string_view manager)
        : ADManagerBase(manager), spec(FindAdvertSpec(manager)), key(spec.key), placement(spec.placement)
    {}
    void SetAPPKEY(const std::string& text) override { key = text; }
    void SetPOSID(const std::string& text) override { placement = text; }
    void InitSDK() override;
    void ADLoad(const std::string& userId, bool useCount) override;
    bool ADShow() override;
    void ADClose() override;
    bool HasCached() const override;

protected:
    void Listen(Component& self) { ForwardMessages(self, kind.type, spec.messages); }

private:
    PhoneValue Call(const AdvertCall& call, const std::string& userId = "") const;
    void WriteLine(Log::Level level, std::string_view line, std::string_view detail = "") const;

    const AdvertSpec& spec;
    std::string key, placement;
    PhoneClass* bridge = nullptr; // null before InitSDK, or if the phone has no such class
};

void BridgeADManager::WriteLine(Log::Level level, std::string_view line, std::string_view detail) const
{
    if (!line.empty())
        Log::Line(level, Log::Filled(line, fmt::make_format_args(kind.manager, detail)));
}

PhoneValue BridgeADManager::Call(const AdvertCall& call, const std::string& userId) const
{
    std::vector<PhoneValue> arguments;
    for (const AdvertArgument argument : call.arguments) {
        switch (argument) {
        case AdvertArgument::None:
            break;
        case AdvertArgument::Placement:
            arguments.emplace_back(placement);
            break;
        case AdvertArgument::User:
            arguments.emplace_back(userId);
            break;
        case AdvertArgument::Two:
            arguments.emplace_back(2);
            break;
        case AdvertArgument::TextOne:
            arguments.emplace_back(std::string("1"));
            break;
        case AdvertArgument::TextEmpty:
            arguments.emplace_back(std::string());
            break;
        }
    }
    AdvertSpec::caller = &spec;
    return bridge->CallStatic(call.method, arguments);
}

void BridgeADManager::InitSDK()
{
    const AdvertNetwork& network = spec.network;
    bridge = World::Current().Get<Phone>().FindClass(network.bridge);
    if (!bridge) {
        WriteLine(Log::Level::Error, network.notFoundError);
        return;
    }
    try {
        if (network.hasEnableDebug)
            bridge->CallStatic("enableDebug", {false, false});
        std::vector<PhoneValue> arguments = {PhoneActivity(), key};
        if (!spec.title.empty())
            arguments.emplace_back(std::string(spec.title));
        bridge->CallStatic("bind", arguments);
    } catch (const std::exception& problem) {
        WriteLine(network.bindErrorLevel, network.bindError, problem.what());
    }
}

void BridgeADManager::ADLoad(const std::string& userId, bool useCount)
{
    ADManagerBase::ADLoad(userId, useCount);
    if (m_WhenLoadFailTimes <= 0)
        return;
    WriteLine(Log::Level::Info, spec.lines.loading);
    if (!bridge || spec.load.method.empty())
        return;
    try {
        Call(spec.load, userId);
    } catch (const std::exception& problem) {
        if (spec.lines.loadError.empty())
            throw;
        WriteLine(Log::Level::Info, spec.lines.loadError, problem.what());
    }
}

bool BridgeADManager::ADShow()
{
    WriteLine(Log::Level::Info, spec.lines.showing);
    if (!bridge)
        return false;
    try {
        if (spec.loadsWhenShown && !HasCached()) {
            ADLoad("", false);
            return false;
        }
        const PhoneValue answer = Call(spec.show);
        const bool* flag = std::get_if<bool>(&answer); // most networks return nothing
        const bool isShown = !flag || *flag;
        WriteLine(Log::Level::Info, spec.lines.shown, isShown ? "True" : "False");
        return isShown;
    } catch (const std::exception& problem) {
        if (spec.lines.showError.empty())
            throw;
        WriteLine(spec.lines.showErrorLevel, spec.lines.showError, problem.what());
        return false;
    }
}

void BridgeADManager::ADClose()
{
    if (!bridge || spec.close.method.empty())
        return;
    try {
        Call(spec.close);
    } catch (const std::exception& problem) {
        WriteLine(Log::Level::Error, "{0} ADClose Error:{1}", problem.what());
    }
}

bool BridgeADManager::HasCached() const
{
    if (!bridge)
        return false;
    try {
        const PhoneValue answer = Call(spec.hasCached);
        const bool* isCached = std::get_if<bool>(&answer);
        return isCached && *isCached;
    } catch (const std::exception& problem) {
        WriteLine(Log::Level::Error, spec.lines.queryError, problem.what());
        return false;
    }
}

} // namespace

#define BRIDGE_MANAGER(Type)                                                                                 \
    namespace {                                                                                              \
    struct Type : CADManager<Type, BridgeADManager> {};                                                      \
    }                                                                                                        \
    COMPONENT(Type)

BRIDGE_MANAGER(CSJBannerADMgr)
BRIDGE_MANAGER(CSJInterstitialADMgr)
BRIDGE_MANAGER(CSJNewInterstitialADMgr)
BRIDGE_MANAGER(CSJFullscreenADMgr)
BRIDGE_MANAGER(CSJRewardADMgr)
BRIDGE_MANAGER(GDTBannerADMgr)
BRIDGE_MANAGER(GDTInterADMgr)
BRIDGE_MANAGER(GDTFullScreenADMgr)
BRIDGE_MANAGER(GDTRewardADMgr)
BRIDGE_MANAGER(KSFullScreenADMgr)
BRIDGE_MANAGER(KSInterstitialADMgr)
BRIDGE_MANAGER(KSRewardADMgr)
BRIDGE_MANAGER(LGFullscreenADMgr)
BRIDGE_MANAGER(LGRewardADMgr)
BRIDGE_MANAGER(MomoAdBannerMgr)
BRIDGE_MANAGER(MomoAdInterstitialMgr)
BRIDGE_MANAGER(MomoAdVideoADMgr)
BRIDGE_MANAGER(YorvexBannerMgr)
BRIDGE_MANAGER(YorvexInterstitialMgr)
BRIDGE_MANAGER(YorvexVideoADMgr)
BRIDGE_MANAGER(YorvexFullscreenMgr)
BRIDGE_MANAGER(QuenvixBannerADMgr)
BRIDGE_MANAGER(QuenvixInterstitialADMgr)
BRIDGE_MANAGER(QuenvixVideoADMgr)
