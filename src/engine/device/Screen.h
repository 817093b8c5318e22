// The picture's size and what of it a hand or a notch leaves free. Without a window it has the size that a
// test or runner gives it.
#pragma once

#include "engine/object/Event.h"
#include "engine/object/World.h"

class Screen : public Service {
public:
    explicit Screen(World&) {}

    Vec2 Size() const { return size; } // in pixels
    float Aspect() const { return size.x / size.y; }
    void Resize(Vec2 pixels); // tells the listeners when it changes

    // What the phone's rounded corners and notches leave free: left, bottom, right, top, in pixels.
    Vec4 SafeArea() const { return {insets.x, insets.y, size.x - insets.z, size.y - insets.w}; }
    void SetInsets(Vec4 leftBottomRightTop) { insets = leftBottomRightTop; }

    // Focus and background, told before the frame's hooks.
    Event<> onResized;
    Event<bool> onFocus;                    // has it
    Event<bool> onBackground;               // is there
    void TellBackground(bool inBackground); // another app covers ours, or is gone again
    bool wantsToQuit = false;               // the window was closed

private:
    Vec2 size{1280.0f, 720.0f};
    Vec4 insets{0.0f};
};
