// How each manager speaks to its network's class on the phone, and what the answers mean. All managers with
// such a class share their code; what differs stands in AdvertSpec.cpp, one row each.
#pragma once

#include "services/adverts/ADMgr.h"

#include <array>

enum class AdvertArgument { None, Place, User, Two, TextOne, TextEmpty };

struct AdvertCall {
    std::string_view method; // empty: the network isn't asked
    std::array<AdvertArgument, 3> arguments{};
};

// In texts, "{0}" stands for what the message carries.
struct AdvertMessage {
    std::string_view method;
    AdvertEvent ADMgr::*event = nullptr;
    std::string_view text = "";
    std::string_view error = ""; // logged
};

struct AdvertNetwork {
    std::string_view bridge;
    // In these lines and those below, "{0}" stands for the manager and "{1}" for the problem.
    std::string_view isMissing;
    std::string_view bindFails = "{0} init error: {1}";
    Log::Level bindFailsAs = Log::Level::Error;
    bool isToldDebug = true;
};

struct AdvertLines {
    std::string_view loading = "", showing = "";
    std::string_view shown = ""; // "{1}" stands for the answer
    // Where a line for a failure is empty, the failure reaches the caller.
    std::string_view loadFails = "{0} ADLoad Error: {1}";
    std::string_view showFails = "{0} ADShow Error:{1}";
    std::string_view queryFails = "{0}[HasCachedAll] error: {1}";
    Log::Level showFailsAs = Log::Level::Error;
};

struct AdvertSpec {
    std::string_view manager;
    const AdvertNetwork& network;
    AdvertCall load = {}, show = {}, hasCached = {}, close = {};
    std::span<const AdvertMessage> messages = {};
    AdvertLines lines = {};
    std::string_view key = "", place = ""; // until the configuration names others
    std::string_view title = "";           // of the app, for networks that want one
    bool loadsWhenShown = false;           // a show with nothing ready loads and answers false

    // Whose call a network is answering: two managers may use the same methods.
    static inline const AdvertSpec* asking = nullptr;
};

std::span<const AdvertSpec> AllAdvertSpecs();
const AdvertSpec& FindAdvertSpec(std::string_view manager);

// Turns the phone's messages to this manager into events of the registry. The messages have to last.
void HearAdverts(Component& self, EADSDKType type, std::span<const AdvertMessage> messages);
