// Writes into the log what happens to adverts. It stands beside the registry, whose events it hears.
#pragma once

#include "services/adverts/ADMgr.h"

#include <deque>
#include <set>

class ADMgrListener : public SingletonComponent<ADMgrListener> {
public:
    void OnStart() override;

    // For an advert that was watched and then closed; some networks want that. Requests take turns.
    void RequestReward(EADSDKType adSdkType);

private:
    Sequence TakeTurns();

    std::set<EADSDKType> completed;  // and not closed yet
    std::deque<EADSDKType> requests; // oldest first
};
