// Facial expressions, in the order of their tiles on a texture: row by row from the top left. Characters and
// scenery with faces use the same layout.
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
    blink = 99, // a short blink of the idle face
};
ENUM_NAMES(FacialExpression, content, aggressive, panic, hurt, bamboozled, focus, happy, worried, retrieving,
           dead, sad, blinkcontent, blinksad, blinkggressive, shocked, blinkshocked, idle, blink)

// Returns the scale and offset of an expression's tile, for the material's "_MainTex_ST".
inline Vec4 TileOf(FacialExpression expression)
{
    const int tile = int(expression);
    return {0.25f, 0.25f, 0.25f * float(tile % 4), 0.75f - 0.25f * float(tile / 4)};
}
