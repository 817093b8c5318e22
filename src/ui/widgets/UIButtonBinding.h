// A button of the options that shows the key for an action. When it is pressed, it waits for another key, and
// binds the action to that.
#pragma once

#include "engine/input/Keys.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButtonStyle.h"

struct KeyBindings;

class UIButtonBinding : public UIButton {
public:
    enum class KeyboardMapType { KeyboardOne = 0, KeyboardTwo = 1 };
    enum class BindingState { Assigned = 0, Missing = 1, Listening = 2 };

    Ref<Text> text;
    std::string action;       // "Dash", "Swipe", "Throw", "Back", "Move Horizontal", "Move Vertical"
    int axisContribution = 0; // for movement: above 0 right or up, otherwise left or down
    bool doNotAllowSubmitKeybind = false; // Return and Space can't be bound: they cancel
    KeyboardMapType keyboardMapType = KeyboardMapType::KeyboardOne;
    bool applyBindingImmediately = false;
    static constexpr float maxListenDuration = 5.0f;

    BindingState bindingState = BindingState::Assigned;
    Ref<UIButtonStyle> buttonStyle;

    void SetTextToCurrentBinding();
    void BindNewKey(Key keyCode); // also removes it from all other actions, on both halves of the keyboard
    static void RemoveKeyFromAllBindings(KeyBindings& keyBindings, Key keyCode);
    static void StopListening(); // cancels the button that waits for a key, if any

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnSubmit(By by) override;

    FIELDS_AFTER(UIButton, UIButtonBinding, text, action, axisContribution, doNotAllowSubmitKeybind,
                 keyboardMapType, applyBindingImmediately)

protected:
    Sequence DelayedClickEvent() override;
    Sequence ListenForKeyRoutine();
    void OnInputMapped();
    void OnStopped();

private:
    std::vector<Key*> KeysOf(KeyBindings& bindings) const; // the button shows the first
    void ShowChange(bool bursts, Color colour);
};
ENUM_NAMES(UIButtonBinding::KeyboardMapType, KeyboardOne, KeyboardTwo)

class UIButtonStyleBinding : public UIButtonStyle {
public:
    void UpdateButtonColors() override;
    void Bounce() override;
};
