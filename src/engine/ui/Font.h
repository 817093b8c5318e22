// The two fonts: Smiley Sans for titles and WenQuanYi Micro Hei for everything else, also for letters that
// the first one lacks. For texts that players write, Symbola adds emoji and DejaVu Sans more alphabets.
// Lengths are relative to the font size.
#pragma once

#include "engine/object/MemoryPool.h"

struct LetterPicture {
    int width = 0, height = 0;
    PoolVector<uint32_t> pixels; // white, with premultiplied alpha
    Vec2 corner{0.0f};           // upper left corner, in pixels from the origin on the baseline; y up
};

class Font {
public:
    // Returns the font "Title" or "Body"; Body for any other name.
    static Font& Named(std::string_view name);

    float Advance(uint32_t letter);
    float Ascent() const { return ascent; }
    float Descent() const { return descent; } // positive

    // Draws a letter in a font size of `pixels`, thickened by `outline` pixels on all sides.
    LetterPicture Draw(uint32_t letter, float pixels, float outline);

    const int index; // unique for each font

private:
    Font(int number, std::string_view file, Font* substitute);
    ~Font() = default;
    // False also for blank glyphs: WenQuanYi Micro Hei has some for letters such as "ǎ" and "℃".
    bool HasShape(uint32_t letter) const;
    // Returns the letter's glyph in this font, or 0 if the fallback has to draw it.
    unsigned Find(uint32_t letter) const;

    struct FT_FaceRec_* face = nullptr;
    Font* fallback = nullptr;
    float ascent = 0.9f, descent = 0.25f;
    PoolMap<uint32_t, float> advances;
};

// These letters are small pictures, as high as their line: the sprites emoji-0, emoji-1 and so on.
inline constexpr uint32_t FirstEmoji = 0xe000, LastEmoji = 0xe03f;

inline bool IsEmoji(uint32_t letter)
{
    return letter >= FirstEmoji && letter <= LastEmoji;
}
