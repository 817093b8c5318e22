// The fighters' returning disc: thrown, curved, called back, steered, circling, caught, stolen and dropped.
// With powers it bursts, explodes, burns or freezes what it flies over; as the golden disc it is what a whole
// round is about.
//
// By topic: Disc.cpp (launch, each frame and step), DiscFlight.cpp (the forces), DiscContacts.cpp (volumes,
// walls, being crushed), DiscPlay.cpp (leaving play, its owner's death, bursts), DiscTrails.cpp (fire and
// ice), DiscLooks.cpp, DiscMessages.cpp (what it tells the other clients).
#pragma once

#include "engine/audio/Sound.h"
#include "online/StateTicks.h"
#include "protocol/PowerupType.h"
#include "throwables/Projectile.h"

class Animator;
class Grenade;
class InteractiveObstacle;
class Particles;
class Player;
class Renderer;
namespace Action {
struct MiniThrow;
}

class Disc : public Projectile {
public:
    using Projectile::Init;
    struct Launch {
        bool isDropped = false, isMini = false, isGolden = false;
    };
    void Init(Launch launch);
    Player* DiscOwner() const; // none for a public disc

    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnStep() override;
    void OnTriggerEnter(Collider& collider) override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;

    void MoveProjectile() override;
    void GetSquished() override;
    void StartThrow(bool reset, bool inheritOwnerVelocity) override;
    void EndThrow() override;
    void StartDropped() override;
    void StartFreeform(float speedBoost, bool stayDropped) override;
    void Bounce(Vec2 collisionVelocity, Vec2 collisionNormal) override;
    void GetPickedUp(bool vanish, bool force) override;
    bool IsAnExplosive() const override;

    // Flight.
    void TriggerOrbiter(); // a charged disc that circles its owner is thrown on
    void FreeChangeToDrop();
    Vec2 CalculateReturn();
    Vec2 CalculateRetrieve();
    Vec2 CalculateControlled();
    void ApplyHoming();
    void ApplySpin();

    // Where it lies.
    bool IsDroppedInHazard() const;
    bool IsWayOutOfBounds() const;
    void CheckForCollisionsAtCurrentLocation();

    // Out of play.
    void Explode(float respawnTime); // and a new one for its owner after so many seconds
    void OwnerJustDied();
    Sequence BecomePublic();
    void MultiDiscBurst();
    // From the pool, for this player and the match.
    static Disc* Spawn(Player* player, Vec3 position, Quat rotation);
    // One piece of a burst, here or on the client that tells of it.
    static Disc* SpawnMiniDisc(Player* player, const Action::MiniThrow& burst, int index);

    void SyncState(Movement state, Vec3 place); // what the client that flies it says of a copy

    // To the other clients; nothing offline, and nothing from a copy.
    void SendBrocastThrowStateMsg();
    void SendBrocastThrowGetPickedUpMsg(PickType type, Player* player);
    void TellPortal(Teleportal& teleportal) override;
    void Push(InteractiveObstacle& scenery, Vec2 force) override;

    // Looks.
    void SetDiscColors(Color targetColor, bool isDroppedMiniDisc);
    void TogglePFXDiscSpin(bool show);
    void AddTrail() override;
    void RemoveTrail() override;
    bool IsGoldenDisc() const { return isGoldenDisc; }
    void SetIsGoldenDisc(bool value); // with its glow
    void ShowStrike();                // it has just hit somebody

    int discPowerup = Powerups::None; // a set; copied from the thrower
    float aimPower = 0.0f;
    float spinAngle = 0.0f; // how much the throw curves, -90 to 90 degrees
    float spinTimer = 0.0f;
    float spinAmt = 0.0f;
    bool isSpinning = false;

    float orbitTimer = 0.0f;
    static constexpr float orbitDuration = 1.0f;
    bool orbitIsCharged = false;

    float returnTimer = 0.0f;
    Vec2 returnDirection{0.0f};
    float returnStrength = 0.0f;
    bool canReturn = true;

    bool canHome = false;
    float homingRadius = 7.0f;
    Ref<Actor> targetEnemy;

    bool canBeControlled = false;
    float controlledFactor = 0.0f;
    static constexpr float controlledSpeed = 110.0f;
    static constexpr float controlledRadius = 30.0f; // of the leash
    static constexpr float controlledRadiusPadding = 4.0f;

    bool isMiniDisc = false;
    bool isGoldenDisc = false;
    Ref<Grenade> grenadeInstance;

    float fireDistance = 0.0f, slimeDistance = 0.0f; // since the last cell
    static constexpr float distanceBetweenFireCells = 0.4f, distanceBetweenSlimeCells = 0.4f;
    bool isBurning = false, isSliming = false;

    static constexpr float outOfBoundsDuration = 2.0f;
    float outOfBoundsTimer = 0.0f; // of the golden disc
    static constexpr float timeScalerDuration = 1.0f;
    float timeScalerCooldown = 0.0f;

    Ref<Particles> discTrail, floatingPFX; // on loan from the particle manager
    Ref<GameObject> pfxDiscSpin, retrievePFX, controlledPFX, controlledBoundaryPFX;
    Ref<GameObject> goldenDiscPFX, goldenDiscSpawnPFX, strikePFX;
    Ref<Animator> discAnimator;
    Ref<Renderer> discRenderer;
    Color discColorPublic{0.7f, 0.7f, 0.7f, 1.0f};
    Color discColorPublicPFX{0.1f, 0.1f, 0.1f, 1.0f};
    float retrievePFXDefaultSize = 2.0f, retrievePFXControlledSize = 4.0f;

    FIELDS_AFTER(Projectile, Disc, grenadeInstance, pfxDiscSpin, retrievePFX, controlledPFX,
                 controlledBoundaryPFX, goldenDiscPFX, goldenDiscSpawnPFX, strikePFX, discAnimator,
                 discRenderer, discColorPublic, discColorPublicPFX, retrievePFXDefaultSize,
                 retrievePFXControlledSize)

private:
    float Recall() const; // how hard its owner calls it back
    bool IsOwnerDead() const;
    Color OwnColor() const; // gold, or its owner's
    bool HasPower(int kind) const { return (discPowerup & kind) == kind; }
    void ForgetOwner(); // it leaves its owner's list
    void StartReturning();
    void TurnBy(Vec2 force); // a force that changes the way, never the speed
    void FrameWithCamera(float influence, float duration);

    void DefySlowMotion();
    void ChargeOrbit();
    void ReleaseFromSquish();
    void LieStill();
    bool KeepOnLeash();
    void ComeHome();

    void ReplaceGoldenDisc();
    void WatchGoldenDisc();
    void TurnGrey();

    void UpdateFireAndIce();
    void LayCells(bool fire);

    void ShowSpin();
    void ShowLying();
    void ShowFloating();
    void ShowRecall();
    float LoopPitch() const;

    Actor* Sender() const;
    void SendRest();
    void FallUnheard();
    void SendGoldenLoss(Player& player);
    void SendBurst(const Action::MiniThrow& burst);

    // What the others heard of it last, or what they said.
    struct Report {
        Vec3 place{0.0f};
        Movement movement = Movement::Throwing;
        bool hasMoved = false; // they let it slide on
        int ticks = 0;         // since then
    } report;

    bool looksLying = false;
    StateTicks stateTicks;

    SoundInstance retrieveLoop, telekinesisLoop, iceLoop;
};
