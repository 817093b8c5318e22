// The tiles of a face sheet, row by row from the top left. Characters and expressive scenery share the
// layout.
#pragma once

#include "engine/data/Fields.h"

enum class FacialExpression {
    content,
    aggressive,
    panic,
    hurt,
    bamboozled,
    focus,
    happy,
    worried,
    retrieving,
    dead,
    sad,
    blinkcontent,
    blinksad,
    blinkggressive,
    shocked,
    blinkshocked,
    idle = 98,  // the character's own idle face
    blink = 99, // a short blink in its place
};
ENUM_NAMES(FacialExpression, content, aggressive, panic, hurt, bamboozled, focus, happy, worried, retrieving,
           dead, sad, blinkcontent, blinksad, blinkggressive, shocked, blinkshocked, idle, blink)

// Where it is on the sheet: the "_MainTex_ST" of a face that shows it.
inline Vec4 TileOf(FacialExpression expression)
{
    const int tile = int(expression);
    return {0.25f, 0.25f, 0.25f * float(tile % 4), 0.75f - 0.25f * float(tile / 4)};
}
