#include "throwables/VFXRico.h"

#include "engine/animation/Easing.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/Particles.h"

COMPONENT(VFXRico)

void VFXRico::Emit(Color color, float strength)
{
    timer = 0.0f;
    auto layer = [this](size_t index) { return index < particles.size() ? particles[index].Get() : nullptr; };
    if (Particles* sparks = layer(1); sparks && strength >= 20.0f) {
        sparks->SetStartColor(color);
        sparks->Emit(int(std::nearbyint(12.0f * Easing::EaseIn(Clamp01(strength / 90.0f)))));
    }
    if (Particles* blaze = layer(2)) {
        blaze->gameObject().SetActive(strength >= 90.0f);
        blaze->SetStartColor(color);
    }
    if (Particles* burst = layer(0)) {
        burst->SetStartColor(color);
        burst->Play(false);
    }
}

void VFXRico::OnFrame()
{
    timer += GameClock().delta;
    if (timer >= lifetime)
        ObjectPool::Recycle(gameObject());
}
