// The disc that fighters throw. It can be curved, called back, steered, caught, stolen and dropped, and it
// returns to its owner. With powerups it splits, explodes, or leaves fire or ice behind. The golden disc of
// golden disc matches is a Disc, too.
//
// By topic: Disc.cpp (launch, frame and physics step), DiscFlight.cpp (forces), DiscContacts.cpp (trigger
// volumes, walls, being squished), DiscPlay.cpp (leaving play, death of its owner, bursts), DiscTrails.cpp
// (fire and ice), DiscLooks.cpp (appearance), DiscMessages.cpp (messages between clients).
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

// What lasts for one use of a disc, in addition to ProjectileUse.
struct DiscUse {
    int discPowerup = Powerups::None; // set of the thrower's powerups
    float aimPower = 0.0f;
    float spinAngle = 0.0f; // curve of the throw in degrees, -90 to 90
    float spinTimer = 0.0f;
    float spinAmt = 0.0f;
    bool isSpinning = true;
    float orbitTimer = 0.0f;
    bool orbitIsCharged = false;
    float returnTimer = 0.0f;
    Vec2 returnDirection{0.0f};
    bool canReturn = true;
    bool canHome = false;
    float homingRadius = 7.0f;
    Ref<Actor> targetEnemy;
    bool canBeControlled = true;
    float controlledFactor = 0.0f;
    bool isMiniDisc = false;
    bool isGoldenDisc = false;
    float fireDistance = 0.0f, slimeDistance = 0.0f; // distance flown since the last cell of fire or ice
    bool isBurning = false, isSliming = false;
    float outOfBoundsTimer = 0.0f; // seconds that the golden disc has lain out of bounds or in a pit
    float timeScalerCooldown = 0.0f;
    StateTicks stateTicks;
};

class Disc : public Projectile, public DiscUse {
public:
    using Projectile::Init;
    struct Launch {
        bool isDropped = false, isMini = false, isGolden = false;
    };
    void Init(Launch launch);
    Player* DiscOwner() const; // null if it belongs to no player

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
    void TriggerOrbiter(); // throws a disc again that has circled its owner for a second
    void FreeChangeToDrop();
    Vec2 CalculateReturn();
    Vec2 CalculateRetrieve();
    Vec2 CalculateControlled();
    void ApplyHoming();
    void ApplySpin();

    // Position.
    bool IsDroppedInHazard() const;
    bool IsWayOutOfBounds() const;
    void CheckForCollisionsAtCurrentLocation();

    // Leaving play.
    void Explode(float respawnTime); // removes it; its owner gets a new one after so many seconds
    void OwnerJustDied();
    Sequence BecomePublic();
    void MultiDiscBurst();
    // Takes a disc from the pool and adds it to the match. `player` is its owner, or null. Returns null if
    // the client of another player has spawned too many.
    static Disc* Spawn(Player* player, Vec3 position, Quat rotation);
    // Spawns one piece of a burst, on the client that simulates the disc and on the others.
    static Disc* SpawnMiniDisc(Player* player, const Action::MiniThrow& burst, int index);

    // Updates a copy with the state that its client has sent.
    void SyncState(Movement state, Vec3 place, float recall = 0.0f);
    float ShownRecall() const; // how strongly its owner calls it back; also known for copies

    // Messages to the other clients. Nothing is sent offline, or for a copy.
    void SendBrocastThrowStateMsg();
    void SendBrocastThrowGetPickedUpMsg(PickType type, Player* player);
    void SendPortalUse(Teleportal& teleportal) override;
    void Push(InteractiveObstacle& scenery, Vec2 force) override;

    // Appearance.
    void SetDiscColors(Color targetColor, bool isDroppedMiniDisc);
    void TogglePFXDiscSpin(bool show);
    void AddTrail() override;
    void RemoveTrail() override;
    bool IsGoldenDisc() const { return isGoldenDisc; }
    void SetIsGoldenDisc(bool value); // also switches its glow
    void ShowStrike();                // plays the effect of a hit on a fighter
    void ShowGoldenLoss() const;      // plays the effect for a golden disc that was lost here

    static constexpr float orbitDuration = 1.0f;
    float returnStrength = 0.0f;
    static constexpr float controlledSpeed = 110.0f;
    // A steered disc is held back beyond this distance from its owner.
    static constexpr float controlledRadius = 30.0f;
    static constexpr float controlledRadiusPadding = 4.0f;

    Ref<Grenade> grenadeInstance;

    static constexpr float distanceBetweenFireCells = 0.4f, distanceBetweenSlimeCells = 0.4f;
    static constexpr float outOfBoundsDuration = 2.0f;
    static constexpr float timeScalerDuration = 1.0f;

    Ref<Particles> discTrail, floatingPFX; // borrowed from ParticleManager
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
    float Recall() const; // how strongly its owner calls it back; 0 if they don't
    bool IsOwnerDead() const;
    Color OwnColor() const; // gold, or its owner's colour
    bool HasPower(int kind) const { return (discPowerup & kind) == kind; }
    void ForgetOwner(); // removes it from its owner's list; `owner` stays set
    void StartReturning();
    // Applies a force that can turn the disc or slow it down, but not speed it up.
    void TurnBy(Vec2 force);
    void FrameWithCamera(float influence, float duration);

    void CompensateSlowMotion();
    void ChargeOrbit();
    void ReleaseFromSquish();
    void UpdateDropped();
    bool KeepOnLeash();
    void UpdateReturning();

    void ReplaceGoldenDisc();
    void WatchGoldenDisc();
    void TurnGrey();

    void UpdateFireAndIce();
    void LayCells(bool fire);

    void ShowSpin();
    void ShowLying(bool lies);
    void ShowFloating();
    void ShowRecall();
    float LoopPitch() const;

    Actor* Sender() const;
    void SendStopped();
    void DropIfSenderSilent();
    void SendGoldenLoss(Player& player);
    void SendBurst(const Action::MiniThrow& burst);

    // The last state that was sent to the other clients, or received if this is a copy.
    struct Report {
        Vec3 place{0.0f};
        Movement movement = Movement::Throwing;
        bool hasMoved = false; // since the message before it
        int ticks = 0;         // state ticks since that message
        float recall = 0.0f;   // only received
    } report;

    bool isShownLying = false;

    SoundInstance retrieveLoop, telekinesisLoop, iceLoop;
};
