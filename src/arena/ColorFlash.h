// Scenery that somebody sets in motion lights up in his colour and fades back.
#pragma once

#include "engine/render/Renderer.h"

Sequence FlashAndFade(std::vector<Ref<Renderer>> renderers, Color flash, Color usual, float seconds);
