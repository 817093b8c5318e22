#include "arena/ParticleManager.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(ParticleManager)
COMPONENT(RecycleParticle)

void ParticleManager::OnCreated()
{
    NotBuiltYet();
}

void ParticleManager::Setup()
{
    NotBuiltYet();
}

Particles* ParticleManager::PlayPFX(PFXType, Vec3, GameObject*)
{
    NotBuiltYet();
    return {};
}

Particles* ParticleManager::PlayPFX(PFXType, Vec3, GameObject*, Quat)
{
    NotBuiltYet();
    return {};
}

Particles* ParticleManager::PlayPFX(PFXType, Vec3, Color, GameObject*)
{
    NotBuiltYet();
    return {};
}

Particles* ParticleManager::PlayPFX(PFXType, Vec3, Color, GameObject*, Quat)
{
    NotBuiltYet();
    return {};
}

Particles* ParticleManager::SpawnPFX(PFXType, Vec3, GameObject*, Quat)
{
    NotBuiltYet();
    return {};
}

Particles* ParticleManager::SpawnPFXWithColor(PFXType, Vec3, Color, GameObject*, Quat)
{
    NotBuiltYet();
    return {};
}

const ParticleManager::ParticleEffect* ParticleManager::GetEffectAsset(PFXType) const
{
    NotBuiltYet();
    return {};
}

void ParticleManager::StopPFXAndRecycle(Particles*)
{
    NotBuiltYet();
}

void ParticleManager::CleanUpParticles()
{
    NotBuiltYet();
}

Particles* ParticleManager::Spawn(const ParticleEffect&, Vec3, GameObject*, Quat)
{
    NotBuiltYet();
    return {};
}

void ParticleManager::Release(Particles&, const ParticleEffect&, Vec3)
{
    NotBuiltYet();
}

Sequence ParticleManager::RecycleAfterPlaying(Ref<Particles>)
{
    NotBuiltYet();
    co_return;
}

void RecycleParticle::OnFrame()
{
    NotBuiltYet();
}
