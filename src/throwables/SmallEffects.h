// Small effects for use in templates. The code of the game doesn't spawn them.
#pragma once

#include "fighters/CollisionBehaviour.h"
#include "throwables/Projectile.h"

class LineRenderer;
class Player;
class Renderer;

// A projectile with only the basic behaviour.
class Javelin : public Projectile {};

// A beam between two points that gets thinner and disappears.
class VFXBeam : public Component {
public:
    void OnCreated() override;
    Sequence ShootBeam(Vec3 startPos, Vec3 endPos, Color color);

    Ref<LineRenderer> lr;
    float duration = 0.2f;
};

// A disc in a fighter's hand: it follows the hand's position and its rotation about z.
class AnimMeleeDisc : public Component {
public:
    void OnFrame() override;

    Ref<GameObject> parentHand;

    FIELDS(AnimMeleeDisc, parentHand)
};

// A ring that spreads and pushes fighters away. Whatever spawns it must add it to
// GameManager::activeExplosives and set discOwner.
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
    Ref<Player> player; // the last one that it touched

    FIELDS(Pushwave, decayTime, expandDuration, color)

private:
    Sequence Decay();
};
