// The one door through which the game asks for an advert. While one plays, the game is silent and the server
// waits longer for a sign of life.
#pragma once

#include "engine/Common.h"

class ADMgr;

struct AdMgrHelper {
    // 1 banner, 2 full screen, 3 reward, 4 interstitial; any other kind shows nothing. Answers whether one is
    // shown; successCall follows once, when it has been watched to its end, failCall if it fails after all.
    static bool ShowAD(int type, std::function<void()> successCall = {}, std::function<void()> failCall = {});

    // With any handle but 0, successCall doesn't follow; the next advert sets it back.
    static void SwitchAdHandle(int handle);

    // Adverts at a death keep a distance from each other.
    static bool checkDieADCanShow();
    static void setDieADShowTime();

    static void Init(ADMgr& registry);    // hears what becomes of its adverts
    static void Preload(ADMgr& registry); // so that the first wish finds one ready
};
