#include "ui/widgets/UIButtonBinding.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Selection.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/widgets/ControllerGlyphs.h"

COMPONENT(UIButtonBinding)
COMPONENT(UIButtonStyleBinding)

namespace {

// Waits until a quick second press of the same key is over, so that it isn't taken for something else. The
// press may be reported one frame late.
Sequence WaitForSecondPress()
{
    co_await WaitReal(Touches::ReactionTime);
    co_await NextFrame();
}

} // namespace

// Returns the bindings that this button changes. Most keys of the fight also have a function in menus.
std::vector<Key*> UIButtonBinding::KeysOf(KeyBindings& bindings) const
{
    if (action == "Dash")
        return {&bindings.Dash, &bindings.UISubmit};
    if (action == "Swipe")
        return {&bindings.Swipe, &bindings.UITabRight};
    if (action == "Throw")
        return {&bindings.Throw, &bindings.UIRestore};
    if (action == "Back")
        return {&bindings.Back, &bindings.UICancel};
    if (action == "Move Horizontal")
        return {axisContribution > 0 ? &bindings.MoveRight : &bindings.MoveLeft};
    if (action == "Move Vertical")
        return {axisContribution > 0 ? &bindings.MoveUp : &bindings.MoveDown};
    return {};
}

void UIButtonBinding::OnCreated()
{
    buttonStyle = Get<UIButtonStyle>();
}

void UIButtonBinding::OnEnabled()
{
    SetTextToCurrentBinding();
}

void UIButtonBinding::OnDisabled()
{
    if (bindingState == BindingState::Listening)
        SetTextToCurrentBinding();
    UIButton::OnDisabled();
}

void UIButtonBinding::SetTextToCurrentBinding()
{
    if (!SettingsManager::Exists())
        return;
    KeyBindings bindings = SettingsManager::Instance().GetKeyBindings(
        keyboardMapType == KeyboardMapType::KeyboardOne ? SettingsManager::Input_MapID_Keyboard_One
                                                        : SettingsManager::Input_MapID_Keyboard_Two);
    std::vector<Key*> keys = KeysOf(bindings);
    bool isMissing = keys.empty() || *keys.front() == Key::None;
    bindingState = isMissing ? BindingState::Missing : BindingState::Assigned;
    if (text)
        text->text = isMissing ? Localization::Text("ui_binding_missing")
                               : ControllerGlyphs::GetKeyboardKeyName(*keys.front());
}

void UIButtonBinding::RemoveKeyFromAllBindings(KeyBindings& keyBindings, Key keyCode)
{
    KeyBindings::VisitFields(keyBindings, [keyCode](std::string_view, auto& field) {
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(field)>, Key>)
            if (field == keyCode)
                field = Key::None;
    });
}

void UIButtonBinding::BindNewKey(Key keyCode)
{
    SettingsManager& settings = SettingsManager::Instance();
    KeyBindings& one = settings.ChangeOptions().keyboardOneBindings;
    KeyBindings& two = settings.GameOptions.keyboardTwoBindings;
    one = settings.GetKeyBindings(SettingsManager::Input_MapID_Keyboard_One);
    two = settings.GetKeyBindings(SettingsManager::Input_MapID_Keyboard_Two);
    RemoveKeyFromAllBindings(one, keyCode);
    RemoveKeyFromAllBindings(two, keyCode);
    for (Key* key : KeysOf(keyboardMapType == KeyboardMapType::KeyboardOne ? one : two))
        *key = keyCode;
}

void UIButtonBinding::StopListening()
{
    for (UIButtonBinding* each : World::Current().FindAll<UIButtonBinding>())
        if (each->bindingState == BindingState::Listening) {
            each->StopAllSequences();
            each->OnStopped();
        }
}

// Unlike other buttons, this one has to wait after a touch, too: for the new key.
void UIButtonBinding::OnSubmit(By by)
{
    if (bindingState == BindingState::Listening)
        return;
    const bool listens = IsUsable();
    if (listens) {
        StopListening(); // another button may be waiting for a key
        bindingState = BindingState::Listening;
    }
    Control::OnSubmit(by);
    if (listens)
        Start(DelayedClickEvent());
}

Sequence UIButtonBinding::DelayedClickEvent()
{
    // Disables keys in all menus. Otherwise the new key could press a button of a toast that opens meanwhile.
    const Selection::Hold keys =
        World::Current().Get<Selection>().HoldKeys(GetInParents<Canvas>()->gameObject());
    if (action.empty()) {
        Log::Error("{0} input is not defined!", action);
        SetTextToCurrentBinding();
        co_return;
    }
    if (text)
        text->text = Localization::Text("ui_binding_pressanykey");
    ShowChange(true, ColorManager::Exists() ? ColorManager::Instance().buttonDarkSelectedTextColor : Color());
    if (buttonStyle)
        AudioManager::PlayOneShot("event:/ui/on");
    co_await ListenForKeyRoutine();
    co_await WaitForSecondPress(); // of the new key
}

Sequence UIButtonBinding::ListenForKeyRoutine()
{
    Log::Info("Listening for key down...");
    co_await WaitForSecondPress(); // of the key that pressed this button
    const InputMapping& input = World::Current().Get<InputMapping>();
    for (float timer = maxListenDuration; timer > 0.0f; timer -= GameClock().realDelta) {
        bool cancels = input.WasKeyPressed(Key::Escape) || input.WasKeyPressed(Key::Backspace) ||
                       (doNotAllowSubmitKeybind &&
                        (input.WasKeyPressed(Key::Return) || input.WasKeyPressed(Key::Space)));
        if (cancels) {
            Log::Info("User cancelled keyboard binding");
            co_await WaitReal(0.1f);
            OnStopped();
            co_return;
        }
        if (Key key = input.FirstKeyPressed(); key != Key::None) {
            BindNewKey(key);
            co_await WaitReal(0.1f);
            OnInputMapped();
            co_return;
        }
        co_await NextFrame();
    }
    Log::Info("Keyboard mapping input listener timed out");
    OnStopped();
}

void UIButtonBinding::OnInputMapped()
{
    if (applyBindingImmediately)
        SettingsManager::Instance().ApplyKeyBindings();
    // Updates all of these buttons, because the key may have been taken from one of them.
    for (UIButtonBinding* each : World::Current().FindAll<UIButtonBinding>()) {
        each->SetTextToCurrentBinding();
        if (each->buttonStyle)
            each->buttonStyle->UpdateButtonColors();
    }
    ShowChange(true, ColorManager::Exists() ? ColorManager::Instance().buttonSubmitColor : Color());
    AudioManager::PlayOneShot("event:/ui/on");
}

void UIButtonBinding::OnStopped()
{
    SetTextToCurrentBinding();
    ShowChange(false, {});
    AudioManager::PlayOneShot("event:/ui/off");
}

void UIButtonBinding::ShowChange(bool bursts, Color colour)
{
    if (Layout* layout = GetInParents<Layout>())
        layout->Rebuild();
    if (!buttonStyle)
        return;
    buttonStyle->UpdateButtonColors();
    buttonStyle->Bounce();
    if (bursts)
        buttonStyle->Burst(colour);
}

void UIButtonStyleBinding::UpdateButtonColors()
{
    UIButtonStyle::UpdateButtonColors();
    const auto* binding = As<UIButtonBinding>(selectable.Get());
    const ColorManager* colors = ColorManager::Find();
    if (!binding || !colors)
        return;
    if (isSelected && binding->bindingState == UIButtonBinding::BindingState::Listening) {
        SetColors(colors->buttonDarkSelectedTextColor, colors->buttonDarkTextColor);
    } else if (!IsLit() && binding->bindingState == UIButtonBinding::BindingState::Missing) {
        SetColors({1.0f, 1.0f, 1.0f, 0.0f}, colors->buttonNormalSelectedColor);
    }
}

void UIButtonStyleBinding::Bounce()
{
    Tween::CompleteAll(gameObject());
    PopFrom(Vec2(0.66f), Vec2(0.2f), Ease::OutBack, Ease::OutBack);
    if (selectable && selectable->targetImage)
        Rumble(1, 1.0f);
}
