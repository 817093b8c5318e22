// The stick on the left of the screen. Wherever the thumb lands is its neutral point; how far and which way
// it has moved since is the walk.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Touches.h"

class InputJoyStick : public Touchable {
public:
    static InputJoyStick* ins() { return instance; }

    Ref<Image> mImgBg;     // the ring; its middle is the stick's
    Ref<Image> mImgCenter; // the knob
    float mRadius =
        70.0f; // how far the knob travels, on a screen 1136 pixels wide; the screen's own from the start on
    float criticalValue = 0.15f;       // share of the radius that does nothing yet
    bool EnableRotation360Mode = true; // or eight ways only
    bool isUsingStick = true;          // is it drawn? it works in any case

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
    bool TakesHeld() const override { return true; }

    FIELDS_AFTER(Touchable, InputJoyStick, mImgBg, mImgCenter, mRadius, criticalValue, EnableRotation360Mode)

private:
    void Follow(const Touch& touch);
    void Rest();
    Vec2 Centre() const;
    void PlaceKnob(Vec2 pixels);
    void ScaleToScreen();

    static inline Ref<InputJoyStick> instance;
    float templateRadius = 70.0f;
    std::optional<int> finger; // the one that steers; others may rest on the stick meanwhile
    Vec2 mPosMapping{0.0f};
    float mAngle = 0.0f;
    float mStickX = 0.0f, mStickY = 0.0f;
};
