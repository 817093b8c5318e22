// Spawns every effect of play by its kind: a pooled copy, coloured, heard, and taken back once it has played.
//
// On weak devices effects without a colour of their own are left out, sounds and all: then the answer is
// none.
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
    DiscFloatingOnWater = 21, // goes on until it is stopped, as the next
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
    DiscTrail = 32, // goes on as well
};
ENUM_NAMES(PFXType, None, DiscSpawn, SpawnBurst, GroundSlam, ShieldPop, Debris, Splash, Splatter, OOBBurst,
           FireBurst, Disarm, LeafBurst, WaterBubbles, SteamBurst, CrateSmash, SplashMini, CloudPuff,
           CloudPuffMini, DiscFloatingOnWater, DiscFloatingOnClouds, SparkleBurst, Teleport, Explosion,
           ExplosionDebris, ExplosionMini, ExplosionFire, ExplosionFreeze, ExplosionFreezeMini, TeleportExit,
           DiscTrail)

// What colours an effect besides its caller.
enum class PFXColor { None, Dust, Water };
ENUM_NAMES(PFXColor, None, Dust, Water)

class ParticleManager : public Singleton<ParticleManager> {
public:
    struct ParticleEffect {
        PFXType type = PFXType::None;
        TemplateRef system;
        int quantity = 1; // made in advance
        Vec3 offset{0.0f};
        bool recolorChildren = true;
        PFXColor pfxColor = PFXColor::None;
        std::string audioEvent;
        Vec3 initialScale{1.0f}; // the template's own, as the next
        Quat initialRotation{1.0f, 0.0f, 0.0f, 0.0f};

        FIELDS(ParticleEffect, type, system, quantity, offset, recolorChildren, pfxColor, audioEvent)
    };

    void Setup(); // makes the pools

    // At a place in the world; under a parent it then moves along.
    static Particles* PlayPFX(PFXType type, Vec3 position, GameObject* parent = nullptr);
    static Particles* PlayPFX(PFXType type, Vec3 position, GameObject* parent, Quat rotation);
    static Particles* PlayPFX(PFXType type, Vec3 position, Color color, GameObject* parent = nullptr);
    static Particles* PlayPFX(PFXType type, Vec3 position, Color color, GameObject* parent, Quat rotation);

    Particles* SpawnPFX(PFXType type, Vec3 position, GameObject* parent, Quat rotation);
    Particles* SpawnPFXWithColor(PFXType type, Vec3 position, Color color, GameObject* parent, Quat rotation);
    const ParticleEffect* GetEffectAsset(PFXType type) const;
    void StopPFXAndRecycle(Particles* pfx); // what flies plays out
    void CleanUpParticles();                // at a round's end

    std::vector<ParticleEffect> particleEffectList;
    KeptVector<Ref<Particles>> activeParticles;

    FIELDS(ParticleManager, particleEffectList)

private:
    Particles* Spawn(const ParticleEffect& effect, Vec3 position, GameObject* parent, Quat rotation);
    Color SurroundingColor(const ParticleEffect& effect, Vec3 position, Color otherwise) const;
    void Take(Particles& pfx);
    Sequence RecycleAfterPlaying(Ref<Particles> pfx);
};

// For effects outside the manager: back to the pool when they have played.
class RecycleParticle : public Component {
public:
    void OnEnabled() override { isStarted = true; }
    void OnFrame() override;

private:
    bool isStarted = false;
};
