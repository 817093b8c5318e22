// The stick on the left of the screen. Its neutral point is where the thumb touches the screen first.
// Direction and speed depend on how far the thumb has moved from there.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Touches.h"

class InputJoyStick : public Touchable {
public:
    static InputJoyStick* ins() { return instance; }

    Ref<Image> mImgBg;     // the ring; its centre is that of the stick
    Ref<Image> mImgCenter; // the knob
    // How far the knob can move, in pixels. Defined for a screen 1136 pixels wide, and scaled to the real one
    // in OnStart.
    float mRadius = 70.0f;
    float criticalValue = 0.15f;       // share of the radius in which the stick has no effect yet
    bool EnableRotation360Mode = true; // false: only eight directions
    bool isUsingStick = true;          // whether it is visible; it works in both cases

    // Mode 2 shows the stick, 1 hides it.
    void setMode(int mode);
    void SyncFromSettings();

    float StickX() const { return mStickX; }
    float StickY() const { return mStickY; }

    void OnCreated() override;
    void OnStart() override;
    void OnDisabled() override;
    void OnTouchDown(const Touch& touch) override;
    void OnTouchDrag(const Touch& touch) override;
    void OnTouchUp(const Touch& touch) override;
    bool TakesHeldFingers() const override { return true; }

    FIELDS_AFTER(Touchable, InputJoyStick, mImgBg, mImgCenter, mRadius, criticalValue, EnableRotation360Mode)

private:
    void Follow(const Touch& touch);
    void Release();
    Vec2 Centre() const;
    void PlaceKnob(Vec2 pixels);
    void ScaleToScreen();

    static inline Ref<InputJoyStick> instance;
    float templateRadius = 70.0f;
    std::optional<int> finger; // the one that moves the stick; others are ignored
    Vec2 mPosMapping{0.0f};
    float mAngle = 0.0f;
    float mStickX = 0.0f, mStickY = 0.0f;
};
