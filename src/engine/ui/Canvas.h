// The root of a user interface. What is below it is drawn in tree order, over the world. Units are the same
// on every screen: `designSize` always fits, and a wider or higher screen shows more.
#pragma once

#include "engine/ui/UIRect.h"

class Canvas : public Component {
public:
    int order = 0; // among canvases: higher is in front
    Vec2 designSize{1920.0f, 1080.0f};
    bool isInWorld = false; // placed where its object is, in world units

    Vec2 Size() const; // in its own units
    float PixelsPerUnit() const;
    // The middle of the canvas is 0,0.
    Vec2 ScreenToCanvas(Vec2 pixel) const;
    Vec2 CanvasToScreen(Vec2 point) const;
    // Returns where the match camera shows a point of the world on this canvas.
    Vec2 WorldToCanvas(Vec3 world) const;

    FIELDS(Canvas, order, designSize, isInWorld)

    void OnEnabled() override;
    void OnDisabled() override;
};
