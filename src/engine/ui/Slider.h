// A control for a number, which is dragged by a finger or changed in steps by the left and right keys.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class Slider : public Control {
public:
    float minValue = 0.0f, maxValue = 1.0f, value = 0.0f;
    float step = 0.1f;    // change for each press of a key
    bool isWhole = false; // whole numbers only
    Ref<UIRect> handle;   // its parent is the track
    Ref<UIRect> fill;     // reaches from the track's left end to the handle
    OperationName does;   // called with the value
    std::function<void(float)> onChanged;

    void Set(float newValue, bool notifies = true); // `notifies`: calls back if it has changed
    float Share() const;                            // 0 to 1

    void OnEnabled() override { Show(); }
    bool OnMove(Way way) override;
    void OnTouchDown(const Touch& touch) override;
    void OnTouchDrag(const Touch& touch) override;
    void OnTouchClick(const Touch& touch) override;
    bool KeepsDrag() const override { return isDragged; }

    FIELDS_AFTER(Control, Slider, minValue, maxValue, value, step, isWhole, handle, fill, does)

private:
    void Show();
    void Follow(const Touch& touch);

    bool isDragged = false; // in a list, a finger first has to move sideways, since it may scroll instead
};
