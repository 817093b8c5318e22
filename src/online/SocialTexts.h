// Helpers for toasts and chat messages about other players.
#pragma once

#include "engine/data/Localization.h"
#include "protocol/ServerEnums.h"

namespace SocialTexts {

// Returns a player's name for display: on one line, limited in length, without invisible and control
// characters. Names come from other clients, so they may contain anything. For texts that don't interpret
// tags.
std::string Name(std::string_view name);

// The same for chat messages.
std::string Cleaned(std::string_view text, int maxLength);

// The same for texts that interpret tags: tags in the name have no effect.
std::string NameForTaggedText(std::string_view name);

// Returns the text without spaces at both ends: phone keyboards often add one after a word.
std::string_view Trimmed(std::string_view text);

// A red that is dark enough to read on our light backgrounds.
inline std::string Red(const std::string& text)
{
    return "<color=#c2212f>" + text + "</color>";
}

inline std::string ModeName(MatchmakingType type)
{
    return Localization::Text(type == MatchmakingType::Normal ? "限时比赛" : "排位模式");
}

} // namespace SocialTexts
