// The three buttons under the right thumb. A resting finger holds them, the first one alone; the throw also
// keeps its release until somebody reads it.
#pragma once

#include "engine/ui/Touches.h"

class TouchButton : public Touchable {
public:
    bool isPressed = false;
    Ref<GameObject> picture;

    void OnTouchDown(const Touch& touch) override { Hold(touch); }
    void OnTouchDrag(const Touch& touch) override { Hold(touch); }
    void OnTouchUp(const Touch& touch) override { LetGo(touch); }
    void OnTouchCancel(const Touch& touch) override { LetGo(touch); }
    bool TakesHeld() const override; // while a round opens: who waits for it presses before they show
    void OnDisabled() override
    {
        isPressed = false;
        finger.reset();
    }

    // Its picture gives way under the finger, and comes back a little later. What feels the next tap doesn't.
    void OnFrame() override
    {
        constexpr float pressed = 0.86f, back = 0.12f;
        if (!picture)
            return;
        float now = picture->LocalScale().x + (1.0f - pressed) / back * GameClock().realDelta;
        picture->SetLocalScale(Vec3(isPressed ? pressed : std::min(now, 1.0f)));
    }

    FIELDS_AFTER(Touchable, TouchButton, picture)

protected:
    // Answers whether that finger held it.
    bool LetGo(const Touch& touch)
    {
        if (finger != touch.finger)
            return false;
        finger.reset();
        isPressed = false;
        return true;
    }

private:
    void Hold(const Touch& touch)
    {
        isPressed = true;
        if (!finger)
            finger = touch.finger;
    }

    std::optional<int> finger;
};

class InputDash : public TouchButton {
public:
    static inline Ref<InputDash> ins; // the last that came to life
    void OnCreated() override { ins = this; }
};

class InputAttack : public TouchButton {
public:
    static inline Ref<InputAttack> ins;
    void OnCreated() override { ins = this; }
};

class InputThrow : public TouchButton {
public:
    static inline Ref<InputThrow> ins;
    bool isPressedUp = false;

    void OnCreated() override { ins = this; }
    void OnTouchUp(const Touch& touch) override { isPressedUp |= LetGo(touch); }
};
