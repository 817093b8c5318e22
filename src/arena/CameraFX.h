// Effects on the match camera's picture.
#pragma once

#include "engine/object/Singleton.h"

class CameraFX : public Singleton<CameraFX> {
public:
    void ResetCamera(); // for each round

    // Soft focus and vignette are off in this game; menus and the time keeper ask for them all the same.
    void Blur() {}
    void UnBlur() {}
    void UpdateVignette(float /*amount*/) {}
    void CheckQualitySettings() {}
};
