// Small things for templates to use; nothing in play makes them by itself.
#pragma once

#include "fighters/CollisionBehaviour.h"
#include "throwables/Projectile.h"

class LineRenderer;
class Player;
class Renderer;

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

// A ring that spreads and shoves fighters away. Whoever makes one lists it with the explosives and names its
// owner.
class Pushwave : public CollisionBehaviour {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& collider) override;

    float decayTime = 1.0f;
    float expandDuration = 0.5f;
    Color color;
    float expandTimer = 0.0f;
    float wavesize = 0.0f;
    Ref<Player> discOwner;
    Ref<GameObject> appearance;
    Ref<Renderer> appearanceRenderer;
    Ref<Player> player; // the last it touched

    FIELDS(Pushwave, decayTime, expandDuration, color)

private:
    Sequence Decay();
};
