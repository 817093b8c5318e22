#include "online/SocialTexts.h"

#include "engine/data/Letters.h"

namespace {

constexpr int MaxNameLength = 20; // characters; the game's own names are shorter

// Excludes control characters, line breaks, marks that change the direction of text, joiners, variation
// selectors, skin tones, invisible characters, and those that mean something else on each device.
bool IsVisible(uint32_t letter)
{
    return letter >= 0x20 && !(letter >= 0x7f && letter < 0xa0) && letter != 0xad && letter != 0x34f &&
           letter != 0x61c && !(letter >= 0xfff9 && letter <= 0xfffb) &&
           !(letter >= 0x200b && letter <= 0x200f) && !(letter >= 0x2028 && letter <= 0x202e) &&
           !(letter >= 0x2060 && letter <= 0x206f) && !(letter >= 0xfe00 && letter <= 0xfe0f) &&
           !(letter >= 0xe000 && letter <= 0xf8ff) && letter != 0xfeff && letter != 0x1d159 &&
           !(letter >= 0x1d173 && letter <= 0x1d17a) && !(letter >= 0x1f3fb && letter <= 0x1f3ff) &&
           letter < 0xe0000;
}

// Spaces of other widths, which Chinese keyboards produce, and characters that look like a space.
bool IsSpace(uint32_t letter)
{
    return letter == 0xa0 || (letter >= 0x2000 && letter <= 0x200a) || letter == 0x202f || letter == 0x205f ||
           letter == 0x2800 || letter == 0x3000 || letter == 0x3164;
}

} // namespace

std::string SocialTexts::Name(std::string_view name)
{
    return Cleaned(name, MaxNameLength);
}

std::string SocialTexts::Cleaned(std::string_view text, int maxLength)
{
    std::string shown;
    int letters = 0;
    while (!text.empty()) {
        const std::string_view from = text;
        const uint32_t letter = NextLetter(text);
        if (!IsVisible(letter))
            continue;
        if (++letters > maxLength)
            return shown + "…";
        shown += IsSpace(letter) ? " " : from.substr(0, from.size() - text.size());
    }
    return shown;
}

std::string SocialTexts::NameForTaggedText(std::string_view name)
{
    std::string text;
    for (char c : Name(name))
        text += c == '<' ? std::string("＜") : std::string(1, c);
    return text;
}

std::string_view SocialTexts::Trimmed(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(' ') + 1);
}
