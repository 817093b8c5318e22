// Small things for templates to use; nothing in play makes them by itself.
#pragma once

#include "throwables/Projectile.h"

class LineRenderer;

// A thrown thing without a will of its own.
class Javelin : public Projectile {};

// A beam between two points that thins out and goes.
class VFXBeam : public Component {
public:
    void OnCreated() override;
    Sequence ShootBeam(Vec3 startPos, Vec3 endPos, Color color);

    Ref<LineRenderer> lr;
    float duration = 0.2f;
};

// A disc that rolls with the hand that swings it.
class AnimMeleeDisc : public Component {
public:
    void OnFrame() override;

    Ref<GameObject> parentHand;

    FIELDS(AnimMeleeDisc, parentHand)
};
