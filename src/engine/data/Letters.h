// Decodes UTF-8 texts.
#pragma once

#include "engine/Common.h"

// Removes the first character from the text and returns its code point. If it is invalid, removes one byte
// and returns `broken`. The text must not be empty.
uint32_t NextLetter(std::string_view& text, uint32_t broken = '?');

std::u16string ToUtf16(std::string_view text);
