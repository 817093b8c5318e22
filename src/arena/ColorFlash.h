// Scenery that somebody sets in motion lights up in his colour and fades back.
#pragma once

#include "engine/render/Renderer.h"

// The list must outlive it.
Sequence FlashAndFade(std::span<const Ref<Renderer>> renderers, Color flash, float seconds);
