// A window onto something larger. A thumb drags what is in it, also from a button on it; let go, it glides on
// and comes to rest, and what is pulled past its end comes back. In real time.
//
//     ScrollView content=Content
//     Clip
//     - Content
//         UIRect anchorMin=0,1 anchorMax=1,1 size=0,0 pivot=0.5,1
//         Layout flow=Column fits=true
#pragma once

#include "engine/ui/Touches.h"

class ScrollView : public Touchable {
public:
    Ref<UIRect> content;
    bool isHorizontal = false; // else it scrolls up and down
    bool glides = true;        // off: it stays where it is let go, as for pages

    // 0 to 1: the bottom or the left end, to the top or the right one; 1 up and 0 across while all is in
    // sight.
    float Position() const;
    void SetPosition(float position); // stops it
    float Beyond() const;             // how much longer the content is than the window

    // By a finger or a wheel, or it still glides.
    bool IsMoved() const { return fingers > 0 || isRevealing || speed != 0.0f; }
    std::function<void()> onDragBegin, onDragEnd;

    // Far enough that this part of the content is in the window, and so much room around it.
    void Reveal(const UIRect& part, float room = 0.0f);

    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnTouchDown(const Touch& touch) override;
    void OnTouchDrag(const Touch& touch) override;
    void OnTouchUp(const Touch& touch) override;
    bool TakesDrag(const Touch& touch) override;
    bool KeepsDrag() const override { return isMoving; }
    bool TakesWheel(float notchesUp) override;

    FIELDS_AFTER(Touchable, ScrollView, content, isHorizontal, glides)

private:
    int Axis() const { return isHorizontal ? 0 : 1; }
    UIRect& Window() const;
    float Offset() const; // from the start: the top or the left
    void SetOffset(float offset);
    float ToUnits(Vec2 pixels) const; // along its way, towards the end

    int fingers = 0;
    bool isMoving = false; // a finger has moved it, it was no tap
    float speed = 0.0f;    // units a second
    float dragged = 0.0f;  // since the last frame
    float wanted = 0.0f;   // where it glides by itself
    bool isRevealing = false;
};
