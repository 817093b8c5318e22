// Base class of everything that players can press or choose by finger, pad or keyboard. The world's Selection
// moves the focus between controls and passes on keys and pads. Fingers are handled by the Touches service.
//
// How a control looks, sounds and vibrates is up to the ControlParts on the same object.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Touches.h"

enum class Way : uint8_t { Left, Up, Right, Down, None };
ENUM_NAMES(Way, Left, Up, Right, Down, None)

// What selected or pressed a control.
enum class By : uint8_t { Code, Keys, Touch };

// Where the focus can go from a control: nowhere, along one axis, anywhere, or only where its links lead.
enum class Navigation : uint8_t { Automatic, None, Horizontal, Vertical, Explicit };
ENUM_NAMES(Navigation, Automatic, None, Horizontal, Vertical, Explicit)

class Control : public Touchable {
public:
    enum class State : uint8_t { Rest, Focus, Pressed, Off };

    bool isInteractable = true; // false: it can be pressed, but does nothing
    Navigation navigation = Navigation::Automatic;
    // Neighbours for keys. Null: the nearest. From a hidden one, keys go on to its own neighbour.
    Ref<Control> left, up, right, down;
    Ref<Image> targetImage;    // background, whose colour depends on the style
    Ref<GameObject> focusRing; // shown while it has the focus of keys or a pad

    State GetState() const;
    bool IsPressed() const { return fingers > 0; }
    bool IsSelected() const;
    bool IsUsable() const override; // enabled, and no CanvasGroup above is off

    // Returns the control to which a key moves the focus; null: it stays.
    virtual Control* FindNext(Way way) const;
    // Returns the nearest control in this direction, measured between lower left corners.
    Control* FindSelectable(Vec2 way) const;

    // Called by Selection and Touches. Overrides must call the base class first.
    virtual void OnSelect(By by);
    virtual void OnDeselect();
    virtual void OnSubmit(By by);              // also called if IsUsable() is false
    virtual bool OnMove(Way) { return false; } // true: the control has used the key
    virtual bool OnCancel() { return false; }  // true: the control has used the key

    void OnTouchDown(const Touch&) override;
    void OnTouchUp(const Touch&) override;
    void OnTouchClick(const Touch&) override;
    void OnDisabled() override;

    // Shows or hides the focus ring, and calls OnRefresh of the ControlParts.
    void Refresh();

    FIELDS_AFTER(Touchable, Control, isInteractable, navigation, left, up, right, down, targetImage,
                 focusRing)

private:
    int fingers = 0;
};

// A component on the same object as a control. Its functions are called when something happens to the
// control.
class ControlPart : public Component {
public:
    virtual void OnSelect(By) {}
    virtual void OnDeselect() {}
    virtual void OnSubmit(By) {}
    virtual void OnPress(bool /*isDown*/) {} // by a finger, in the same frame
    virtual void OnRefresh() {}              // its state changed

    Control* GetControl() const;
};
