// Spawns the particle effects of a match. An effect comes from a pool, is coloured, plays its sound, and is
// recycled when it has finished.
//
// At the lowest quality level, calls without a colour play neither effect nor sound, and return null.
#pragma once

#include "engine/object/Singleton.h"
#include "engine/object/Template.h"

class Particles;

enum class PFXType {
    None = 0,
    DiscSpawn = 1,
    SpawnBurst = 2,
    GroundSlam = 3,
    ShieldPop = 4,
    Debris = 5,
    Splash = 6,
    Splatter = 7,
    OOBBurst = 8,
    FireBurst = 9,
    Disarm = 10,
    LeafBurst = 11,
    WaterBubbles = 12,
    SteamBurst = 14,
    CrateSmash = 15,
    SplashMini = 17,
    CloudPuff = 19,
    CloudPuffMini = 20,
    DiscFloatingOnWater = 21, // loops until it is stopped, like the next one
    DiscFloatingOnClouds = 22,
    SparkleBurst = 23,
    Teleport = 24,
    Explosion = 25,
    ExplosionDebris = 26,
    ExplosionMini = 27,
    ExplosionFire = 28,
    ExplosionFreeze = 29,
    ExplosionFreezeMini = 30,
    TeleportExit = 31,
    DiscTrail = 32, // loops until it is stopped
};
ENUM_NAMES(PFXType, None, DiscSpawn, SpawnBurst, GroundSlam, ShieldPop, Debris, Splash, Splatter, OOBBurst,
           FireBurst, Disarm, LeafBurst, WaterBubbles, SteamBurst, CrateSmash, SplashMini, CloudPuff,
           CloudPuffMini, DiscFloatingOnWater, DiscFloatingOnClouds, SparkleBurst, Teleport, Explosion,
           ExplosionDebris, ExplosionMini, ExplosionFire, ExplosionFreeze, ExplosionFreezeMini, TeleportExit,
           DiscTrail)

// Where an effect gets its colour from, besides the caller.
enum class PFXColor { None, Dust, Water };
ENUM_NAMES(PFXColor, None, Dust, Water)

class ParticleManager : public Singleton<ParticleManager> {
public:
    struct ParticleEffect {
        PFXType type = PFXType::None;
        TemplateRef system;
        int quantity = 1; // number of copies created in advance
        Vec3 offset{0.0f};
        bool recolorChildren = true;
        PFXColor pfxColor = PFXColor::None;
        std::string audioEvent;
        Vec3 initialScale{1.0f}; // the template's own, like initialRotation
        Quat initialRotation{1.0f, 0.0f, 0.0f, 0.0f};

        FIELDS(ParticleEffect, type, system, quantity, offset, recolorChildren, pfxColor, audioEvent)
    };

    void Setup(); // creates the pools

    // `position` is in the world. With a parent, the effect moves along with it.
    static Particles* PlayPFX(PFXType type, Vec3 position, GameObject* parent = nullptr);
    static Particles* PlayPFX(PFXType type, Vec3 position, GameObject* parent, Quat rotation);
    static Particles* PlayPFX(PFXType type, Vec3 position, Color color, GameObject* parent = nullptr);
    static Particles* PlayPFX(PFXType type, Vec3 position, Color color, GameObject* parent, Quat rotation);

    Particles* SpawnPFX(PFXType type, Vec3 position, GameObject* parent, Quat rotation);
    Particles* SpawnPFXWithColor(PFXType type, Vec3 position, Color color, GameObject* parent, Quat rotation);
    const ParticleEffect* GetEffectAsset(PFXType type) const;
    void StopPFXAndRecycle(Particles* pfx); // visible particles still play out
    void CleanUpParticles();                // at the end of a round

    std::vector<ParticleEffect> particleEffectList;
    PoolVector<Ref<Particles>> activeParticles;

    FIELDS(ParticleManager, particleEffectList)

private:
    Particles* Spawn(const ParticleEffect& effect, Vec3 position, GameObject* parent, Quat rotation);
    Color SurroundingColor(const ParticleEffect& effect, Vec3 position, Color otherwise) const;
    void TrackUntilFinished(Particles& pfx);
    Sequence RecycleAfterPlaying(Ref<Particles> pfx);
};

// Recycles an effect that wasn't spawned by ParticleManager when it has finished.
class RecycleParticle : public Component {
public:
    void OnEnabled() override { isStarted = true; }
    void OnFrame() override;

private:
    bool isStarted = false;
};
