#include "arena/ColorFlash.h"

#include "engine/animation/Easing.h"

Sequence FlashAndFade(std::span<const Ref<Renderer>> renderers, Color flash, float seconds)
{
    auto light = [&](float strength) {
        for (Renderer* renderer : renderers)
            if (renderer)
                renderer->SetColor("_IllumColor", flash.WithAlpha(strength));
    };
    light(1.0f);
    for (float t = 0.0f; t < seconds;) {
        co_await NextFrame();
        t += GameClock().delta;
        light(1.0f - Easing::EaseOut(std::min(t / seconds, 1.0f)));
    }
    light(0.0f);
}
