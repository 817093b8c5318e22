// The registry of advert managers. The operators' configuration names those to use; whoever wants an advert
// asks here, and what happens to it is told here.
#pragma once

#include "engine/object/Event.h"
#include "engine/object/Singleton.h"
#include "services/adverts/CADManager.h"

#include <map>

using AdvertEvent = Event<EADSDKType, std::string>; // whose advert, and a message

class ADMgr : public SingletonComponent<ADMgr> {
public:
    static constexpr const char* DEFAULT_USER = "UUID"; // for whom the registry itself loads

    void OnStart() override;

    // Makes and binds the managers that the configuration names, once a run. Throws std::runtime_error at a
    // setting that no manager has; those before it stay, and the next call tries again.
    void InitSDK(const std::string& jsonConfig);
    // One more with the settings that it has, for some networks. It isn't in mAllADType.
    void InitSDKByType(int sdkType);
    bool ParseConfig(const std::string& config); // "401,703": more for mAllADType
    bool IsConfigAD() const { return !managers.empty(); }

    // Nothing happens for a type that isn't configured. Some managers throw what their network does; here it
    // is logged, so that whoever walks over many adverts goes on to the next.
    void LoadAD(int sdkType, const std::string& userId, bool useCount);
    void LoadAD(int sdkType); // for a new user
    void LoadADAutoAll();
    bool ShowADByADType(int sdkType);
    bool HasCachedByType(int sdkType) const;
    void ADForceClose(int sdkType);
    IADManager* TryGetOneAD(int sdkType, EADStyle style) const; // none where its adverts are of another style
    EADStyle GetADStyle(int sdkType) const;                     // RewardVideo for an unknown one

    // These do nothing before InitSDK is through.
    void ADLoad(int sdkType); // unless it has one ready; -1 for all
    bool HasCached(EADStyle style) const;
    void ADShowBase(EADStyle style); // whichever is ready, now or in a second

    AdvertEvent OnADLoadOk, OnADLoadFail, OnADShow, OnADClose, OnADComplete, OnADClicked, OnADSkiped;
    AdvertEvent OnADShowFail;    // after a network took the show on
    std::vector<int> mAllADType; // in the order of the configuration

private:
    IADManager* Find(int sdkType) const;
    bool ShowFirstReady(EADStyle style);
    Sequence ShowLater(EADStyle style);

    std::map<int, IADManager*> managers; // they live as long as the run
    bool mHasInitSDK = false;
    int64_t id_gen = 1; // counts users
    SequenceHandle secondTry;
};
