// The size of the picture, and its part that isn't covered by notches or rounded corners. Without a window,
// tests and tools set the size.
#pragma once

#include "engine/object/Event.h"
#include "engine/object/World.h"

class Screen : public Service {
public:
    explicit Screen(World&) {}

    Vec2 Size() const { return size; } // in pixels
    float Aspect() const { return size.x / size.y; }
    void Resize(Vec2 pixels); // raises onResized if the size changes

    // What the phone's rounded corners and notches leave free: left, bottom, right, top, in pixels.
    Vec4 SafeArea() const { return {insets.x, insets.y, size.x - insets.z, size.y - insets.w}; }
    void SetInsets(Vec4 leftBottomRightTop) { insets = leftBottomRightTop; }

    // Events, raised before the frame's hooks.
    Event<> onResized;
    Event<bool> onFocus;                    // true: the window has got the focus
    Event<bool> onBackground;               // true: another app now covers ours
    void TellBackground(bool inBackground); // raises onBackground and saves all settings
    bool wantsToQuit = false;               // the window was closed

private:
    Vec2 size{1280.0f, 720.0f};
    Vec4 insets{0.0f};
};
