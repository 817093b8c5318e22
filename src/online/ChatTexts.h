// Converts chat messages for display. Emoji are sent as a number in brackets, such as "[3]".
#pragma once

#include "engine/Common.h"

struct ChatData;

namespace ChatTexts {

inline constexpr int emojiCount = 20;
inline constexpr int MaxMessageLength = 50; // characters that a player may write in one message

// CodesToEmoji replaces emoji codes with the characters that the game's font draws as emoji. EmojiToCodes
// does the opposite.
std::string CodesToEmoji(std::string_view text);
std::string EmojiToCodes(std::string_view drawn);

// Returns the text of a message. Only recruit messages, which the game writes itself, contain tags; all other
// texts must be displayed without interpreting tags.
std::string MessageText(const ChatData& message);

// Returns the sender's name and the beginning of the message, for a text that interprets tags. Tags that
// players have written have no effect.
std::string Preview(const ChatData& message);

} // namespace ChatTexts
