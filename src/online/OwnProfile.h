// Name and avatar of this client's player. Changes are stored on this device, sent to the server, and
// announced to the menus.
#pragma once

#include "engine/Common.h"

struct C_PlayerData;

struct OwnProfile {
    static constexpr int MaxNameLength = 10; // characters

    // Uses the stored profile until the server sends one. New players get a random name.
    static void LoadStored();
    // Uses the server's profile, except for changes that the server hasn't received yet.
    static void ApplyServerProfile(const C_PlayerData& profile);

    // With `isChosen` false, the value is only a default: the server's value replaces it.
    static void ChangeName(std::string_view newName, bool isChosen = true); // shortens it if necessary
    static void ChangeHead(int headIndex, bool isChosen = true);            // see Roster::HeadOf
    // Called with each heartbeat's reply: the server has received all changes that were sent before
    // `sentBefore`, in real time.
    static void ConfirmReceived(double sentBefore);
};
