// The configuration's messenger, which outlives all scenes. It fetches what the operators tune
// (ConfigDyncmicClient), once a run, and hands it to whoever configures itself from it. It tries again until
// it has it.
#pragma once

#include "engine/object/Component.h"

#include <set>

class RunForever : public Component {
public:
    static inline Ref<RunForever> ins;     // a second one removes itself
    static inline bool VersionOut = false; // there is a newer client
    static inline bool NetError = false;   // it can't be fetched

    void OnCreated() override;

    static void CheckConfig();

    // Items for which an advert was watched in this run. The stored counter "wp_ad_" and the name goes on.
    static void ClearHasWatchAD();
    static void SetHasWatchAD(const std::string& name);
    static bool GetHasWatchAD(const std::string& name);

private:
    Sequence FetchConfig();
    static bool Take(const std::string& document);

    static inline std::set<std::string> hasWatchAD;
};
