// Letters of the two fonts: Smiley Sans for titles, WenQuanYi Micro Hei for the rest and for what the first
// one lacks. What players write may hold more: Symbola has its emoji, DejaVu Sans further alphabets. Lengths
// are shares of the font's size.
#pragma once

#include "engine/object/KeptMemory.h"

struct LetterPicture {
    int width = 0, height = 0;
    KeptVector<uint32_t> pixels; // white, multiplied by the letter's alpha
    Vec2 corner{0.0f};           // its upper left, in pixels from the letter's start on the line; y up
};

class Font {
public:
    // "Title" or "Body"; Body for any other name.
    static Font& Named(std::string_view name);

    float Advance(uint32_t letter);
    float Ascent() const { return ascent; }
    float Descent() const { return descent; } // positive

    // Drawn so many pixels high; `outline` pixels thicker all round.
    LetterPicture Draw(uint32_t letter, float pixels, float outline);

    const int index; // one for each font

private:
    Font(int number, std::string_view file, Font* substitute);
    ~Font() = default;
    unsigned Find(uint32_t letter) const;

    struct FT_FaceRec_* face = nullptr;
    Font* other = nullptr;
    float ascent = 0.9f, descent = 0.25f;
    KeptMap<uint32_t, float> advances;
};

// Letters from here on are small pictures, as tall as their line: the sprites emoji-0, emoji-1 and so on.
inline constexpr uint32_t FirstEmoji = 0xe000, LastEmoji = 0xe03f;

inline bool IsEmoji(uint32_t letter)
{
    return letter >= FirstEmoji && letter <= LastEmoji;
}
