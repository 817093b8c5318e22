#include "arena/ColorFlash.h"

#include "engine/animation/Easing.h"

Sequence FlashAndFade(std::span<const Ref<Renderer>> renderers, Color flash, Color usual, float seconds)
{
    auto paint = [&renderers](Color colour) {
        for (Renderer* renderer : renderers)
            if (renderer)
                renderer->SetColor("_Color", colour);
    };
    paint(flash);
    for (float t = 0.0f; t < seconds;) {
        co_await NextFrame();
        t += GameClock().delta;
        paint(Lerp(flash, usual, Easing::EaseOut(std::min(t / seconds, 1.0f))));
    }
    paint(usual);
}
