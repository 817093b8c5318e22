// The base classes of all advert managers. A manager is responsible for one format of one network. It calls
// the network's own class on the phone, and turns the answers into events of ADMgr.
#pragma once

#include "engine/object/Singleton.h"

#include <span>

enum class EADStyle { None = -1, Banner, Interstitial, RewardVideo, FullScreenVideo };

// The hundreds stand for the network. The last digit counts its managers, in a different order for each
// network.
enum class EADSDKType {
    None = -1,
    GADReward = 101,
    GADInterstitial = 102,
    GADBanner = 103,
    LGReward = 201,
    LGFullscreen = 202,
    FBReward = 301,
    FBInterstitial = 302,
    FBBanner = 303,
    CSJReward = 401,
    CSJFullscreen = 402,
    CSJBanner = 403,
    CSJInterstitial = 404,
    CSJNewInterstitial = 405,
    QuenvixInter = 501,
    QuenvixVideo = 502,
    QuenvixBanner = 503,
    IronSourceInterstitial = 601,
    IronSourceVideo = 602,
    GDTReward = 701,
    GDTInter = 702,
    GDTBanner = 703,
    GDTFullScreen = 704,
    YorvexInter = 801,
    YorvexVideo = 802,
    YorvexBanner = 803,
    YorvexFull = 804,
    KSReward = 901,
    KSInterstitial = 902,
    KSFullScreen = 903,
    MomoAdInter = 1001,
    MomoAdVideo = 1002,
    MomoAdBanner = 1003,
};

struct AdvertKind {
    EADSDKType type;
    std::string_view name; // used in analytics and logs
    std::string_view manager;
    EADStyle style;
    std::string_view orderKey = ""; // name of its network in the configuration's order lists
};

std::span<const AdvertKind> AllAdvertKinds();
const AdvertKind& KindOf(EADSDKType type);
const AdvertKind* FindAdvertKind(std::string_view manager);

class IADManager {
public:
    virtual ~IADManager() = default;
    virtual void SetAPPKEY(const std::string& key) = 0;
    virtual void SetPOSID(const std::string& key) = 0; // the network's id for this placement
    virtual EADStyle ADStyle() const = 0;
    virtual EADSDKType SDKType() const = 0;
    virtual void InitSDK() = 0;
    // Loads an advert. With useCount this is a retry, and only a few are allowed. A load without it allows
    // them all again.
    virtual void ADLoad(const std::string& userId, bool useCount) = 0;
    virtual bool ADShow() = 0; // returns whether the network has accepted it
    virtual void ADClose() = 0;
    virtual bool HasCached() const = 0;
};

// What all managers have in common: their kind, and a limited number of retries.
class ADManagerBase : public IADManager {
public:
    static constexpr int m_WhenLoadFailCount = 5;

    explicit ADManagerBase(std::string_view manager) : kind(*FindAdvertKind(manager)) {}
    EADStyle ADStyle() const override { return kind.style; }
    EADSDKType SDKType() const override { return kind.type; }
    void InitSDK() override {}
    // Counts the retries. Managers only call their network if m_WhenLoadFailTimes is above 0 after this.
    void ADLoad(const std::string& userId, bool useCount) override;
    bool ADShow() override { return false; }
    void ADClose() override {}
    bool HasCached() const override { return false; }

    int m_WhenLoadFailTimes = m_WhenLoadFailCount;

protected:
    const AdvertKind& kind;
};

// The phone sends its answers to an object by name, so the object of each manager has the name of its class.
template <class T, class Base>
class CADManager : public SingletonBehavior<T>, public Base {
public:
    CADManager() : Base(TypeOf<T>().name) {}
    void OnCreated() override
    {
        SingletonBehavior<T>::OnCreated();
        this->gameObject().SetName(this->kind.manager);
        this->Listen(*this);
    }
};
