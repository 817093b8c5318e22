// How loading answers: over and over with PROGRESS, then once with OK or ERROR.
#pragma once

#include "engine/Common.h"

class Archive;
class Template;

enum class WebResult { OK, PROGRESS, ERROR };

// What an answer carries, each beside its kind.
struct WebAnswer {
    Archive* archive = nullptr;      // OK: the archive just opened,
    const Template* asset = nullptr; // or the asset just loaded; none when the archive lacks it
    float progress = 0.0f;           // PROGRESS: 0 to 1
    std::string error;               // ERROR: what went wrong
};

using WebCallBack = std::function<void(WebResult, const WebAnswer&)>;
