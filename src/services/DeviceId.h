// Identifies this device to the game server.
#pragma once

#include "engine/Common.h"

struct DeviceId {
    // Returns the same text in every run. It is created once and stored with the game's settings, so a game
    // with another folder for stored files counts as another device.
    static std::string getDeviceId();

    static int getAndroidSDKInt(); // version of the Android SDK; 0 on other devices

    static inline std::string chosen; // device id for this run; empty: the stored one
};
