// Copies the user's keys from the options to the keyboard maps of all players, and back.
#include "engine/input/InputMapping.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

namespace {

// All players, including the system player, which receives the input of everybody.
std::vector<InputPlayer*> InputPlayers()
{
    InputMapping& mapping = World::Current().Get<InputMapping>();
    std::vector<InputPlayer*> all;
    for (InputPlayer& player : mapping.Players())
        all.push_back(&player);
    all.push_back(&mapping.SystemPlayer());
    return all;
}

// Returns where the key of an action is stored, or null if the action has no key that can be changed. Menus
// are navigated with the keys that move the fighter.
Key* KeyOf(KeyBindings& bindings, const KeyElement& element)
{
    switch (element.action) {
    case SettingsManager::Action_ID_MoveHorizontal:
    case SettingsManager::Action_ID_UIHorizontal:
        return element.sign < 0 ? &bindings.MoveLeft : &bindings.MoveRight;
    case SettingsManager::Action_ID_MoveVertical:
    case SettingsManager::Action_ID_UIVertical:
        return element.sign < 0 ? &bindings.MoveDown : &bindings.MoveUp;
    case SettingsManager::Action_ID_Dash:
        return &bindings.Dash;
    case SettingsManager::Action_ID_Swipe:
        return &bindings.Swipe;
    case SettingsManager::Action_ID_Throw:
        return &bindings.Throw;
    case SettingsManager::Action_ID_Back:
        return &bindings.Back;
    case SettingsManager::Action_ID_UISubmit:
        return &bindings.UISubmit;
    case SettingsManager::Action_ID_UICancel:
        return &bindings.UICancel;
    case SettingsManager::Action_ID_UIRestore:
        return &bindings.UIRestore;
    case SettingsManager::Action_ID_UITabLeft:
        return &bindings.UITabLeft;
    case SettingsManager::Action_ID_UITabRight:
        return &bindings.UITabRight;
    default:
        return nullptr;
    }
}

bool IsBound(Key key, KeyBindings& bindings)
{
    bool isBound = false;
    KeyBindings::VisitFields(bindings, [&](std::string_view, auto& field) {
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(field)>, Key>)
            isBound |= field == key;
    });
    return isBound;
}

// Returns the default keys of one half of the keyboard, by their names on a US keyboard or on the player's
// own.
KeyBindings DefaultKeys(int mapID, bool areUsual)
{
    InputMapping& input = World::Current().Get<InputMapping>();
    KeyBindings keys;
    keys.useCustomBindings = true;
    if (const KeyboardMap* map = input.SystemPlayer().FindKeyboardMap(mapID))
        for (const KeyElement& element : map->elements)
            if (Key* key = KeyOf(keys, element))
                *key = areUsual || !input.keyInPlaceOf ? element.usual : input.keyInPlaceOf(element.usual);
    return keys;
}

} // namespace

void SettingsManager::ApplyKeyBindings()
{
    for (InputPlayer* inputPlayer : InputPlayers())
        inputPlayer->LoadDefaultKeyboardMaps(); // the keyboard's layout may have changed
    // Returns the keys that are in force now.
    auto apply = [this](int mapID, KeyBindings& bindings, std::string_view keyboard) {
        const KeyBindings usual = DefaultKeys(mapID, true), defaults = DefaultKeys(mapID, false);
        if (bindings.useCustomBindings && bindings != defaults && bindings != usual) {
            for (InputPlayer* inputPlayer : InputPlayers())
                ReplaceKeyboardMapWithCustomBindings(*inputPlayer, mapID, bindings);
            return bindings;
        }
        if (!bindings.useCustomBindings)
            Log::Warning(
                "Custom bindings of keyboard {0} are not initialized: the input layer's defaults are saved "
                "into the options",
                keyboard);
        bindings = usual;
        return defaults;
    };
    KeyBindings one = apply(Input_MapID_Keyboard_One, GameOptions.keyboardOneBindings, "one");
    KeyBindings two = apply(Input_MapID_Keyboard_Two, GameOptions.keyboardTwoBindings, "two");

    // A key that the user has chosen no longer does what it does by default: otherwise throwing with P would
    // also pause.
    for (InputPlayer* inputPlayer : InputPlayers())
        for (KeyboardMap& map : inputPlayer->keyboardMaps)
            for (KeyElement& element : map.elements)
                if (map.category == Input_MapID_Keyboard_UI || !KeyOf(one, element))
                    element.isEnabled = !IsBound(element.code, one) && !IsBound(element.code, two);
}

KeyBindings SettingsManager::GetKeyBindings(int mapID)
{
    const KeyBindings& stored =
        mapID == Input_MapID_Keyboard_One ? GameOptions.keyboardOneBindings : GameOptions.keyboardTwoBindings;
    return stored == DefaultKeys(mapID, true) ? DefaultKeys(mapID, false) : stored;
}

void SettingsManager::SaveInputKeyBindingsToSettingsManager(int mapID, KeyBindings& keyBindings)
{
    InputPlayer* owner = GetFirstPlayerWithKeyboardMap(mapID);
    if (!owner) {
        Log::Error("No input player has a keyboard map for mapID {0}", mapID);
        return;
    }
    for (const KeyElement& element : GetKeyboardMap(*owner, mapID)->elements)
        if (Key* key = KeyOf(keyBindings, element))
            *key = element.code;
    keyBindings.useCustomBindings = true;
}

void SettingsManager::ReplaceKeyboardMapWithCustomBindings(InputPlayer& inputPlayer, int mapID,
                                                           KeyBindings& keyBindings)
{
    KeyboardMap* map = GetKeyboardMap(inputPlayer, mapID);
    if (!map) {
        Log::Info("P{0} keyboard map not found for mapID {1}", inputPlayer.id, mapID);
        return;
    }
    // Older options don't contain these two keys: use the ones for throwing and swiping.
    if (keyBindings.UIRestore == Key::None)
        keyBindings.UIRestore = keyBindings.Throw;
    if (keyBindings.UITabRight == Key::None)
        keyBindings.UITabRight = keyBindings.Swipe;
    for (KeyElement& element : map->elements)
        if (const Key* key = KeyOf(keyBindings, element))
            element.code = *key;
}

void SettingsManager::LoadDefaultKeyBindings()
{
    for (InputPlayer* inputPlayer : InputPlayers())
        RestoreDefaultKeyboardMaps(*inputPlayer);
    SaveInputKeyBindingsToSettingsManager(Input_MapID_Keyboard_One, GameOptions.keyboardOneBindings);
    SaveInputKeyBindingsToSettingsManager(Input_MapID_Keyboard_Two, GameOptions.keyboardTwoBindings);
    ApplyKeyBindings(); // stores them by their names on a US keyboard
}

void SettingsManager::RestoreDefaultKeyboardMaps(InputPlayer& inputPlayer)
{
    inputPlayer.LoadDefaultKeyboardMaps();
    inputPlayer.EnableKeyboardMaps(Input_MapID_Keyboard_UI);
}

InputPlayer* SettingsManager::GetFirstPlayerWithKeyboardMap(int mapID)
{
    for (InputPlayer* inputPlayer : InputPlayers())
        if (GetKeyboardMap(*inputPlayer, mapID))
            return inputPlayer;
    return nullptr;
}

KeyboardMap* SettingsManager::GetKeyboardMap(InputPlayer& inputPlayer, int mapID)
{
    return inputPlayer.FindKeyboardMap(mapID);
}

Key SettingsManager::GetDefaultKeyBindingForAction(int mapID, int actionID)
{
    InputPlayer* owner = GetFirstPlayerWithKeyboardMap(mapID);
    if (!owner) {
        Log::Error("No input player has a keyboard map for mapID {0}", mapID);
        return Key::None;
    }
    for (const KeyElement& element : GetKeyboardMap(*owner, mapID)->elements)
        if (element.action == actionID)
            return element.code;
    Log::Info("No KeyCode found for actionID {0} in mapID {1}", actionID, mapID);
    return Key::None;
}

void SettingsManager::ApplyControllerOptions()
{
    InputMapping& mapping = World::Current().Get<InputMapping>();
    mapping.usesXInput = GameOptions.xinput;
}
