// Shows adverts. All other code of the game requests them here. While an advert fills the screen, the server
// waits longer for a heartbeat, and the game is silent unless it is an interstitial.
#pragma once

#include "engine/Common.h"

class ADMgr;

struct AdMgrHelper {
    // `type` is 1 for a banner, 2 for full screen, 3 for a reward and 4 for an interstitial; nothing is shown
    // for others. Returns whether an advert is shown. successCall is called once when it has been watched to
    // the end, failCall if its network can't show it after all.
    static bool ShowAD(int type, std::function<void()> successCall = {}, std::function<void()> failCall = {});

    // With any handle but 0, successCall isn't called for the current advert. The next advert sets it back to
    // 0.
    static void SwitchAdHandle(int handle);

    // Adverts after a death need a minimum time between them.
    static bool checkDieADCanShow();
    static void setDieADShowTime();

    static void Init(ADMgr& registry);    // listens to the registry's events
    static void Preload(ADMgr& registry); // loads adverts, so that the first request finds one
};
