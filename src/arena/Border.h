// Draws the edge of an arena. It is less transparent while a player is near it.
#pragma once

#include "engine/render/Renderer.h"

class Border : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

    Ref<Renderer> borderRenderer;
    float targetAlpha = 0.07f, currentAlpha = 0.07f;
    int playersNearBorder = 0;
};

// Markers on scenery, without any behaviour.
class TempHazard : public Component {
public:
    bool isEnabled = true;
    FIELDS(TempHazard, isEnabled)
};
class Obstacle : public Component {};
