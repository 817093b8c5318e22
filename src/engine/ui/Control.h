// What a person can press or choose, by finger, pad or keyboard. The world's Selection moves the focus among
// controls and passes on what keys and pads do; fingers come by themselves.
//
// A control does its work; how it answers to the eye, ear and hand is up to the ControlParts beside it.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Touches.h"

enum class Way : uint8_t { Left, Up, Right, Down, None };
ENUM_NAMES(Way, Left, Up, Right, Down, None)

// Who chose or pressed a control.
enum class By : uint8_t { Code, Keys, Touch };

// Where the focus can go from a control: nowhere, along one axis, anywhere, or only where its links lead.
enum class Navigation : uint8_t { Automatic, None, Horizontal, Vertical, Explicit };
ENUM_NAMES(Navigation, Automatic, None, Horizontal, Vertical, Explicit)

class Control : public Touchable {
public:
    enum class State : uint8_t { Rest, Focus, Pressed, Off };

    bool isInteractable = true; // off: it can be pressed, and refuses
    Navigation navigation = Navigation::Automatic;
    Ref<Control> left, up, right, down; // a link leads there, whatever lies nearer
    Ref<Image> targetImage;             // its background, which styles colour
    Ref<GameObject> focusRing;          // shown while it has the focus of keys or a pad

    State GetState() const;
    bool IsPressed() const { return fingers > 0; }
    bool IsSelected() const;
    bool CanAnswer() const override; // works, and no group above is switched off

    // The neighbour that a key leads to; none: the focus stays.
    virtual Control* FindNext(Way way) const;
    // The nearest control that way, measured between lower left corners.
    Control* FindSelectable(Vec2 way) const;

    // What Selection and fingers tell. Overriding ones call these first.
    virtual void OnSelect(By by);
    virtual void OnDeselect();
    virtual void OnSubmit(By by);              // pressed, whether it can answer or not
    virtual bool OnMove(Way) { return false; } // true: it used the key itself
    virtual bool OnCancel() { return false; }  // true: it used the key itself

    void OnTouchDown(const Touch&) override;
    void OnTouchUp(const Touch&) override;
    void OnTouchClick(const Touch&) override;
    void OnDisabled() override;

    // Tells the parts beside it that it looks different now.
    void Refresh();

    FIELDS_AFTER(Touchable, Control, isInteractable, navigation, left, up, right, down, targetImage,
                 focusRing)

private:
    int fingers = 0;
};

// Stands beside a control and hears what happens to it.
class ControlPart : public Component {
public:
    virtual void OnSelect(By) {}
    virtual void OnDeselect() {}
    virtual void OnSubmit(By) {}
    virtual void OnPress(bool /*isDown*/) {} // by a finger, in the same frame
    virtual void OnRefresh() {}              // its state changed

    Control* GetControl() const;
};
