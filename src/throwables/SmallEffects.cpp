#include "throwables/SmallEffects.h"

#include "core/GameManager.h"
#include "core/Layers.h"
#include "engine/animation/Easing.h"
#include "engine/render/Renderer.h"
#include "fighters/Player.h"

COMPONENT(Javelin)
COMPONENT(VFXBeam)
COMPONENT(AnimMeleeDisc)
COMPONENT(Pushwave)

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

void Pushwave::OnCreated()
{
    appearance = gameObject().Find("Appearance");
    appearanceRenderer = appearance ? appearance->Get<Renderer>() : nullptr;
    if (auto* circle = Get<CircleCollider>())
        wavesize = 2.0f * circle->radius;
    if (appearanceRenderer)
        appearanceRenderer->SetColor("_Color", color);
    Start(Decay());
}

Sequence Pushwave::Decay()
{
    co_await Wait(decayTime);
    std::erase_if(GameManager::Instance().activeExplosives,
                  [this](auto& one) { return !one || one == &gameObject(); });
    gameObject().Destroy();
}

void Pushwave::OnFrame()
{
    if (appearance && expandTimer < expandDuration) {
        float size = Lerp(5.0f, wavesize, expandTimer / expandDuration);
        appearance->SetLocalScale({size, size, 1.0f});
    }
    if (appearanceRenderer && expandTimer < decayTime)
        appearanceRenderer->SetColor(
            "_Color", color.WithAlpha(Lerp(0.2f, 0.0f, Easing::ExpoIn(expandTimer / decayTime))));
    expandTimer += GameClock().delta;
}

void Pushwave::OnTriggerEnter(Collider& collider)
{
    if (collider.gameObject().GetLayer() != Layers::Player)
        return;
    player = collider.Get<Player>();
    if (!player || player->IsDashing())
        return;
    player->SetKiller(discOwner, Actor::KillerType::Push, 2.0f);
    Vec2 away = collider.Position2D() - Position2D();
    float strength = 25.0f * (3.0f - glm::length(away) / (wavesize * 0.5f));
    player->StartPushback(Normalized(away) * strength, 0.5f, 0.25f);
}
