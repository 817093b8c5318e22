// The charge on an explosive disc. Activating it lights the fuse; it blinks faster and faster, and then it
// and its disc are gone. A disc that is caught is defused.
#pragma once

#include "engine/object/World.h"

class Disc;
class Particles;
class Player;

class Grenade : public Component {
public:
    void OnEnabled() override;
    void OnFrame() override;

    Ref<Player> discOwner; // both set by whoever lights it
    Ref<Disc> parentDisc;
    float explosiveTimer = 0.0f; // seconds left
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
