// Draws the level's boundary: an animated line, and a glow from when it starts to shrink.
#pragma once

#include "engine/render/Renderer.h"

class LevelBoundaryLine : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

    void SetLineCorners(std::span<const Vec2> corners); // must be four
    void SetGlowSize(Vec3 position, Vec2 size);
    void HideGlow();
    void Flash();
    void StopFlash(); // also returns the line to its normal colour

    Ref<LineRenderer> line;
    Ref<GameObject> glow;
    Color colorNormal{1.0f, 1.0f, 1.0f, 0.35f};
    Color colorNear{1.0f, 0.85f, 0.3f, 0.8f};     // while a player is near the boundary
    Color colorOutside{1.0f, 0.35f, 0.3f, 0.95f}; // while a player is outside, or while it shrinks
    Color colorFlash;
    float lineWidth = 0.0f;
    float padding = 0.33f;
    Vec3 zOffset{0.0f, 0.0f, -0.25f};
    float scrollSpeed = 0.5f;
    Vec2 scrollOffset{0.0f};
    bool isAnimating = false; // during Flash

    FIELDS(LevelBoundaryLine, line, glow, colorNormal, colorNear, colorOutside, colorFlash, padding,
           scrollSpeed)

private:
    Color WantedColor() const;
};
