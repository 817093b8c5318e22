#pragma once

#include "engine/Common.h"

class Renderer;

namespace ColorExt {

inline Color SetAlpha(Color colour, float alpha)
{
    return colour.WithAlpha(alpha);
}
void SetAlpha(Renderer& renderer, float alpha); // changes the alpha of its main colour

} // namespace ColorExt
