// Fetches the client configuration (ConfigDyncmicClient) once per run, trying again until it succeeds, and
// passes it to the services that need it. Survives scene changes.
#pragma once

#include "engine/object/Component.h"

#include <set>

class RunForever : public Component {
public:
    static inline Ref<RunForever> ins;     // a second instance destroys itself
    static inline bool VersionOut = false; // this client is too old
    static inline bool NetError = false;   // the client configuration can't be fetched

    void OnCreated() override;

    static void CheckConfig();

    // Items for which an advert was watched in this run. The total of all runs is stored as "wp_ad_" plus the
    // name.
    static void ClearHasWatchAD();
    static void SetHasWatchAD(const std::string& name);
    static bool GetHasWatchAD(const std::string& name);

private:
    Sequence FetchConfig();
    static bool ApplyConfig(const std::string& document);

    static inline std::set<std::string> hasWatchAD;
};
