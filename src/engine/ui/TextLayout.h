// The position of each letter of a text. Chinese can break before any letter except closing punctuation,
// Latin between words.
#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"

struct TextLayout {
    struct Letter {
        uint32_t code;
        Vec2 place; // origin on the baseline, from the text's upper left corner; y down
        float size;
        bool isBold;
        bool hasColour;
        Color colour;
        int line;
    };

    PoolVector<Letter> letters;
    PoolVector<float> widths; // of the lines
    Vec2 size{0.0f};

    // Lays out a text in lines no wider than `width`; 0: no limit. `words` replaces the text's own words.
    static TextLayout Of(const Text& text, float width, float scale = 1.0f,
                         std::optional<std::string_view> words = std::nullopt);
};
