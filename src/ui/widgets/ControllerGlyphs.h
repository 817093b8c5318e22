// Pictures of pads' buttons and names of keys, as content gives them.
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
        std::string joystick; // its kind of hardware, by GUID
        std::vector<GlyphEntry> glyphs;
        FIELDS(ControllerEntry, name, joystick, glyphs)
    };
    struct KeyboardKeyName {
        Key keyCode = Key::None;
        std::string name;
        FIELDS(KeyboardKeyName, keyCode, name)
    };

    std::vector<ControllerEntry> controllers;
    std::vector<GlyphEntry> controllerTemplate; // for all other pads
    std::vector<KeyboardKeyName> keyboardKeyNames;

    bool ContainsJoystick(std::string_view joystickGuid) const;
    // Sprites; empty when there is none.
    std::string GetGlyphForJoystick(std::string_view joystickGuid, PadButton element) const;
    std::string GetGlyphForTemplate(PadButton element) const;
    // Also without such a table: the key's own name.
    static std::string GetKeyboardKeyName(Key keyCode);

    FIELDS(ControllerGlyphs, controllers, controllerTemplate, keyboardKeyNames)
};
