#include "arena/ParticleManager.h"

#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/ColorManager.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/Particles.h"
#include "engine/render/RenderWorld.h"
#include "settings/QualityManager.h"

COMPONENT(ParticleManager)
COMPONENT(RecycleParticle)

void ParticleManager::Setup()
{
    for (ParticleEffect& effect : particleEffectList) {
        const Template* system = effect.system;
        if (!system)
            continue;
        const Value& scale = system->Content()["scale"];
        if (scale.Is(Value::Kind::Number))
            effect.initialScale = Vec3(float(scale.AsNumber()));
        else
            ReadValue(scale, effect.initialScale);
        const Value& turn = system->Content()["turn"];
        Vec3 euler(0.0f, 0.0f, float(turn.AsNumber()));
        ReadValue(turn, euler);
        effect.initialRotation = FromEuler(euler);
        World::Current().Get<RenderWorld>().AddToFights(ObjectPool::CreatePool(system, effect.quantity));
    }
    activeParticles.clear();
}

const ParticleManager::ParticleEffect* ParticleManager::GetEffectAsset(PFXType type) const
{
    for (const ParticleEffect& effect : particleEffectList)
        if (effect.type == type)
            return &effect;
    Log::Info("Error: particle effect not found");
    return nullptr;
}

Particles* ParticleManager::PlayPFX(PFXType type, Vec3 position, GameObject* parent)
{
    ParticleManager* manager = Find();
    const ParticleEffect* effect = manager ? manager->GetEffectAsset(type) : nullptr;
    return effect ? manager->SpawnPFX(type, position, parent, effect->initialRotation) : nullptr;
}

Particles* ParticleManager::PlayPFX(PFXType type, Vec3 position, GameObject* parent, Quat rotation)
{
    ParticleManager* manager = Find();
    return manager ? manager->SpawnPFX(type, position, parent, rotation) : nullptr;
}

Particles* ParticleManager::PlayPFX(PFXType type, Vec3 position, Color color, GameObject* parent)
{
    ParticleManager* manager = Find();
    const ParticleEffect* effect = manager ? manager->GetEffectAsset(type) : nullptr;
    return effect ? manager->SpawnPFXWithColor(type, position, color, parent, effect->initialRotation)
                  : nullptr;
}

Particles* ParticleManager::PlayPFX(PFXType type, Vec3 position, Color color, GameObject* parent,
                                    Quat rotation)
{
    ParticleManager* manager = Find();
    return manager ? manager->SpawnPFXWithColor(type, position, color, parent, rotation) : nullptr;
}

Particles* ParticleManager::SpawnPFX(PFXType type, Vec3 position, GameObject* parent, Quat rotation)
{
    if (QualityLevelSettings::IsLowLevel())
        return nullptr;
    const ParticleEffect* effect = GetEffectAsset(type);
    if (!effect) {
        Log::Error("Could not find particle asset for {0}", NameOf(type));
        return nullptr;
    }
    Particles* pfx = Spawn(*effect, position, parent, rotation);
    if (!pfx)
        return nullptr;
    const LevelManager* levels = LevelManager::Find();
    if (effect->pfxColor != PFXColor::None && levels && levels->level)
        pfx->SetStartColor(SurroundingColor(*effect, position, {}), effect->recolorChildren);
    else
        pfx->SetStartColor({}, true); // the copy still has its previous colour
    TrackUntilFinished(*pfx);
    return pfx;
}

Particles* ParticleManager::SpawnPFXWithColor(PFXType type, Vec3 position, Color color, GameObject* parent,
                                              Quat rotation)
{
    const ParticleEffect* effect = GetEffectAsset(type);
    Particles* pfx = effect ? Spawn(*effect, position, parent, rotation) : nullptr;
    if (!pfx)
        return nullptr;
    if (effect->recolorChildren)
        pfx->SetStartColor(SurroundingColor(*effect, position, color), true);
    // The main system has the caller's colour. Its children have that of the surroundings if the effect uses
    // it.
    if (!effect->recolorChildren || effect->pfxColor != PFXColor::None)
        pfx->SetStartColor(color);
    TrackUntilFinished(*pfx);
    return pfx;
}

Particles* ParticleManager::Spawn(const ParticleEffect& effect, Vec3 position, GameObject* parent,
                                  Quat rotation)
{
    const Template* system = effect.system;
    if (!system)
        return nullptr;
    GameObject& copy = ObjectPool::Spawn(*system, position + effect.offset, rotation);
    copy.SetLocalScale(effect.initialScale);
    if (parent)
        copy.SetParent(parent);
    if (!effect.audioEvent.empty())
        AudioManager::PlayOneShotAt(effect.audioEvent, position);
    return copy.Get<Particles>();
}

Color ParticleManager::SurroundingColor(const ParticleEffect& effect, Vec3 position, Color otherwise) const
{
    if (effect.pfxColor == PFXColor::Dust)
        return ColorManager::Instance().GetDustColorAtPosition(Flat(position + effect.offset));
    const LevelManager* levels = LevelManager::Find();
    if (effect.pfxColor == PFXColor::Water && levels && levels->level)
        return levels->level->waterColor;
    return otherwise;
}

void ParticleManager::TrackUntilFinished(Particles& pfx)
{
    activeParticles.emplace_back(pfx);
    if (!pfx.IsLooping())
        Start(RecycleAfterPlaying(pfx));
}

// `pfx` becomes null when the copy is recycled. So if the copy was recycled early and another caller uses it
// by now, it is left alone.
Sequence ParticleManager::RecycleAfterPlaying(Ref<Particles> pfx)
{
    co_await Wait(pfx->Duration());
    std::erase_if(activeParticles, [&](Particles* active) { return !active || active == pfx; });
    if (pfx && pfx->gameObject().IsSelfActive()) // also if its parent is inactive
        ObjectPool::Recycle(pfx->gameObject());
}

void ParticleManager::StopPFXAndRecycle(Particles* pfx)
{
    if (!pfx)
        return;
    if (std::find(activeParticles.begin(), activeParticles.end(), pfx) == activeParticles.end())
        activeParticles.emplace_back(pfx);
    pfx->Stop();
    Start(RecycleAfterPlaying(pfx));
}

void ParticleManager::CleanUpParticles()
{
    StopAllSequences();
    for (Particles* pfx : std::exchange(activeParticles, {}))
        if (pfx)
            ObjectPool::Recycle(pfx->gameObject());
}

void RecycleParticle::OnFrame()
{
    const Particles* system = Get<Particles>();
    if (!isStarted || (system && system->IsPlaying()))
        return;
    isStarted = false;
    ObjectPool::Recycle(gameObject());
}
