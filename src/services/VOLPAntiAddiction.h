// A service of one app store that limits how long minors play. The store requires it in every game. A build
// for that store enables it in SDKConfig before the start-up scene opens; in all other builds it is off.
#pragma once

#include "engine/object/Component.h"

class PhoneClass;

struct SDKConfig {
    static SDKConfig ins;

    bool mOpenVolp = false;
    std::string mGameId_Volp = "00000"; // the store gives each game its own
};

inline SDKConfig SDKConfig::ins;

class VOLPAntiAddiction : public Component {
public:
    void OnCreated() override;

    std::string gameid = SDKConfig::ins.mGameId_Volp;
    PhoneClass* volpMainActivity = nullptr; // null until the service is started
};
