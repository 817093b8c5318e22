// What toasts and chat lines about people are made of.
#pragma once

#include "engine/data/Localization.h"

namespace SocialTexts {

// A name that a player chose: shown as it is, whatever tags it imitates.
inline std::string Literal(std::string_view name)
{
    std::string text;
    for (char c : name)
        text += c == '<' ? std::string("＜") : std::string(1, c);
    return text;
}

inline std::string Red(const std::string& text)
{
    return "<color=#FF0000>" + text + "</color>";
}

inline std::string ModeName(int matchType)
{
    return Localization::Text(matchType == 0 ? "限时比赛" : "排位模式");
}

} // namespace SocialTexts
