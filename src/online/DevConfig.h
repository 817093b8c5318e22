// What this build of the client is, and where it fetches its content and configuration.
#pragma once

#include "engine/data/Fields.h"

struct DevConfig {
    static constexpr float Version = 2.23f;    // sent in every login
    static constexpr int DownloadSources = 3;  // where the app was downloaded
    static constexpr int VersionCode = 502;    // an older one must update
    static inline bool OutsideCountry = false; // play from abroad has a resource server of its own

    static std::string GetVersion(); // "2.23"

    // Whom content says to ask:
    //     server Resources home=https://.../ abroad=https://.../
    //     server AddressLocation address=https://... key=...
    struct ServerEntry {
        std::string home, abroad, address, key;

        FIELDS(ServerEntry, home, abroad, address, key)
    };
    static ServerEntry ServerNamed(std::string_view name); // all empty where content has none

    static std::string ResourceServer(); // its address, with a slash at its end

    // Set for one run, by whoever starts the game (LaunchOptions.h).
    static inline std::string ownResourceServer; // in place of content's
    static inline std::string LoginPassword;     // what the login server asks of every client; never logged
};
