#include "ui/widgets/ControllerGlyphs.h"

COMPONENT(ControllerGlyphs)

namespace {

std::string GlyphIn(const std::vector<ControllerGlyphs::GlyphEntry>& glyphs, PadButton element)
{
    for (const ControllerGlyphs::GlyphEntry& glyph : glyphs)
        if (glyph.elementIdentifierId == element)
            return glyph.sprite;
    return {};
}

} // namespace

bool ControllerGlyphs::ContainsJoystick(std::string_view joystickGuid) const
{
    return std::any_of(controllers.begin(), controllers.end(),
                       [&](const ControllerEntry& known) { return known.joystick == joystickGuid; });
}

std::string ControllerGlyphs::GetGlyphForJoystick(std::string_view joystickGuid, PadButton element) const
{
    for (const ControllerEntry& known : controllers)
        if (known.joystick == joystickGuid)
            return GlyphIn(known.glyphs, element);
    return {};
}

std::string ControllerGlyphs::GetGlyphForTemplate(PadButton element) const
{
    return GlyphIn(controllerTemplate, element);
}

std::string ControllerGlyphs::GetKeyboardKeyName(Key keyCode)
{
    if (const ControllerGlyphs* table = Find())
        for (const KeyboardKeyName& known : table->keyboardKeyNames)
            if (known.keyCode == keyCode)
                return known.name;
    const int code = int(keyCode);
    if (code >= 0 && code < 128 && std::ispunct(code)) // punctuation is its own name
        return std::string(1, char(code));
    if (code >= 128 && code < 256) { // a Latin-1 letter: its capital in UTF-8
        const int capital = code >= 0xe0 ? code - 0x20 : code;
        return {char(0xc0 | capital >> 6), char(0x80 | (capital & 0x3f))};
    }
    return std::string(NameOf(keyCode));
}
