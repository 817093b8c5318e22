// The base of every fighter: it moves by forces of its own, dashes, aims, lunges, burns, freezes, falls and
// dies.
//
// A physics step turns intent into motion (ActorMovement.cpp) and asks the world what the body runs into
// (ActorContacts.cpp). A frame advances cooldowns, stuns, fire, ice and falls (Actor.cpp). Volumes on child
// objects tell what touched the fighter (ActorDamage.cpp).
//
// Offline every fighter decides for itself. Online only the client that owns a fighter does; the others show
// a copy and follow its messages (ActorMessages.cpp).
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Template.h"
#include "fighters/CollisionBehaviour.h"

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

class Actor : public CollisionBehaviour {
public:
    enum class ActorState { Alive, Dead, Falling };
    enum class DeathType { disc, melee, squished, explosion, fall, outofbounds, teamkill, telefrag, fire };
    // What the credit is for, if the fighter dies now.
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
    enum class FireChange { Over, PutOut, Lit }; // put out: it steams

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
    virtual void Init(); // back to a clean, living fighter: at each round, respawn and revive
    virtual void DisableActor();
    void Evaporate(); // the body vanishes before a respawn

    // Who it is to this client.
    bool IsLocalHuman() const { return isLocalHuman; }
    bool IsNeedSend() const;    // this client tells what this human's fighter does
    bool IsBotNeedSend() const; // the same for a bot that it hosts
    bool Decides() const { return IsNeedSend() || IsBotNeedSend(); }
    bool IsAlive() const { return actorState == ActorState::Alive; }
    bool IsDead() const { return actorState == ActorState::Dead; }
    bool IsDying() const; // the server has been told, and its word is under way

    // States whose setters also drive looks and volumes.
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
    void SetIsInvulnerable(bool value) // protections overlap: the last to end counts
    {
        _isInvlunerable = std::max(_isInvlunerable + (value ? 1 : -1), 0);
    }

    // Movement.
    // As strong as the direction is long; durations in seconds. Answers whether he gives way.
    virtual bool StartPushback(Vec2 direction, float duration, float stunDuration);
    void RotateSnapTo(Vec2 direction);
    void setInputMove(Vec2 v) { inputMove = v; }
    void setLastInputMove(Vec2 v);
    Vec2 getLastInputMove() const { return lastInputMove; }
    Vec3 getPlayerPosition() const { return Position(); }
    void setPlayerPosition(Vec3 v); // where a copy should ease to
    void setForcePosition(Vec3 v);

    // What the body runs into.
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    virtual void CheckForSquishing(int recursionDepth);
    Sequence EnableTeleportalCollisionAfterFrames(int frames);

    // What lies ahead.
    bool IsPositionOverHazard(Vec2 position) const;
    bool IsPositionTouchingHazard(Vec2 position, int minContactPoints) const;
    bool IsInLineOfSight(Vec3 targetPos) const;
    bool IsOnCamera() const;

    // Dash.
    virtual bool Dash(std::optional<Vec2> relayed = {}); // where the owner's went; none: where it wants to go
    void ReverseDash();
    virtual bool IsDashSafe(Vec2 dashDirection, bool andNoObstaclesInTheWay, bool allowOutOfBounds,
                            bool allowHazardInFrontOfEndPoint, bool debugGizmos = false);
    virtual bool IsDashSafeFromPosition(Vec2 startingPosition, Vec2 dashDirection,
                                        bool andNoObstaclesInTheWay, bool allowOutOfBounds,
                                        bool allowHazardInFrontOfEndPoint, bool debugGizmos = false);

    // Aim, attack and lunge.
    virtual void Aim(std::optional<float> relayedTimer = {}); // each frame while the throw is held
    virtual void StopAiming();
    virtual bool Attack(bool isRelayed = false);
    virtual void InterruptAttack();
    virtual void CooldownAttack();
    virtual void StopLunge(bool reduceVelocity);
    bool IsLungeSafe(Vec2 attackDirection) const;
    virtual bool HasWeapon() const { return false; }
    virtual bool CanDisarm() const { return false; }
    virtual bool IsShoving() const { return false; }

    // Contacts of its volumes.
    virtual void OnDamageColliderTriggered(Collider& collider);
    virtual void OnDamageColliderStay(Collider& collider);
    virtual void OnMeleeColliderTriggered(Collider& collider);
    virtual void OnPickupColliderTriggered(Collider&) {}
    virtual void DeflectCollider(Collider& col, int physicsFrameDelay);
    virtual void DeflectColliderImmediately(Collider& col, int physicsFrameDelay);
    bool IsDeflecting(const Collider& collider) const;
    virtual void GetNotifiedOfSuccessfulMeleeKill() {}

    // Stun, disarm, immunity, and who gets the credit.
    virtual void GetStunned(Vec3 disarmDirection, float stunDuration);
    virtual void GetDisarmed(Vec3 disarmDirection);
    virtual void SetKiller(Actor* newKiller, KillerType type, float duration);
    virtual Sequence TemporaryInvulnerability(float duration);

    // Fire, ice and hazards.
    virtual void ToggleFire(FireChange change, bool isRelayed = false);
    virtual void Freeze();
    virtual void Unfreeze();
    virtual void FallInHazard();
    virtual void GetSquished();

    // Falls and death. Whatever kills a fighter calls GetKilled: offline it dies at once; online the death is
    // reported, and SyncDeathState applies it when the server has told everybody. `by` may be none. Answers
    // false while nobody dies: before, between and after rounds.
    bool GetKilled(Actor* by, const Death& death);
    void SyncDeathState(Actor* by, const Death& death);
    virtual void Die(DeathType deathType);
    virtual void DisableColliders();
    virtual void StartFall();
    virtual void FallSaved(bool isRelayed = false);
    virtual void StopAllSoundLoops();

    // Looks.
    void EmitFootstep(int quantity, float scale, bool withSound);
    Color CharacterColor() const; // white without a character

    // Markers and emoji.
    void setPlayerTeam(bool isVisible);
    void ShowEmoji(int index);
    void SendEmoji(int index);
    void StopEmoji();

    // Online messages; each does nothing offline.
    void SendBrocastMsg(const FighterAction& action); // any record of protocol/Actions.h
    void SendPlayerStatus(Vec2 move);

    // Identity.
    int characterID = 0;
    int playerID = 0;
    int team = 0;
    std::shared_ptr<UserInfo> userInfo; // its room player; online only
    int PlaceInRoom() const;            // alike on all screens; 0 in a local match
    int64_t hostUserId = -1;            // the client that runs this bot
    bool isLocalHuman = false; // since the match began; Player::IsPlayedHere also knows who came later
    bool isRemote = false;     // a copy of another client's fighter
    bool isRemotePos = false;  // a position has arrived for it
    bool isFocus = true;       // its owner is away; this client may judge its contacts
    Vec3 syncPosition{0.0f};

    // Volumes and the layers they ask for.
    Ref<CircleCollider> physicsCollider;
    Ref<Collider> meleeCollider;
    Ref<CircleCollider> damageCollider;
    float physicsColliderRadius = 0.0f; // in the world
    LayerMask obstacleLayer, playerLayer, floorLayers;

    // Motion.
    Vec2 velocity{0.0f};       // units a second, without the personal time factor
    Vec2 moveAmount{0.0f};     // what the last step really moved, a second
    Vec2 velocityStored{0.0f}; // at the end of the last step, with the time factor
    float mass = 1.0f;
    float drag = 11.0f;
    float bounciness = 1.0f;
    float speedLimit = 40.0f;
    float controlledSpeed = 0.1f;
    float pushSpeed = 500.0f;
    float walkVelocity = 14.25f; // nominal; plants scale their sway by it
    Vec2 pace{0.0f};             // the velocity to which its legs would bring it by now
    float timeScaler = 1.0f;     // how much faster than game time this fighter lives
    Vec2 inputMove{0.0f};
    Vec2 lastInputMove{0.0f}; // facing
    Vec2 lastRotation{0.0f};
    bool canWalk = true, canDash = true, canRotate = true;
    Ref<MovingFloor> movingFloor;
    bool canUseTeleportal = true;

    // Dash.
    struct DashRun {
        float timer = 0.0f; // equal to dashDuration while no dash runs
        float movedTimer = 0.0f;
        float cooldownTimer = 0.0f;
        float force = 0.0f, amount = 0.0f;
        Vec2 direction{0.0f};
        bool stopsAtHazards = false;
        bool hasTurnedBack = false; // from the arena's rim
        Ref<Actor> pushed;          // whom it has run into last
    } dash;
    // How far bots expect it to lead, in all and while nothing hurts; how far it does follows from
    // `dashDuration`.
    float dashDistanceInvulnerable = 0.0f;
    float dashDistance = 0.0f;

    // Push and stun.
    struct Pushback {
        float timer = 0.0f, duration = 0.0f;
        float strength = 0.0f;
        Vec2 direction{0.0f};
    } pushback;
    struct Stun {
        float timer = 0.0f, duration = 0.0f;
        Vec2 direction{0.0f}; // it looks there
    } stun;
    struct ShowOff {
        float timer = 0.0f, duration = 0.0f;
        Vec2 direction{0.0f};
    } showOff;
    bool isShowingOff = false; // waves, or strikes a pose
    bool isSpawningIn = false;

    // Attack and lunge.
    struct Swing {
        float timer = 0.0f, cooldownTimer = 0.0f;
        bool isCooling = false;
    } swing;
    int attacksLeft = 0;
    bool isLunging = false;
    float attackDistance = 4.4f;

    // Aim.
    float aimTimer = 0.0f, aimPower = 0.0f;
    float aimMaxPower = 1.0f;
    float aimDuration = 0.9f;

    // Life.
    ActorState actorState = ActorState::Alive;
    bool isFalling = false;
    int fallsSaved = 0;
    float fallDuration = 0.66f;
    float fallTimer = 0.0f;
    Ref<Actor> killer;
    KillerType killerType = KillerType::Suicide;

    // Fire and ice.
    struct Fire {
        Ref<Actor> owner; // who lit it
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
    float burnDuration = 2.5f;

    // Looks.
    Ref<Character> character;
    Ref<GameObject> appearance;
    Vec3 characterOffset{0.4f, 0.0f, 0.0f};
    Ref<GameObject> shadow;
    Ref<GameObject> playerTeam, playerName, playerMe, playerEmoji;
    Ref<Particles> dustTrail, dashTrail;
    Ref<Animator> frozenBlockAnimator;
    float tiltFactor = 1.0f;

    FIELDS(Actor, physicsCollider, meleeCollider, damageCollider, obstacleLayer, playerLayer, hazardLayers,
           floorLayers, destructablesLayer, triggerLayers, bounciness, speedLimit, turningSpeed, walkSpeed,
           walkSpeedUnarmed, aimSpeed, retrieveSpeed, wadeFactor, slimedFactor, dashSpeed, dashDuration,
           dashCooldown, dashCooldownMoveThreshold, dashDistanceInvulnerable, dashDistance, attackDistance,
           lungeSpeed, attackDuration, attackCooldownDuration, lungeCooldownDuration, lungeDuration,
           aimStartTime, aimDuration, burnDuration, appearance, shadow, playerTeam, playerName, playerMe,
           playerEmoji, onFirePFXTemplate, frozenBlockTemplate, frozenParticlesTemplate, dustTrailTemplate,
           slidingPFXTemplate, dashTrail, tiltSpeed)

protected:
    // Movement.
    virtual Vec2 CalculateWalk();
    virtual float GetMoveSpeed();

    // Dash.
    virtual Vec2 CalculateDash();
    void StopDash(bool rechargeDash, bool reduceVelocity);
    virtual void StopDashOnHazards();

    // Aim, attack and lunge.
    Sequence InterruptAttackDelayed();
    virtual void InterruptAttackAnimation() {}
    virtual Vec2 CalculateLunge();

    // Contacts of its volumes.
    void CreateImpactLine(Vec3 location);

    // Stun, disarm, immunity, and who gets the credit.
    virtual float GetDisarmedStunDuration();
    virtual void CooldownStun();
    Sequence BecomeVulnerable();
    virtual void RunKillerTimer();

    // Fire, ice and hazards.
    virtual void ChipOutOfFrozen();

    // Falls and death.
    void NotifyPlantsOfDeath();

    // Looks.
    void TiltActorTowardsCamera();

    // Volumes and the layers they ask for.
    LayerMask collisionLayer; // what movement runs into; a dash through walls takes the obstacles out

    // Motion.
    float walkSpeed = 200.0f;
    float walkSpeedUnarmed = 230.0f;
    float aimSpeed = 90.0f;
    float retrieveSpeed = 110.0f;
    float slideFactor = 1.0f; // grip
    float wadeFactor = 1.0f;
    float slimedFactor = 0.33f;
    bool isWading = false;

    // Dash.
    float dashDuration = 0.2f;
    float dashCooldown = 0.55f;

    // Attack and lunge.
    struct Lunge {
        float timer = 0.0f, cooldownTimer = 0.0f;
        Vec2 direction{0.0f};
        bool stopsAtHazards = false;
        KeptVector<Ref<Actor>> shoved; // who has felt it
    } lunge;
    float lungeSpeed = 800.0f;
    float attackDuration = 0.2f;
    float attackCooldownDuration = 0.66f;
    float lungeCooldownDuration = 0.5f;
    float lungeDuration = 0.1125f;

    // Aim.
    float aimStartTime = 0.1f; // held shorter is no aim
    float aimMoveLag = 0.0f;   // what is left of the slowness after an aim
    float aimMoveLagDuration = 0.5f;
    Ref<SpriteRenderer> aimAssistantRenderer;

    // Life.
    float fallAffordance = 0.33f; // so long a fall can be saved
    bool sendFalling = false;     // this fall has been told to the others
    bool justBecomeVulernable = false;
    float killerTimer = 0.0f;

    // Looks.
    SequenceHandle playerEmojiRoutine;

    Animator* Anim() const;                              // the character's, while it is active
    Action::Operation OperationTo(Vec2 direction) const; // begins here and now
    void StandStillOrWalk();
    void ForgetPast() { gameObject().ForgetPastPoses(); } // after a jump
    bool IsObstacleBetween(const Collider& other) const;
    bool IsInFront(Vec2 position) const;
    void RewindDash(float share);
    void Ricochet(Vec3 at, Vec2 way, float strength);
    void LieBurnt();

    bool _isStunned = false, _isDashing = false, _isOnWetFloor = false;
    bool _isAiming = false, _isAttacking = false;
    int _isInvlunerable = 0; // how many protections still run
    bool _isSlimed = false, _isFrozen = false;

    void JumpThrough(Teleportal& portal);

private:
    // States whose setters also drive looks and volumes.
    void SetIsOnWetFloor(bool value);

    // Movement.
    void ApplyForces();
    void MoveActor();
    Vec2 CheckForCollisions(Vec2 move);
    Vec2 CollideWithObstacles(Vec2 move, int recursionDepth);
    void PenetrateActors();
    Vec2 CalculatePushback();
    void RotateSmoothlyTo(Vec2 direction);

    // What lies ahead.
    bool ActorWillMoveIntoHazard() const;
    bool IsPointOnMovingFloor(Vec2 position, MovingFloor*& found) const;

    // Dash.
    void CooldownDash();

    // Aim, attack and lunge.
    void StopLungeOnHazards();

    // Stun, disarm, immunity, and who gets the credit.
    virtual void CooldownShowOff();

    // Fire, ice and hazards.
    virtual void GetExploded();
    void PrintSplatDecalsOnFloor();

    // Falls and death.
    Sequence StartFallAfterDeath();

    // Looks.
    void EmitSlidingPFX();
    void UpdateDustTrailColor();

    // Volumes and the layers they ask for.
    float damageColliderRadius = 0.0f;
    LayerMask hazardLayers, destructablesLayer, triggerLayers;
    KeptVector<Ref<Collider>> deflectedColliders; // may not hit the fighter for some steps

    // Motion.
    float turningSpeed = 12.0f;
    Ref<InterpolatedTransform> interpolatedTransform;

    // Dash.
    float dashSpeed = 660.0f;
    float dashCooldownMoveThreshold = 0.6f;
    Vec3 measuringTape{0.0f}; // where the last dash began
    float measuringTime = 0.0f;

    // Aim.
    Vec3 aimAssistantStartPos{0.0f, 1.25f, 0.0f}, aimAssistantEndPos{0.0f, 5.0f, 0.0f};
    Ref<GameObject> aimAssistant;

    // Life.
    std::optional<double> deathReportedAt; // in real time, until he is dead

    // Fire and ice.
    bool isBeingExtinguished = false;

    // Looks.
    Ref<GameObject> actorPFX;
    Ref<Particles> onFirePFX, frozenParticles, slidingPFX;
    TemplateRef onFirePFXTemplate, frozenBlockTemplate, frozenParticlesTemplate, dustTrailTemplate,
        slidingPFXTemplate;
    SoundInstance fireAudioLoop, wetFloorAudioLoop;
    float timeBetweenSlidingPFX = 1.0f;
    double timeOfLastSlidingPFX = 0.0;
    bool walkOffset = false; // which foot the next walk starts with
    bool isStandingStill = true;
    float standingStillTimer = 0.0f;
    float standingStillDuration = 0.2f;
    float tiltSpeed = 1.0f;

    void sendPlayerDeathState(Actor* by, const Death& death);
    void TellStrike(Actor& by, int discId = 0);
    Sequence AllowCollisionAfterDelay(Ref<Collider> col, int physicsFrameDelay);
    Sequence ShowEmojiBubble(int index);
    void CheckForPit();
    bool LiesFlat() const; // nothing touches what is left of him, and he still lies on the floor
    void FeelWetFloor();
    void FeelFireCells();
    void FeelIceCells();
    void GetCarriedBy(const MovingObstacle& obstacle, const Separation& gap);
    void GetCrushedBy(Actor* mover);
    void KnockObstacle(Collider& collider);
    void BumpInto(Actor& other, Vec2 normal);
    void TakeDisc(Disc& disc);
    void TakeSwing(Collider& collider);
    void TakeShove(Collider& collider);
    void TakeBlast(const Collider& collider);
    void SwingAtObstacle(Collider& collider);
    void BlockDisc(Disc& disc, Collider& collider);
    void ClashWith(Collider& collider);
    void CutAttackShort();
    void KeepAimMarkerOffWalls();
    void SetAimMarkerAlpha(float alpha);
    void RunFall();
    void Burn();
    void RunFreeze();
    void ShowDeath(DeathType deathType);
    void PlaceShadow(float passed);
};
