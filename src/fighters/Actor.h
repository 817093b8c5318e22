// The base class of all fighters: movement, dash, aim, attack, stun, fire, ice, falls and death.
//
// Each physics step moves the fighter according to its input (ActorMovement.cpp) and handles what its body
// touches (ActorContacts.cpp). Each frame updates cooldowns, stun, fire, ice and falls (Actor.cpp). Trigger
// volumes on child objects report hits and other contacts (ActorDamage.cpp).
//
// Online, one client owns each fighter and decides what happens to it. The others show a copy, which follows
// the owner's messages (sent by ActorMessages.cpp, applied by PlayerReplay.cpp).
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Template.h"
#include "fighters/CollisionBehaviour.h"
#include "protocol/Teams.h"

class Actor;
class Animator;
class Character;
class Disc;
class InterpolatedTransform;
class MovingFloor;
class MovingObstacle;
class Particles;
class Player;
class SpriteRenderer;
class Teleportal;
struct Death;
struct FighterAction;
struct UserInfo;
namespace Action {
struct Operation;
struct Throw;
} // namespace Action

// What lasts for one life of a fighter. Actor::Init resets all of it at each round, respawn and revive.
// Whatever must outlast a life is a field of Actor itself. The reset calls no setters: Init must first call
// those that also update looks, sounds or colliders.
struct ActorLife {
    enum class ActorState { Alive, Dead, Falling };
    // How `killer` has hurt the fighter, which matters if the fighter dies now.
    enum class KillerType {
        Suicide,
        Disc,
        Melee,
        Push,
        MovingObstacle,
        GoldenDisc,
        Explosion,
        Fire,
        Freeze,
        Telefrag
    };
    ActorState actorState = ActorState::Alive;
    Ref<Actor> killer;
    KillerType killerType = KillerType::Suicide;

    // Movement.
    Vec2 velocity{0.0f};           // units per second, without timeScaler
    Vec2 moveAmount{0.0f};         // actual movement of the last step, in units per second
    Vec2 velocityStored{0.0f};     // velocity at the end of the last step, with timeScaler
    Vec2 steadyWalkVelocity{0.0f}; // velocity that it would reach by walking on like this
    float drag = 11.0f;
    float timeScaler = 1.0f; // speed of this fighter relative to game time
    bool canWalk = true, canDash = true, canRotate = true;
    bool canUseTeleportal = true;
    Vec3 syncPosition{0.0f};  // position that a copy moves to
    bool isRemotePos = false; // its owner has sent one
    Ref<MovingFloor> movingFloor;

    // Actions.
    struct DashRun {
        float timer = 0.0f; // equal to dashDuration while no dash runs
        float movedTimer = 0.0f;
        float cooldownTimer = 0.0f;
        float force = 0.0f, amount = 0.0f;
        Vec2 direction{0.0f};
        bool stopsAtHazards = false;
        bool hasTurnedBack = false; // has bounced off the edge of the arena
        Ref<Actor> pushed;          // the last fighter that this dash has hit
    } dash;
    float aimTimer = 0.0f, aimPower = 0.0f;
    struct Swing {
        float timer = 0.0f, cooldownTimer = 0.0f;
        bool isCooling = false;
    } swing;
    int attacksLeft = 1;
    bool isLunging = false;
    struct ShowOff {
        float timer = 0.0f, duration = 0.0f;
        Vec2 direction{0.0f};
    } showOff;
    bool isShowingOff = false; // waves or poses
    bool isSpawningIn = false;

    // What happens to it.
    struct Pushback {
        float timer = 0.0f, duration = 0.0f;
        float strength = 0.0f;
        Vec2 direction{0.0f};
    } pushback;
    struct Stun {
        float timer = 0.0f, duration = 0.0f;
        Vec2 direction{0.0f}; // where it looks
    } stun;
    struct Fire {
        Ref<Actor> owner; // the fighter that lit it
        float timer = 0.0f;
        float distance = 0.0f; // moved since the last flame was left behind
    } fire;
    struct Ice {
        float timer = 0.0f, chipTimer = 0.0f;
    } ice;
    struct Slime {
        float timer = 0.0f;
        bool isTiming = false;
    } slime;
    bool isOnFire = false;
    bool isFalling = false;
    int fallsSaved = 0;
    float fallTimer = 0.0f, fallDuration = 0.66f;

protected:
    bool _isStunned = false, _isDashing = false, _isOnWetFloor = false;
    bool _isAiming = false, _isAttacking = false;
    bool _isSlimed = false, _isFrozen = false;
    int _isInvlunerable = 0; // number of active protections
    bool justBecomeVulernable = false;
    float slideFactor = 1.0f; // grip: 1 on dry floor, less on wet floor
    bool isWading = false;
    float aimMoveLag = 0.0f; // how much the last aim still slows it down, from 1 to 0
    struct Lunge {
        float timer = 0.0f, cooldownTimer = 0.0f;
        Vec2 direction{0.0f};
        bool stopsAtHazards = false;
        PoolVector<Ref<Actor>> shoved; // fighters that it has already hit
    } lunge;
    PoolVector<Ref<Collider>> deflectedColliders; // can't hit the fighter for some steps
    bool sendFalling = false; // a fall has been sent, and starts when the message comes back
    float killerTimer = 0.0f;
    std::optional<double> deathReportedAt; // real time of the last report; empty once it is dead
    bool walkOffset = false;               // which foot the next walk starts with
    bool isStandingStill = false;
    float standingStillTimer = 0.0f;
};

class Actor : public CollisionBehaviour, public ActorLife {
public:
    enum class DeathType { disc, melee, squished, explosion, fall, outofbounds, teamkill, telefrag, fire };
    enum class FireChange { Over, PutOut, Lit }; // PutOut also shows steam

    static constexpr float zPos = -0.25f; // the depth at which fighters stand
    static constexpr float slimeDuration = 0.5f;
    static constexpr float slimeBuffer = 0.1f;
    static constexpr float freezeDuration = 7.0f;
    static constexpr float reviveDuration = 1.68f;
    static constexpr float slideFactorMin = 0.25f;

    // Lifecycle.
    void OnEnabled() override;
    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void OnDisabled() override;
    virtual void Init(); // resets to a living fighter, at each round, respawn and revive
    virtual void DisableActor();
    void Evaporate(); // hides the dead body, just before a respawn

    // Identity, and who controls the fighter. IsControlledHere is true on its owner's client, and offline.
    bool IsControlledHere() const { return IsNeedSend() || IsBotNeedSend(); }
    bool IsNeedSend() const;    // a human on this client controls it; always true offline
    bool IsBotNeedSend() const; // a bot on this client controls it; always true offline
    bool IsLocalHuman() const { return isLocalHuman; }
    int PlaceInRoom() const; // the same on all clients; 0 in a local match
    int characterID = 0;
    int playerID = 0;
    int team = Teams::None;
    std::shared_ptr<UserInfo> userInfo; // the player in the online room; null offline
    int64_t hostUserId = -1;            // this client's user while it simulates this bot, otherwise -1
    bool isLocalHuman = false;          // a human on this device controlled it when the match began
    bool isRemote = false;              // a copy of another client's fighter
    // Despite its name: whether its owner's client is absent, so that others decide on hits.
    bool isFocus = true;

    // Online messages. These do nothing offline.
    void SendBrocastMsg(const FighterAction& action); // any record of protocol/Actions.h
    void SendPlayerStatus(Vec2 move);

    // States. Their setters also update looks and colliders.
    bool IsStunned() const { return _isStunned; }
    virtual void SetIsStunned(bool value);
    bool IsDashing() const { return _isDashing; }
    virtual void SetIsDashing(bool value);
    bool IsAiming() const { return _isAiming; }
    virtual void SetIsAiming(bool value);
    bool IsAttacking() const { return _isAttacking; }
    virtual void SetIsAttacking(bool value);
    bool IsSlimed() const { return _isSlimed; }
    virtual void SetIsSlimed(bool value);
    bool IsFrozen() const { return _isFrozen; }
    virtual void SetIsFrozen(bool value);
    bool IsOnWetFloor() const { return _isOnWetFloor; }
    bool IsInvulnerable() const { return _isInvlunerable > 0; }
    void SetIsInvulnerable(bool value) // protections can overlap, so the calls are counted
    {
        _isInvlunerable = std::max(_isInvlunerable + (value ? 1 : -1), 0);
    }
    virtual Sequence TemporaryInvulnerability(float duration);

    // Position and facing.
    Vec3 getPlayerPosition() const { return Position(); }
    void setPlayerPosition(Vec3 v); // position that a copy moves to smoothly
    void setForcePosition(Vec3 v);
    void RotateSnapTo(Vec2 direction);
    Vec2 getLastInputMove() const { return lastInputMove; }
    void setLastInputMove(Vec2 v);
    Vec2 lastInputMove{0.0f}; // direction that it faces
    Vec2 lastRotation{0.0f};

    // Movement.
    void setInputMove(Vec2 v) { inputMove = v; }
    Vec2 inputMove{0.0f};
    float walkVelocity = 14.25f; // usual speed; plants bend less for slower fighters
    float mass = 1.0f;
    float bounciness = 1.0f;
    float speedLimit = 40.0f;
    float controlledSpeed = 0.1f;
    float pushSpeed = 500.0f;

    // Contacts of the body.
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    virtual void CheckForSquishing(int recursionDepth);
    Sequence EnableTeleportalCollisionAfterFrames(int frames);
    Ref<CircleCollider> physicsCollider;
    float physicsColliderRadius = 0.0f; // in world units
    LayerMask obstacleLayer, playerLayer, floorLayers;

    // Contacts of the trigger volumes.
    virtual void OnDamageColliderTriggered(Collider& collider);
    virtual void OnDamageColliderStay(Collider& collider);
    virtual void OnMeleeColliderTriggered(Collider& collider);
    virtual void OnPickupColliderTriggered(Collider&) {}
    virtual void DeflectCollider(Collider& col, int physicsFrameDelay);
    virtual void DeflectColliderImmediately(Collider& col, int physicsFrameDelay);
    bool IsDeflecting(const Collider& collider) const;
    Ref<CircleCollider> damageCollider;
    Ref<Collider> meleeCollider;

    // Checks of the surroundings.
    bool IsPositionOverHazard(Vec2 position) const;
    bool IsPositionTouchingHazard(Vec2 position, int minContactPoints) const;
    bool IsInLineOfSight(Vec3 targetPos) const;
    bool IsOnCamera() const;

    // Dash.
    // A copy gets the direction of its owner's dash in `relayed`. Without it, the dash follows the input.
    virtual bool Dash(std::optional<Vec2> relayed = {});
    void ReverseDash();
    virtual bool IsDashSafe(Vec2 dashDirection, bool andNoObstaclesInTheWay, bool allowOutOfBounds,
                            bool allowHazardInFrontOfEndPoint, bool debugGizmos = false);
    virtual bool IsDashSafeFromPosition(Vec2 startingPosition, Vec2 dashDirection,
                                        bool andNoObstaclesInTheWay, bool allowOutOfBounds,
                                        bool allowHazardInFrontOfEndPoint, bool debugGizmos = false);
    // Expected length of a dash, for predictions: while invulnerable, and in total. The actual length follows
    // from `dashDuration`.
    float dashDistanceInvulnerable = 0.0f;
    float dashDistance = 0.0f;

    // Aim.
    virtual void Aim(std::optional<float> relayedTimer = {}); // in each frame while the throw button is held
    virtual void StopAiming();
    float aimMaxPower = 1.0f;
    float aimDuration = 0.9f;

    // Attack and lunge.
    virtual bool Attack(bool isRelayed = false);
    virtual void InterruptAttack();
    virtual void CooldownAttack();
    virtual void StopLunge(bool reduceVelocity);
    bool IsLungeSafe(Vec2 attackDirection) const;
    virtual bool HasWeapon() const { return false; }
    virtual bool CanDisarm() const { return false; }
    virtual bool IsShoving() const { return false; }
    virtual void GetNotifiedOfSuccessfulMeleeKill() {}
    float attackDistance = 4.4f;

    // Push, stun and poses.
    // Pushes the fighter with a strength equal to the length of `direction`, and stuns it. Durations are in
    // seconds. Returns false if it can't be pushed now.
    virtual bool StartPushback(Vec2 direction, float duration, float stunDuration);
    void BeginStun(Vec2 facing, float duration); // also for copies, when the owner's message arrives
    virtual void GetStunned(Vec3 disarmDirection, float stunDuration);
    virtual void GetDisarmed(Vec3 disarmDirection);

    // Fire, ice and slime.
    virtual void ToggleFire(FireChange change, bool isRelayed = false);
    virtual void Freeze();
    virtual void Unfreeze();
    bool isBeingExtinguished = false;
    float burnDuration = 2.5f;

    // Falls.
    virtual void FallInHazard();
    virtual void StartFall();
    virtual void FallSaved(bool isRelayed = false);

    // Death, and who gets the credit for it. Code that kills a fighter must call GetKilled. Offline the
    // fighter dies at once. Online the death is reported, and SyncDeathState applies it when the server has
    // confirmed it to all clients. `by` may be null. Returns false outside of rounds, when nobody can die.
    bool GetKilled(Actor* by, const Death& death);
    void SyncDeathState(Actor* by, const Death& death);
    virtual void Die(DeathType deathType);
    virtual void GetSquished();
    virtual void DisableColliders();
    virtual void StopAllSoundLoops();
    virtual void SetKiller(Actor* newKiller, KillerType type, float duration);
    bool IsAlive() const { return actorState == ActorState::Alive; }
    bool IsDead() const { return actorState == ActorState::Dead; }
    bool IsDying() const; // its death has been reported, but the server hasn't confirmed it yet

    // Looks.
    void EmitFootstep(int quantity, float scale, bool withSound);
    Color CharacterColor() const; // white without a character
    Ref<Character> character;
    Ref<GameObject> appearance;
    Vec3 characterOffset{0.4f, 0.0f, 0.0f};
    Ref<GameObject> shadow;
    Ref<Particles> dustTrail, dashTrail;
    Ref<Animator> frozenBlockAnimator;
    float tiltFactor = 1.0f;

    // Markers and emoji.
    void setPlayerTeam(bool isVisible);
    void ShowEmoji(int index);
    void SendEmoji(int index);
    void StopEmoji();
    Ref<GameObject> playerTeam, playerName, playerMe, playerEmoji;

    FIELDS(Actor, physicsCollider, meleeCollider, damageCollider, obstacleLayer, playerLayer, hazardLayers,
           floorLayers, destructablesLayer, triggerLayers, bounciness, speedLimit, turningSpeed, walkSpeed,
           walkSpeedUnarmed, aimSpeed, retrieveSpeed, wadeFactor, slimedFactor, dashSpeed, dashDuration,
           dashCooldown, dashCooldownMoveThreshold, dashDistanceInvulnerable, dashDistance, attackDistance,
           lungeSpeed, attackDuration, attackCooldownDuration, lungeCooldownDuration, lungeDuration,
           aimStartTime, aimDuration, burnDuration, appearance, shadow, playerTeam, playerName, playerMe,
           playerEmoji, onFirePFXTemplate, frozenBlockTemplate, frozenParticlesTemplate, dustTrailTemplate,
           slidingPFXTemplate, dashTrail, tiltSpeed)

    // The members below are in the same order of topics as the public ones.
protected:
    Action::Operation OperationTo(Vec2 direction) const; // from the current position and facing

    Sequence BecomeVulnerable();

    // Call it after a jump in position, so that the jump isn't interpolated.
    void ForgetPastPoses() { gameObject().ForgetPastPoses(); }
    Ref<InterpolatedTransform> interpolatedTransform;
    void JumpThrough(Teleportal& portal);

    virtual Vec2 CalculateWalk();
    virtual float GetMoveSpeed();
    void StandStillOrWalk();
    float walkSpeed = 200.0f;
    float walkSpeedUnarmed = 230.0f;
    float aimSpeed = 90.0f;
    float retrieveSpeed = 110.0f;
    float wadeFactor = 1.0f;
    float slimedFactor = 0.33f;

    LayerMask collisionLayer; // layers that block its movement; not obstacles while it dashes through walls
    void CreateImpactLine(Vec3 location);
    bool IsObstacleBetween(const Collider& other) const;
    bool IsInFront(Vec2 position) const;

    virtual Vec2 CalculateDash();
    void StopDash(bool rechargeDash, bool reduceVelocity);
    virtual void StopDashOnHazards();
    void RewindDash(float share);
    float dashDuration = 0.2f;
    float dashCooldown = 0.55f;

    float aimStartTime = 0.1f; // a shorter press isn't an aim
    float aimMoveLagDuration = 0.5f;
    Ref<SpriteRenderer> aimAssistantRenderer;

    Sequence InterruptAttackDelayed();
    virtual void InterruptAttackAnimation() {}
    virtual Vec2 CalculateLunge();
    float lungeSpeed = 800.0f;
    float attackDuration = 0.2f;
    float attackCooldownDuration = 0.66f;
    float lungeCooldownDuration = 0.5f;
    float lungeDuration = 0.1125f;

    void Ricochet(Vec3 at, Vec2 way, float strength);
    virtual float GetDisarmedStunDuration();
    virtual void CooldownStun();

    virtual void ChipOutOfFrozen();

    float fallAffordance = 0.33f; // seconds in which a fall can still be saved

    virtual void RunKillerTimer();
    void NotifyPlantsOfDeath();
    void ShowBurntBody();

    Animator* Anim() const; // the character's animator; null while inactive
    void TiltActorTowardsCamera();

    SequenceHandle playerEmojiRoutine;

private:
    void sendPlayerDeathState(Actor* by, const Death& death);
    void SendStrike(Actor& by, int discId = 0);

    void SetIsOnWetFloor(bool value);

    void RotateSmoothlyTo(Vec2 direction);
    float turningSpeed = 12.0f;

    void ApplyForces();
    void MoveActor();
    Vec2 CheckForCollisions(Vec2 move);
    Vec2 CollideWithObstacles(Vec2 move, int recursionDepth);
    void PenetrateActors();

    void GetCarriedBy(const MovingObstacle& obstacle, const Separation& gap);
    void GetCrushedBy(Actor* mover);
    void KnockObstacle(Collider& collider);
    void BumpInto(Actor& other, Vec2 normal);
    LayerMask hazardLayers, destructablesLayer, triggerLayers;
    float damageColliderRadius = 0.0f; // in world units

    void GetHitByDisc(Disc& disc);
    void GetHitBySwing(Collider& collider);
    void GetHitByShove(Collider& collider);
    void GetHitByBlast(const Collider& collider);
    void SwingAtObstacle(Collider& collider);
    void BlockDisc(Disc& disc, Collider& collider);
    void ClashWith(Collider& collider);
    Sequence AllowCollisionAfterDelay(Ref<Collider> col, int physicsFrameDelay);

    bool ActorWillMoveIntoHazard() const;
    bool IsPointOnMovingFloor(Vec2 position, MovingFloor*& found) const;
    void CheckForPit();
    void ReactToWetFloor();
    void ReactToFireCells();
    void ReactToIceCells();

    void CooldownDash();
    Vec3 measuringTape{0.0f}; // where the last dash began
    float measuringTime = 0.0f;
    float dashSpeed = 660.0f;
    float dashCooldownMoveThreshold = 0.6f;

    void KeepAimMarkerOffWalls();
    void SetAimMarkerAlpha(float alpha);
    Ref<GameObject> aimAssistant;
    Vec3 aimAssistantStartPos{0.0f, 1.25f, 0.0f}, aimAssistantEndPos{0.0f, 5.0f, 0.0f};

    void StopLungeOnHazards();
    void CutAttackShort();

    Vec2 CalculatePushback();
    virtual void CooldownShowOff();

    void Burn();
    void RunFreeze();

    void RunFall();
    Sequence StartFallAfterDeath();

    virtual void GetExploded();
    void ShowDeath(DeathType deathType);
    void PrintSplatDecalsOnFloor();
    bool LiesFlat() const; // whether it is dead, and its flattened body lies on the floor

    void EmitSlidingPFX();
    void UpdateDustTrailColor();
    void PlaceShadow(float passed);
    Ref<GameObject> actorPFX;
    Ref<Particles> onFirePFX, frozenParticles, slidingPFX;
    TemplateRef onFirePFXTemplate, frozenBlockTemplate, frozenParticlesTemplate, dustTrailTemplate,
        slidingPFXTemplate;
    SoundInstance fireAudioLoop, wetFloorAudioLoop;
    float timeBetweenSlidingPFX = 1.0f;
    double timeOfLastSlidingPFX = 0.0;
    float standingStillDuration = 0.2f;
    float tiltSpeed = 1.0f;

    Sequence ShowEmojiBubble(int index);
};
