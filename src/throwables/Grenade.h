// The grenade on an explosive disc. Activating its object starts its timer. It blinks faster and faster, then
// explodes together with the disc. Catching the disc deactivates it.
#pragma once

#include "engine/object/World.h"

class Disc;
class Particles;
class Player;

class Grenade : public Component {
public:
    void OnEnabled() override;
    void OnFrame() override;

    Ref<Player> discOwner; // both are set by the code that activates it
    Ref<Disc> parentDisc;
    float explosiveTimer = 0.0f; // seconds until it explodes
    bool blinkOn = false;
    float blinkTimer = 0.0f;
    float blinkRateInit = 0.25f, blinkRate = 0.25f;
    int blinkCounter = 0;
    Ref<Particles> blinkPFX;
    Color blinkColorFire, blinkColorSlime;

    FIELDS(Grenade, blinkPFX, blinkColorFire, blinkColorSlime)

private:
    void Blink();
    void Explode();
};
