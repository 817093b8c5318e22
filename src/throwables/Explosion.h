// An explosion that grows from a point. Walls protect what is behind them: its shape is rebuilt each frame
// from rays to the walls and their corners. The tag of its collider sets the effect: "Explosion" kills,
// "ExplosionFire" kills and burns plants, "ExplosionFreeze" freezes.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/physics/Physics.h"

class Player;
class MeshRenderer;

class Explosion : public Component {
public:
    void Init(bool isMini); // call it after spawning it and setting its owner
    void OnFrame() override;

    float radiusFinal = 5.5f;
    float targetRadius = 5.5f; // half of radiusFinal for a mini disc
    int segments = 24;         // number of rays around it
    float explosionDuration = 0.75f;
    double explosionStartTime = 0.0;
    float radius = 0.1f;
    bool isExploding = true;
    float fadeDuration = 0.35f; // seconds at the end in which it does no harm
    LayerMask killLayers, obstacleLayer;
    Ref<Player> owner;
    Ref<Collider> explosionCollider;
    Ref<MeshRenderer> explosionRenderer;
    Curve radiusCurve;           // share of targetRadius over its life
    std::vector<Color> gradient; // tint over its life, in equal steps
    static constexpr float fireDelay = 0.25f;
    bool isFireExplosion = false, isMiniExplosion = false, hasSpawnedFireCells = false;
    std::string explosionSoundBig, explosionSoundMini;

    FIELDS(Explosion, radiusFinal, explosionDuration, fadeDuration, killLayers, obstacleLayer,
           explosionCollider, explosionRenderer, radiusCurve, gradient, isFireExplosion, explosionSoundBig,
           explosionSoundMini)

private:
    struct Vertex {
        float angle;
        Vec2 point;
    };

    void End();
    void UpdateExplosionMesh();
    void BuildMesh();
    void KillPlayersInRange();
    void LayFireRing();
    void WobbleInteractiveObstaclesInRange();
    Color TintAt(float share) const;

    PoolVector<Vertex> vertices;
};
