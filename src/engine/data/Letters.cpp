#include "engine/data/Letters.h"

uint32_t NextLetter(std::string_view& text, uint32_t broken)
{
    const auto first = uint8_t(text.front());
    const size_t length = first < 0x80       ? 1
                          : first >> 5 == 6  ? 2
                          : first >> 4 == 14 ? 3
                          : first >> 3 == 30 ? 4
                                             : 0;
    uint32_t letter = length < 2 ? first : first & (0x7fu >> length);
    bool isValid = length > 0 && length <= text.size();
    for (size_t i = 1; isValid && i < length; ++i) {
        isValid = uint8_t(text[i]) >> 6 == 2;
        letter = letter << 6 | (uint8_t(text[i]) & 0x3f);
    }
    // Overlong forms, surrogates and values beyond U+10FFFF are invalid: decoders disagree about them.
    constexpr uint32_t Shortest[] = {0, 0, 0x80, 0x800, 0x10000};
    isValid =
        isValid && letter >= Shortest[length] && !(letter >= 0xd800 && letter < 0xe000) && letter <= 0x10ffff;
    text.remove_prefix(isValid ? length : 1);
    return isValid ? letter : broken;
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    units.reserve(text.size());
    while (!text.empty()) {
        const uint32_t letter = NextLetter(text);
        if (letter < 0x10000) {
            units += char16_t(letter);
        } else {
            units += char16_t(0xd800 + ((letter - 0x10000) >> 10));
            units += char16_t(0xdc00 + ((letter - 0x10000) & 0x3ff));
        }
    }
    return units;
}
