// A value that a finger slides, or left and right keys change by steps.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Control.h"

class Slider : public Control {
public:
    float minValue = 0.0f, maxValue = 1.0f, value = 0.0f;
    float step = 0.1f;    // of a key
    bool isWhole = false; // whole numbers only
    Ref<UIRect> handle;   // on a track that is its parent
    Ref<UIRect> fill;     // reaches from the track's left end to the handle
    OperationName does;   // with the value
    std::function<void(float)> onChanged;

    void Set(float newValue, bool tells = true); // tells only of a change
    float Share() const;                         // 0 to 1

    void OnEnabled() override { Show(); }
    bool OnMove(Way way) override;
    void OnTouchDown(const Touch& touch) override;
    void OnTouchDrag(const Touch& touch) override;
    bool KeepsDrag() const override { return true; }

    FIELDS_AFTER(Control, Slider, minValue, maxValue, value, step, isWhole, handle, fill, does)

private:
    void Show();
    void Follow(const Touch& touch);
};
