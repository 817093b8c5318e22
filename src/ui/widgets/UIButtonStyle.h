// The look and the sounds of this game's buttons: their colours in each state, and what they do when they get
// the focus, are pressed, or can't be pressed.
//
// It belongs on the same object as the control, and colours the control's targetImage and its first text.
#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/Control.h"
#include "engine/ui/Layout.h"

class UIButtonStyle : public ControlPart {
public:
    enum class Style { Light = 0, Dark = 1, Popup = 2, LightBoolean = 3, DarkBordered = 4 };

    void OnCreated() override;
    void OnEnabled() override;
    void OnSelect(By by) override;
    void OnDeselect() override;
    void OnSubmit(By by) override;
    void OnRefresh() override { UpdateButtonColors(); }

    virtual void UpdateButtonColors();
    virtual void Bounce();
    void OnValueChanged(bool forceBounce); // for slider buttons
    void Burst(Color colour);              // emits particles
    void Shake();                          // shows that it can't be pressed, at most every half second

    Ref<Control> selectable;
    Ref<Text> text;          // the caption: the first text on this object or below
    Ref<Text> label;         // name of the option, for slider buttons
    Ref<Layout> layoutGroup; // on the same object; may be null
    float layoutGroupPadding = 0.0f;
    bool isSelected = false;
    static constexpr float shakeCooldown = 0.5f;

    Style style = Style::Light;
    bool cameraShakeOnSelect = true, cameraShakeOnSubmit = true;
    bool animateOnEnable = false, playPFXOnSubmit = false;
    std::string submitSFXOverride; // replaces the usual sound

    FIELDS(UIButtonStyle, style, cameraShakeOnSelect, cameraShakeOnSubmit, animateOnEnable, playPFXOnSubmit,
           submitSFXOverride)

protected:
    bool IsLit() const; // has the focus, and the focus is visible
    // Briefly vibrates the pad of the player who controls the menus.
    static void Rumble(int motor, float strength);
    static void ShakeMenus(Vec2 magnitude, float frequency, float duration);
    void SetColors(Color background, Color caption);
    void PopFrom(Vec2 scale, Vec2 seconds, Ease easeX, Ease easeY, std::function<void()> then = {});

private:
    double timeOfLastShake = -1e9;
};
ENUM_NAMES(UIButtonStyle::Style, Light, Dark, Popup, LightBoolean, DarkBordered)

// A button with a logo that has the same colour as the text.
class UIButtonStyleSteam : public UIButtonStyle {
public:
    Ref<Image> logo;

    void UpdateButtonColors() override;

    FIELDS_AFTER(UIButtonStyle, UIButtonStyleSteam, logo)
};
