#include "fighters/characters/HatDebris.h"

#include "arena/AudioManager.h"

COMPONENT(HatDebris)

void HatDebris::Reset()
{
    // Stays where it is, but leaves a moving floor.
    gameObject().SetParent(nullptr);
    Vec3 here = gameObject().LocalPosition();
    Debris3D::Reset();
    gameObject().SetLocalPosition(here);
}

void HatDebris::OnBounce()
{
    Debris3D::OnBounce();
    PlayRicoSound(velocityZ / (speedLimit * 0.1f));
}

void HatDebris::OnLanded()
{
    Debris3D::OnLanded();
    PlayRicoSound(0.0f);
}

void HatDebris::OnSolidContact(const Hit& hit)
{
    Debris3D::OnSolidContact(hit);
    if (!isLanded)
        PlayRicoSound(velocityZ / (speedLimit * 0.1f));
}

void HatDebris::PlayRicoSound(float velocity)
{
    AudioManager::PlayOneShotAndSetParameter(ricoSoundName, "velocity", std::abs(velocity), &gameObject());
}
