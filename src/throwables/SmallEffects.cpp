#include "throwables/SmallEffects.h"

#include "engine/animation/Easing.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/Renderer.h"

COMPONENT(Javelin)
COMPONENT(VFXBeam)
COMPONENT(AnimMeleeDisc)

void VFXBeam::OnCreated()
{
    lr = Get<LineRenderer>();
}

Sequence VFXBeam::ShootBeam(Vec3 startPos, Vec3 endPos, Color color)
{
    if (lr) {
        lr->points = {startPos, endPos};
        lr->startColour = color.WithAlpha(0.0f);
        lr->endColour = color;
    }
    for (float elapsed = 0.0f; elapsed < duration; elapsed += GameClock().realDelta) {
        if (lr)
            lr->startWidth = lr->endWidth = Lerp(2.0f, 0.25f, Easing::EaseOut(elapsed / duration));
        co_await NextFrame();
    }
    ObjectPool::Recycle(gameObject());
}

void AnimMeleeDisc::OnFrame()
{
    if (!parentHand)
        return;
    SetPosition(parentHand->Position());
    Vec3 own = ToEuler(gameObject().Rotation());
    gameObject().SetRotation(FromEuler({own.x, own.y, ToEuler(parentHand->Rotation()).z}));
}
