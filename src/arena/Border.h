// The visible rim of an arena; clearer while somebody is near it.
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
