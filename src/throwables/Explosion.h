// A blast. It grows from a point and reaches only what lies in the open: its shape is drawn anew each frame
// from rays to the walls and their corners, so walls throw shadows into it. Its collider's tag says what it
// does: "Explosion" kills, "ExplosionFire" leaves a burning ring too, "ExplosionFreeze" freezes.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/physics/Physics.h"

class Player;
class MeshRenderer;

class Explosion : public Component {
public:
    void Init(bool isMini); // after it was taken from its pool, placed, and given its owner
    void OnFrame() override;

    float radiusFinal = 5.5f;
    float targetRadius = 5.5f; // half for a mini blast
    int segments = 24;         // rays all round
    float explosionDuration = 0.75f;
    double explosionStartTime = 0.0;
    float radius = 0.1f;
    bool isExploding = true;
    float fadeDuration = 0.35f; // at the end it no longer hurts
    LayerMask killLayers, obstacleLayer;
    Ref<Player> owner;
    Ref<Collider> explosionCollider;
    Ref<MeshRenderer> explosionRenderer;
    Curve radiusCurve;           // share of the full radius over its life
    std::vector<Color> gradient; // of its tint, evenly over its life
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

    KeptVector<Vertex> vertices;
};
