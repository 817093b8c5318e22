// What toasts and chat lines about people are made of.
#pragma once

#include "engine/data/Localization.h"

namespace SocialTexts {

// A name as its player wrote it, on one line and no longer than anybody reads. Names come from other people's
// devices: what they hold besides letters is left out. For texts that read no tags.
std::string Name(std::string_view name);

// So are the lines that people write.
std::string Words(std::string_view text, int mostLetters);

// The same amid tags: whatever it imitates stays a name.
std::string Literal(std::string_view name);

// Without the spaces around it: phones like to write one behind a word.
std::string_view Trimmed(std::string_view text);

// Dark enough to be read on our light ground.
inline std::string Red(const std::string& text)
{
    return "<color=#c2212f>" + text + "</color>";
}

inline std::string ModeName(int matchType)
{
    return Localization::Text(matchType == 0 ? "限时比赛" : "排位模式");
}

} // namespace SocialTexts
