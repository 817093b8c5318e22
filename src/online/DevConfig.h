// Version of this client build, and the servers from which it gets its content and configuration.
#pragma once

#include "engine/data/Fields.h"

struct DevConfig {
    static constexpr float Version = 2.23f;    // sent with each login
    static constexpr int DownloadSources = 3;  // the store that distributes this build
    static constexpr int VersionCode = 502;    // see ConfigDyncmicClient::version
    static inline bool OutsideCountry = false; // use the resource server for clients abroad

    static std::string GetVersion(); // "2.23"

    // A server as the content defines it:
    //     server Resources home=https://.../ abroad=https://.../
    //     server AddressLocation address=https://... key=...
    struct ServerEntry {
        std::string home, abroad, address, key;

        FIELDS(ServerEntry, home, abroad, address, key)
    };
    static ServerEntry ServerNamed(std::string_view name); // empty fields if there is no such entry

    static std::string ResourceServer(); // base URL, with a slash at its end
    // IPv4 address of ownResourceServer; empty until it has answered.
    static inline std::string ownServerHost;

    // Set at start from the launch options, for this run only.
    static inline std::string ownResourceServer; // replaces the one in the content, unless it is empty
    static inline std::string LoginPassword; // the login server may require one of all clients; never logged
};
