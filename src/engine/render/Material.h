// The look of a surface. Materials are content, shared by name:
//
//     material Rice shading=Lit _Color=#fff6e8 rim=0.5 gloss=0.1 outline=0.05
//
// A renderer can override the colours by values with the same names.
#pragma once

#include "engine/data/Fields.h"

enum class Shading : uint8_t {
    Lit,    // a solid body in the sun, with shade, rim and outline
    Flat,   // its plain colour
    Glow,   // its colour is added to what is behind
    Bubble, // transparent inside (_InnerColor), bright at its edge (_RimColor)
    Water,  // with moving waves
    // Fills the screen except for a round hole. _Data has the hole's position, measured from the middle of
    // the screen, and its radius, in pixels.
    Wipe,
    WipeInverse, // fills only the circle
};
ENUM_NAMES(Shading, Lit, Flat, Glow, Bubble, Water, Wipe, WipeInverse)

struct Material {
    Shading shading = Shading::Lit;
    Color _Color;
    Color _EmissionColor{0.0f, 0.0f, 0.0f};
    Color _RimColor{1.0f, 1.0f, 1.0f, 0.9f};
    Color _InnerColor{1.0f, 1.0f, 1.0f, 0.15f};
    // Everything is blended into this colour by its alpha. From 0.5 on, there is no rim or outline.
    Color _FadeColor{0.0f, 0.0f, 0.0f, 0.0f};
    float rim = 0.35f;           // light along its edges
    float gloss = 0.15f;         // strength of the sun's reflection
    float outline = 0.0f;        // width of its dark outline, in units
    float beads = 0.0f;          // for lines: distance at which the picture is repeated, in units; 0: once
    bool covers = false;         // also paints parts that keep their own colour, as for soot or gold
    EntryName<"sprite"> picture; // a sprite that is drawn over it, by texture coordinates
    EntryName<"sprite"> pattern; // a picture repeated over the world's floor
    float patternSize = 4.0f;    // units until it repeats

    FIELDS(Material, shading, _Color, _EmissionColor, _RimColor, _InnerColor, _FadeColor, rim, gloss, outline,
           beads, covers, picture, pattern, patternSize)

    // Returns the material of that name. For an unknown name, logs it once and returns a plain one. The
    // reference stays valid.
    static const Material& Named(const std::string& name);
};
