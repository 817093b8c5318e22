// How lines of the chat are shown. People write a small picture as its number in brackets: "[3]".
#pragma once

#include "engine/Common.h"

struct ChatData;

namespace ChatTexts {

inline constexpr int emojiCount = 20;
inline constexpr int LongestLine = 50; // letters that somebody may write

// Small pictures as a text on the screen has them, and back as people send them.
std::string Drawn(std::string_view words);
std::string Sent(std::string_view drawn);

std::string Line(const ChatData& line); // tags in it are the game's own only where it calls for players

// Its beginning, behind who said it, for a text that reads tags: what it imitates stays words.
std::string Ticker(const ChatData& line);

} // namespace ChatTexts
