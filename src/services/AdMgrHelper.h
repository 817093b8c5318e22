// The one door through which the game asks for an advert.
#pragma once

#include "engine/Common.h"

struct AdMgrHelper {
    // 1 banner, 2 full screen, 3 reward, 4 interstitial; any other kind shows nothing. Answers whether one is
    // shown; successCall follows when it has been watched to its end.
    static bool ShowAD(int type, std::function<void()> successCall = {}, std::function<void()> failCall = {});

    // Adverts at a death keep a distance from each other.
    static bool checkDieADCanShow();
    static void setDieADShowTime();
};
