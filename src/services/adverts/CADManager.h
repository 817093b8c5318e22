// What every advert manager is. One manager serves one network's adverts of one format: it turns the game's
// wishes into calls of the network's own class on the phone, and its answers into events of ADMgr.
#pragma once

#include "engine/object/Singleton.h"

#include <span>

enum class EADStyle { None = -1, Banner, Interstitial, RewardVideo, FullScreenVideo };

// The hundreds name the network. The last digit counts its managers, each network in its own order.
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
    std::string_view name; // as analytics and logs spell it
    std::string_view manager;
    EADStyle style;
    std::string_view orderKey = ""; // names its network in the operators' order lists
};

std::span<const AdvertKind> AllAdvertKinds();
const AdvertKind* FindAdvertKind(std::string_view manager);

class IADManager {
public:
    virtual ~IADManager() = default;
    virtual void SetAPPKEY(const std::string& key) = 0;
    virtual void SetPOSID(const std::string& key) = 0; // the network's id for the place of the advert
    virtual EADStyle ADStyle() const = 0;
    virtual EADSDKType SDKType() const = 0;
    virtual void InitSDK() = 0;
    // A load with useCount is a retry, of which there are few; one without makes them all available again.
    virtual void ADLoad(const std::string& userId, bool useCount) = 0;
    virtual bool ADShow() = 0; // whether the network took it on
    virtual void ADClose() = 0;
    virtual bool HasCached() const = 0;
};

// What all managers share: who they are, and how often they try again.
class ADManagerBase : public IADManager {
public:
    static constexpr int m_WhenLoadFailCount = 5;

    explicit ADManagerBase(std::string_view manager) : kind(*FindAdvertKind(manager)) {}
    EADStyle ADStyle() const override { return kind.style; }
    EADSDKType SDKType() const override { return kind.type; }
    void InitSDK() override {}
    // Managers ask their network only while m_WhenLoadFailTimes is above 0 after this.
    void ADLoad(const std::string& userId, bool useCount) override;
    bool ADShow() override { return false; }
    void ADClose() override {}
    bool HasCached() const override { return false; }

    int m_WhenLoadFailTimes = m_WhenLoadFailCount;

protected:
    const AdvertKind& kind;
};

// The phone's answers reach a manager by the name of its object, which is that of its class.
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
