// A window that shows a part of a larger content. It is dragged by a finger, which may also begin
// on a button inside. When released, it glides on and slows down, and it springs back from beyond
// its ends. It uses real time.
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
    bool isHorizontal = false; // false: it scrolls vertically
    bool glides = true;        // false: it stays where it is released, as for pages

    // From 0, the bottom or left end, to 1, the top or right end. If all of the content is visible, it is 1
    // when vertical and 0 when horizontal.
    float Position() const;
    void SetPosition(float position); // also stops its movement
    float ScrollRange() const;        // how much longer the content is than the window

    // Whether a finger is on it, or it still moves by itself.
    bool IsMoved() const { return fingers > 0 || isRevealing || speed != 0.0f; }
    std::function<void()> onDragBegin, onDragEnd;

    // Scrolls until this part of the content is visible, with this much room around it.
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
    float ToUnits(Vec2 pixels) const; // along the scroll direction, positive towards the end

    int fingers = 0;
    bool isMoving = false; // a finger drags it, so this is no tap
    float speed = 0.0f;    // units per second
    float dragged = 0.0f;  // units since the last frame
    float wanted = 0.0f;   // the offset to which it moves by itself
    bool isRevealing = false;
};
