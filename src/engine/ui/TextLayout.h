// Where each letter of a text stands. Chinese breaks anywhere but before a closing sign, Latin between words.
#pragma once

#include "engine/ui/Font.h"
#include "engine/ui/Graphic.h"

struct TextLayout {
    struct Letter {
        uint32_t code;
        Vec2 place; // start on its line, from the text's upper left corner; y down
        float size;
        bool isBold;
        bool hasColour;
        Color colour;
        int line;
    };

    KeptVector<Letter> letters;
    KeptVector<float> widths; // of the lines
    Vec2 size{0.0f};

    // Lines no wider than `width`; 0: as wide as they like. Of the text's own words, or of others.
    static TextLayout Of(const Text& text, float width, float scale = 1.0f,
                         std::optional<std::string_view> words = std::nullopt);
};
