// How a surface looks. Materials are content, shared by name:
//
//     material Rice look=Lit _Color=#fff6e8 rim=0.5 gloss=0.1 outline=0.05
//
// A renderer's own values go by the same names as the colours here.
#pragma once

#include "engine/data/Fields.h"

enum class Look : uint8_t {
    Lit,    // a solid body in the sun, with shade, rim and outline
    Flat,   // its plain colour
    Glow,   // its colour is added to what lies behind
    Bubble, // clear inside (_InnerColor), bright at its edge (_RimColor)
    Water,  // moves by itself
    Wipe,   // a screen filled but for a round hole: _Data says where and how large, in pixels
    WipeInverse,
};
ENUM_NAMES(Look, Lit, Flat, Glow, Bubble, Water, Wipe, WipeInverse)

struct Material {
    Look look = Look::Lit;
    Color _Color;
    Color _EmissionColor{0.0f, 0.0f, 0.0f};
    Color _RimColor{1.0f, 1.0f, 1.0f, 0.9f};
    Color _InnerColor{1.0f, 1.0f, 1.0f, 0.15f};
    Color _FadeColor{0.0f, 0.0f, 0.0f,
                     0.0f};      // it blends into this by its alpha; at half, rim and outline are gone
    float rim = 0.35f;           // light along its edges
    float gloss = 0.15f;         // how much the sun mirrors in it
    float outline = 0.0f;        // width of the dark line round it, in units
    float beads = 0.0f;          // a line carries the picture every so many units, instead of being it
    bool covers = false;         // also paints the parts that keep their own colour: soot, gold
    EntryName<"sprite"> picture; // a sprite laid over it by its texture places
    EntryName<"sprite"> pattern; // a picture repeated over the world's floor
    float patternSize = 4.0f;    // units until it repeats

    FIELDS(Material, look, _Color, _EmissionColor, _RimColor, _InnerColor, _FadeColor, rim, gloss, outline,
           beads, covers, picture, pattern, patternSize)

    // The material of that name; a plain one for an unknown name, which is logged once. Stays where it is.
    static const Material& Named(const std::string& name);
};
