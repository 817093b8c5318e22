// The three buttons for the right thumb. A button is pressed as long as the first finger that touched it
// stays down. The throw button also remembers its release until it is read.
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
    bool TakesHeldFingers() const override; // while a round opens, so that players can press early
    void OnDisabled() override
    {
        isPressed = false;
        finger.reset();
    }

    // The picture shrinks while the button is pressed, and grows back afterwards. The area that can be
    // touched stays the same.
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
    // Returns whether that finger held the button.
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
    static inline Ref<InputDash> ins; // the last one created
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
