// What lies below a canvas is drawn flat, in tree order, over the world. Its units are the same on every
// screen: the design's size fits in, and more where the screen is wider or higher.
#pragma once

#include "engine/ui/UIRect.h"

class Canvas : public Component {
public:
    int order = 0; // among canvases: higher is in front
    Vec2 designSize{1920.0f, 1080.0f};
    bool isInWorld = false; // stands where its object is, in the world's units

    Vec2 Size() const; // in its own units
    float PixelsPerUnit() const;
    // Its middle is 0,0.
    Vec2 ScreenToCanvas(Vec2 pixel) const;
    Vec2 CanvasToScreen(Vec2 point) const;
    // Where a point of the world shows on this canvas, seen by the match camera.
    Vec2 WorldToCanvas(Vec3 world) const;

    FIELDS(Canvas, order, designSize, isInWorld)

    void OnEnabled() override;
    void OnDisabled() override;
};
