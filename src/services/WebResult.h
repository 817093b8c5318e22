// How loading reports to its caller: with PROGRESS any number of times, then with OK or ERROR once.
#pragma once

#include "engine/Common.h"

class Archive;
class Template;

enum class WebResult { OK, PROGRESS, ERROR };

// The data of a report. Each field belongs to the result that is named beside it.
struct WebAnswer {
    Archive* archive = nullptr;      // OK: the archive that was opened; null if an asset was loaded
    const Template* asset = nullptr; // OK: the asset that was loaded; null if the archive doesn't have it
    float progress = 0.0f;           // PROGRESS: 0 to 1
    std::string error;               // ERROR: what went wrong
};

using WebCallBack = std::function<void(WebResult, const WebAnswer&)>;
