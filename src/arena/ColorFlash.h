// Lights up scenery in the colour `flash`, usually that of the fighter who has set it in motion, and fades it
// back.
#pragma once

#include "engine/render/Renderer.h"

// `renderers` must stay valid until the sequence has ended.
Sequence FlashAndFade(std::span<const Ref<Renderer>> renderers, Color flash, float seconds);
