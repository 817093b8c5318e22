// The pictures of pad buttons and the names of keys, which are defined in content.
#pragma once

#include "engine/input/InputMapping.h"
#include "engine/object/Singleton.h"

class ControllerGlyphs : public Singleton<ControllerGlyphs> {
public:
    struct GlyphEntry {
        PadButton elementIdentifierId = PadButton::South;
        EntryName<"sprite"> sprite;
        FIELDS(GlyphEntry, elementIdentifierId, sprite)
    };
    struct ControllerEntry {
        std::string name;
        std::string joystick; // GUID of this model of pad
        std::vector<GlyphEntry> glyphs;
        FIELDS(ControllerEntry, name, joystick, glyphs)
    };
    struct KeyboardKeyName {
        Key keyCode = Key::None;
        std::string name;
        FIELDS(KeyboardKeyName, keyCode, name)
    };

    std::vector<ControllerEntry> controllers;
    std::vector<GlyphEntry> controllerTemplate; // for pads that `controllers` doesn't list
    std::vector<KeyboardKeyName> keyboardKeyNames;

    bool ContainsJoystick(std::string_view joystickGuid) const;
    // Both return the name of a sprite, or an empty string if there is none.
    std::string GetGlyphForJoystick(std::string_view joystickGuid, PadButton element) const;
    std::string GetGlyphForTemplate(PadButton element) const;
    // Returns a key's name from the table. If it isn't there, or there is no table, returns its default name.
    static std::string GetKeyboardKeyName(Key keyCode);

    FIELDS(ControllerGlyphs, controllers, controllerTemplate, keyboardKeyNames)
};
