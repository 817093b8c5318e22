// A portal in a wall. Fighters and discs that enter it come out of its exit.
#pragma once

#include "engine/object/World.h"

class Renderer;
class ScrollingUV;

class Teleportal : public Component {
public:
    static constexpr float flashDuration = 0.5f;

    void OnStart() override;
    void OnFrame() override;
    void Flash(Color color); // played when a fighter or disc passes through

    Ref<Teleportal> exit;
    float thickness = 0.0f;
    bool isSafeForAIs = true;
    int Id = 0; // unique in its level, and the same on all clients
    Color flashColor, glowColor, initColor, initGlowColor;
    float flashTime = 0.0f;
    Vec2 flashScrollSpeed{-0.5f, 0.0f};

    FIELDS(Teleportal, exit, isSafeForAIs, Id, flashScrollSpeed)

private:
    Ref<Renderer> wall, glow;
    Ref<ScrollingUV> scroll;
    Vec2 initScrollSpeed{0.0f};
};
