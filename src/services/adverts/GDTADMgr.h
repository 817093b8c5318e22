// The adverts of the GDT network. Its four managers differ in what they call its class on the phone.
#pragma once

#include "engine/device/Phone.h"
#include "services/adverts/ADMgr.h"

struct GDTCalls {
    std::string_view load, show, hasCached, close;
    bool isToldUser = false;
};

template <class T>
class GDTManager : public CADManager<T> {
public:
    void OnCreated() override;
    void SetAPPKEY(const std::string& key) override { AppKey = key; }
    void SetPOSID(const std::string& key) override { PosID = key; }
    void InitSDK() override;
    void ADLoad(const std::string& userId, bool useCount) override;
    bool ADShow() override;
    void ADClose() override;
    bool HasCached() const override;

    std::string AppKey, PosID;

private:
    void Tell(AdvertEvent ADMgr::* event, const std::string& message);

    PhoneClass* _plugin = nullptr; // none until bound
};

struct GDTBannerADMgr : GDTManager<GDTBannerADMgr> {
    static constexpr GDTCalls calls{"loadBanner", "showBanner", "hasBannerCachedFinished", "closeBanner"};
};
struct GDTInterADMgr : GDTManager<GDTInterADMgr> {
    static constexpr GDTCalls calls{"loadInter", "showInter", "hasInterCachedFinished", ""};
};
struct GDTFullScreenADMgr : GDTManager<GDTFullScreenADMgr> {
    static constexpr GDTCalls calls = GDTInterADMgr::calls;
};
struct GDTRewardADMgr : GDTManager<GDTRewardADMgr> {
    static constexpr GDTCalls calls{"loadRewardAd", "showRewardAd", "hasCachedFinished", "", true};
};
