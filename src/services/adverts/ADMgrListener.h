// Logs what happens to adverts. It listens to the events of ADMgr.
#pragma once

#include "services/adverts/ADMgr.h"

#include <deque>
#include <set>

class ADMgrListener : public SingletonComponent<ADMgrListener> {
public:
    void OnStart() override;

    // Called when an advert has been watched and then closed, for the networks that need it. Requests are
    // handled one after another.
    void RequestReward(EADSDKType adSdkType);

private:
    Sequence HandleRequests();

    std::set<EADSDKType> completed;  // watched to the end, but not closed yet
    std::deque<EADSDKType> requests; // oldest first
};
