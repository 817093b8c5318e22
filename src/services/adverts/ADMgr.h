// The registry of advert managers. The client configuration says which of them are used. Adverts are
// requested here, and what happens to them is reported here.
#pragma once

#include "engine/object/Event.h"
#include "engine/object/Singleton.h"
#include "services/adverts/CADManager.h"

#include <map>

using AdvertEvent = Event<EADSDKType, std::string>; // type of the advert, and a message

class ADMgr : public SingletonComponent<ADMgr> {
public:
    // User id for loads that the registry begins by itself.
    static constexpr const char* DEFAULT_USER = "UUID";

    void OnStart() override;

    // Creates the managers that the configuration names, once per run. Throws std::runtime_error for a
    // setting that managers don't have. The managers created before it stay, and the next call tries again.
    void InitSDK(const std::string& jsonConfig);
    // Adds one more manager with its default settings, which works for some networks only. It isn't added to
    // mAllADType.
    void InitSDKByType(int sdkType);
    bool ParseConfig(const std::string& config); // adds a list like "401,703" to mAllADType
    bool IsConfigAD() const { return !managers.empty(); }

    // These do nothing for a type that isn't configured. Some managers pass on exceptions of their network.
    // They are logged here, so that the caller can go on to the next advert.
    void LoadAD(int sdkType, const std::string& userId, bool useCount);
    void LoadAD(int sdkType); // with a new user id
    void LoadADAutoAll();
    bool ShowADByADType(int sdkType);
    bool HasCachedByType(int sdkType) const;
    void ADForceClose(int sdkType);
    IADManager* TryGetOneAD(int sdkType, EADStyle style) const; // null if its adverts have another style
    EADStyle GetADStyle(int sdkType) const;                     // RewardVideo for an unknown type

    // These do nothing before InitSDK has succeeded.
    void ADLoad(int sdkType); // unless an advert is ready; -1 for all types
    bool HasCached(EADStyle style) const;
    void ADShowBase(EADStyle style); // shows one that is ready, now or a second later

    AdvertEvent OnADLoadOk, OnADLoadFail, OnADShow, OnADClose, OnADComplete, OnADClicked, OnADSkiped;
    AdvertEvent OnADShowFail;    // the network had accepted the advert before
    std::vector<int> mAllADType; // in the order of the configuration

private:
    IADManager* Find(int sdkType) const;
    bool ShowFirstReady(EADStyle style);
    Sequence ShowLater(EADStyle style);

    std::map<int, IADManager*> managers; // they exist until the end of the run
    bool mHasInitSDK = false;
    int64_t id_gen = 1; // last user id that was given out
    SequenceHandle retry;
};
