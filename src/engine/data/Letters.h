// Letters of UTF-8 texts.
#pragma once

#include "engine/Common.h"

// Takes the first letter off the text. Of one that is broken it takes a byte alone, which reads as `broken`.
uint32_t NextLetter(std::string_view& text, uint32_t broken = '?');

std::u16string ToUtf16(std::string_view text);
