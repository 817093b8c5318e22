// A hat that was knocked off a head. It makes a sound when it bounces.
#pragma once

#include "arena/Debris3D.h"

class HatDebris : public Debris3D {
public:
    void Reset() override;
    void OnBounce() override;
    void OnLanded() override;
    void OnSolidContact(const Hit& hit) override;

    std::string ricoSoundName = "event:/environment/crown_rico";

    FIELDS_AFTER(Debris3D, HatDebris, ricoSoundName)

private:
    void PlayRicoSound(float velocity);
};
