// How each manager calls its network's class on the phone, and what the answers mean. All managers with such
// a class share the code in BridgeADManager.cpp. The differences are in AdvertSpec.cpp, one row for each
// manager.
#pragma once

#include "services/adverts/ADMgr.h"

#include <array>

// An argument of a network's method. The last three are constants: the number 2, and the texts "1" and "".
enum class AdvertArgument { None, Placement, User, Two, TextOne, TextEmpty };

struct AdvertCall {
    std::string_view method; // empty: the network isn't called
    std::array<AdvertArgument, 3> arguments{};
};

// In `text` and `error`, "{0}" stands for the data of the message.
struct AdvertMessage {
    std::string_view method;
    AdvertEvent ADMgr::* event = nullptr;
    std::string_view text = "";
    std::string_view error = ""; // logged, unless it is empty
};

struct AdvertNetwork {
    std::string_view bridge; // name of its class on the phone
    // Log lines. Here and in AdvertLines, "{0}" stands for the manager and "{1}" for the problem.
    std::string_view notFoundError;
    std::string_view bindError = "{0} init error: {1}";
    Log::Level bindErrorLevel = Log::Level::Error;
    bool hasEnableDebug = true;
};

struct AdvertLines {
    std::string_view loading = "", showing = "";
    std::string_view shown = ""; // "{1}" stands for the network's answer
    // If the line for a failure is empty, the exception is passed on to the caller.
    std::string_view loadError = "{0} ADLoad Error: {1}";
    std::string_view showError = "{0} ADShow Error:{1}";
    std::string_view queryError = "{0}[HasCachedAll] error: {1}";
    Log::Level showErrorLevel = Log::Level::Error;
};

struct AdvertSpec {
    std::string_view manager;
    const AdvertNetwork& network;
    AdvertCall load = {}, show = {}, hasCached = {}, close = {};
    std::span<const AdvertMessage> messages = {};
    AdvertLines lines = {};
    std::string_view key = "", placement = ""; // used until the configuration sets others
    std::string_view title = "";               // of the app, for networks that need one
    bool loadsWhenShown = false; // if nothing is ready, ADShow loads an advert and returns false

    // The manager that is calling its network. Simulated networks need it, since two managers may use the
    // same methods.
    static inline const AdvertSpec* caller = nullptr;
};

std::span<const AdvertSpec> AllAdvertSpecs();
const AdvertSpec& FindAdvertSpec(std::string_view manager);

// Turns the phone's messages to this manager into events of the registry. `messages` must exist as long as
// `self`.
void ForwardMessages(Component& self, EADSDKType type, std::span<const AdvertMessage> messages);
