// One app store wants its own service to run beside each game, which limits how long minors play. A build for
// that store switches it on in SDKConfig before the start-up scene opens; all others leave it off.
#pragma once

#include "engine/object/Component.h"

class PhoneClass;

struct SDKConfig {
    static SDKConfig ins;

    bool mOpenVolp = false;
    std::string mGameId_Volp = "00000"; // the store gives a game its own
};

inline SDKConfig SDKConfig::ins;

class VOLPAntiAddiction : public Component {
public:
    void OnCreated() override;

    std::string gameid = SDKConfig::ins.mGameId_Volp;
    PhoneClass* volpMainActivity = nullptr; // none until the service is started
};
