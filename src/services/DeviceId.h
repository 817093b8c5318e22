// Who this device is to the game server.
#pragma once

#include "engine/Common.h"

struct DeviceId {
    // The same text in every run: made once and kept with the game's stored files, so another folder for
    // those makes another device.
    static std::string getDeviceId();

    static int getAndroidSDKInt(); // the system's version; 0 on other devices

    static inline std::string chosen; // in its place, for this run
};
