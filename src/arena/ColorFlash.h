// Scenery lights up in the colour of the fighter who has set it in motion, and fades back.
#pragma once

#include "engine/render/Renderer.h"

// `renderers` must stay valid until the sequence has ended.
Sequence FlashAndFade(std::span<const Ref<Renderer>> renderers, Color flash, float seconds);
