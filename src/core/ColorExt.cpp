#include "core/ColorExt.h"

#include "engine/render/Renderer.h"

void ColorExt::SetAlpha(Renderer& renderer, float alpha)
{
    renderer.SetColor("_Color", renderer.GetColor("_Color").WithAlpha(alpha));
}
