// How this game's buttons answer: their colours in each state, a pop when they are chosen, a bounce and a
// flash when they are pressed, a shake of the head when they refuse, and the sounds for it all.
//
// It stands beside the control that it styles and colours that one's targetImage and its first text.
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
    void OnValueChanged(bool forceBounce); // of a slider button
    void Burst(Color colour);              // sparks from behind it
    void Shake();                          // refuses; not more often than each half second

    Ref<Control> selectable;
    Ref<Text> text;          // its caption: the first one on it or below
    Ref<Text> label;         // of a slider button
    Ref<Layout> layoutGroup; // beside it, if any
    float layoutGroupPadding = 0.0f;
    bool isSelected = false;
    static constexpr float shakeCooldown = 0.5f;

    Style style = Style::Light;
    bool cameraShakeOnSelect = true, cameraShakeOnSubmit = true;
    bool animateOnEnable = false, playPFXOnSubmit = false;
    std::string submitSFXOverride; // in place of the usual sound

    FIELDS(UIButtonStyle, style, cameraShakeOnSelect, cameraShakeOnSubmit, animateOnEnable, playPFXOnSubmit,
           submitSFXOverride)

protected:
    bool IsLit() const;                            // as the focus of keys: a finger needs no mark of it
    static void Rumble(int motor, float strength); // the pad of whoever drives the menus, for a blink
    static void ShakeMenus(Vec2 magnitude, float frequency, float duration);
    void SetColors(Color background, Color caption);
    void PopFrom(Vec2 scale, Vec2 seconds, Ease easeX, Ease easeY, std::function<void()> then = {});

private:
    double timeOfLastShake = -1e9;
};
ENUM_NAMES(UIButtonStyle::Style, Light, Dark, Popup, LightBoolean, DarkBordered)

// Its logo wears the colour of its words.
class UIButtonStyleSteam : public UIButtonStyle {
public:
    Ref<Image> logo;

    void UpdateButtonColors() override;

    FIELDS_AFTER(UIButtonStyle, UIButtonStyleSteam, logo)
};
