// The fighter of one match participant: an actor with discs in hand, a shield, powerups and a score. It lives
// for the whole match; Init makes it fresh for each round, respawn and revive.
//
// By topic: Player.cpp (lifecycle), PlayerFrame.cpp (each frame and step), PlayerPowerups.cpp,
// PlayerDeath.cpp, PlayerDiscs.cpp, PlayerDash.cpp (dash, teleport, aim, bodies that meet), PlayerMelee.cpp
// (swing, shove, shield, revive), PlayerWaves.cpp.
#pragma once

#include "fighters/Actor.h"
#include "fighters/PlayerMetadata.h"
#include "fighters/PlayerType.h"
#include "protocol/PlayEnums.h"
#include "protocol/PowerupType.h"

class AlertBar;
class Disc;
class Image;
class OutOfBoundsArrow;
class PlayerInput;
class Powerup;
struct MatchAward;

class Player : public Actor {
public:
    using HoldingGoldenDisc = GoldenDiscState;

    // The shapes that a disguise can take; scenery lends them.
    enum class DisguiseType : int {
        None = 0,
        Rock = 1,
        StoneLantern = 2,
        Crate = 4,
        Pottery = 8,
        PotPlant = 16,
        Bamboo = 32,
        FlagMast = 64,
        PlinthSkimmerel = 128,
        OnsenBucket = 256,
        OnsenStool = 512,
    };
    struct Disguise {
        DisguiseType type = DisguiseType::None;
        Ref<GameObject> disguiseObject;

        FIELDS(Disguise, type, disguiseObject)
    };

    static constexpr float recentKillMaxTime = 1.2f; // between two kills of one chain
    static constexpr float discSpawnDistance = 0.75f;
    static constexpr float goldenDiscPushbackRadius = 10.0f;
    static constexpr float combatDelayAtStart = 0.1f;
    static constexpr float disguiseStartDuration = 0.2f;
    static constexpr float illuminationRadius = 12.0f;
    static constexpr float timeImmuneDuration = 1.5f;
    static constexpr float skullPFXDelay = 0.3f;

    // Lifecycle.
    void OnEnabled() override;
    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void SetupCharacter(Character& setCharacter); // wears the body and hat of a chosen figure
    using Actor::Init;
    void Init(int startDiscs, bool resetPowerups, bool respawn, bool spawnNewDisc);
    void SetAppearanceColors(Color targetColor);
    void RespawnDisc(float waitTime, int numDiscs);
    Sequence SpawnIn(bool temporaryInvulnerability);
    void GetReady(); // the round is about to start
    void Go();       // it starts
    void InitLeaderIcon();
    void UpdateLeaderIcon() {}
    void Revive(bool force, Vec3 pos);
    void DropInAI();     // a bot takes over
    void DropInPlayer(); // a human does
    void WinMatch();
    Sequence TemporaryInvulnerability(float duration) override;
    Sequence EnableDeathColliderAfterDelay(float delay);
    void DisableActor() override;
    void DisableColliders() override;
    void StopAllSoundLoops() override;
    void WipeMetadata() { metadata = {}; }
    void Illuminate(float /*duration*/) {}
    Sequence TemporaryIllumination(float duration);

    // States whose setters also drive looks, volumes and messages.
    void SetIsStunned(bool value) override;
    bool IsHidden() const { return _isHidden; } // in plants
    void SetIsHidden(bool value);
    void SetIsAttacking(bool value) override;
    void SetIsSlimed(bool value) override;
    void SetIsFrozen(bool value) override;
    void setFrozen(bool tempFrozen);
    bool IsDisarming() const { return _isDisarming; }
    void SetIsDisarming(bool value);
    int HasDiscs() const { return _hasDiscs; } // in hand, 0 to 2
    void SetHasDiscs(int value);
    bool IsDisarmed() const { return _isDisarmed; }
    void SetIsDisarmed(bool value);
    bool IsShielded() const { return _isShielded; }
    void SetIsShielded(bool value);
    void setFocus();
    bool HasJustSwappedDiscs() const { return _hasJustSwappedDiscs; }
    void SetHasJustSwappedDiscs(bool value);
    HoldingGoldenDisc HasGoldenDisc() const { return _hasGoldenDisc; }
    void SetHasGoldenDisc(HoldingGoldenDisc value);
    void ToggleGoldenDiscPFX();
    bool IsDisguised() const { return _isDisguised; }
    void SetIsDisguised(bool value);
    bool IsInTheShadows() const { return _isInTheShadows; }
    void SetIsInTheShadows(bool value);

    // Each frame and step.
    Vec2 CalculateWalk() override;
    float GetMoveSpeed() override;
    void CheckIfPlayerIsInBounds();
    void StartOutOfBoundsEffect();
    void StopOutOfBoundsEffect();
    void ResetOutOfBoundsEffect() {}
    void RunReverseInputsTimer();
    void RunGoldenDiscTimer();
    void StopRetrieve();

    // Powerups.
    bool HasPowerup(PowerupType kind) const { return (activePowerup & kind) == kind; }
    void CollectPowerup(Powerup& powerup);
    void StartPowerup(PowerupType newPowerup);
    PowerupType RandomPowerUp();
    void SendSelectPower(PowerupType power);
    void ReporterSkillObtain(PowerupType newPowerup);
    void ReporterSkillTrigger(PowerupType newPowerup);
    void StartReverseInputsTimer(float duration);
    bool IsPlayerElligibleForAutobalanceShield() const;
    void StartShield(bool goldenShield);
    void StopShield();
    void StartShieldHitCounter(int count) { shieldHitsLeft = count; }
    void ClearPowerups();
    void StopTemporaryPowerups();
    int setDisguised(bool isDisguised, int id); // answers the prop shown, or -1
    void BreakDisguise();
    void JiggleDisguise();
    void ToggleFire(bool onFire, bool extinguishPFX, bool force) override;
    void Freeze() override;
    void Unfreeze() override;

    // Death, falls and the credit for them.
    void Die(DeathType deathType) override;
    void RunKillerTimer() override;
    void StartFall() override;
    void FallSaved(bool force) override;
    void RecordKill();

    // Discs in hand.
    bool ThrowDisc(Vec2 discPos, bool use, float discPower, int discId); // `use`: replay a relayed throw
    void TriggerDisc();                                                  // fires charged orbiting discs
    void PickUpDisc(Collider* collider, bool force, int pickType);       // none: a conjured disc
    void PickUpMiniDisc(Collider& disc, bool force);
    void CheckNumMiniDiscs();
    void DropDisc(Vec3 dropDirection, bool dropAllDiscs, DropType type, Vec3 disarmDirection);
    void ServerDropDisc(int id, Vec3 dropDirection, Vec3 position, bool isGoldenDisc);
    void SwapDiscsWithOtherPlayer(Player& otherPlayer);
    void OnPickupColliderTriggered(Collider& collider) override;
    void OnPickupColliderStay(Collider& hit);
    Sequence RespawnDiscRoutine(float waitTime, int numDiscs);
    Sequence JustSwappedDiscsTimer(float duration);

    // Dash, teleport, aim, and bodies that meet.
    bool Dash(Vec2 dir, bool use) override;
    Vec2 CalculateDash() override;
    void StopDashOnHazards() override;
    void CheckForSquishing(int recursionDepth) override;
    bool Teleport();
    void TeleportServer(Disc& disc);
    bool IsItSafeToTeleport() const;
    void Aim(bool force, float tempAimTimer) override;
    void StopAiming() override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    void StartPushback(Vec2 direction, float duration, float stunDuration, bool force) override;
    void CooldownStun() override;

    // Swing, shove, shield and revive.
    bool Attack(bool force) override;
    bool HasWeapon() const override { return _hasDiscs > 0; }
    bool CanDisarm() const override { return disarmsLeft > 0; }
    bool IsShoving() const override { return _isDisarming; }
    void CooldownAttack() override;
    void InterruptAttack() override;
    void GetNotifiedOfSuccessfulMeleeKill() override;
    void GetDisarmed(Vec3 disarmDirection) override;
    float GetDisarmedStunDuration() override;
    void GetStunned(Vec3 disarmDirection, float stunDuration) override;
    void OnDamageColliderTriggered(Collider& collider) override;
    void OnDamageColliderStay(Collider& collider) override;
    void OnMeleeColliderTriggered(Collider& collider) override;
    void OnDisarmColliderTriggered(Collider& collider);
    void OnShieldColliderTriggered(Collider& collider);
    void OnShieldColliderStay(Collider& collider);
    void ShieldTakesDamage(bool force);
    Sequence ShieldTakesDamageDelayed(float delay);
    void FlipSwitch(Collider& collider); // bounces off it
    void StopMeleeTrail();
    void FastForwardMeleeTrail();
    void AddReviveTime(Player& temp);

    // Waves and poses.
    void PushBackNearbyPlayersAndDiscs();
    void PushBackNearbyPlayers();
    void Wave();
    bool AttemptHeroPose();
    void EmitSkullParticle(); // a dead player calls for a revive

    PlayerType playerType = PlayerType::Human;
    Ref<PlayerInput> playerInput;
    PlayerMetadata metadata;
    std::vector<const MatchAward*> awards;
    Vec3 positionLastFrame{0.0f};
    Ref<GameObject> playerSpawnPoint;
    bool hasCompletedTutorial = true; // false only on the tutorial level, until its switch is flipped
    bool dropInAIOnTimeOut = false;
    bool isInTheLead = false;
    bool isDominant = false; // leads between rounds: weights the powerup draw

    // Kills.
    int killsThisRound = 0;
    int numRecentKills = 0; // in the running chain
    double timeOfLastKill = 0.0;

    // Volumes.
    Ref<Collider> shieldCollider, disarmCollider, insidesCollider, pickupCollider;
    Ref<Collider> deathCollider; // teammates stand on it to revive the player

    // Discs.
    TemplateRef discTemplate;
    std::vector<Ref<Disc>> thrownDiscs;
    int pendingDiscs = 0; // reserved by a running respawn
    SequenceHandle respawnDiscRoutine;
    int miniDiscsCollected = 0, miniDiscsRequired = 0;
    std::vector<Vec2> rotationQueue; // the last facings while aiming, oldest first, at most 10
    float retrieveCharge = 0.0f;     // how hard thrown discs are called back
    float retrieveChargeDuration = 4.0f;
    int disarmsLeft = 0;
    bool isStartThrowHeld = false, isStartRetrieveCharge = false, isStartSendRevive = false;

    // The golden disc.
    Ref<Disc> thrownGoldenDisc;
    float goldenHoldTime = 0.0f;
    int goldenDiscKills = 0;
    SoundInstance goldenDiscAudioLoop;

    // Out of bounds.
    bool isOutOfBounds = false;
    float outOfBoundsTimer = 0.0f;
    float outOfBoundsDuration = 3.0f;
    Ref<OutOfBoundsArrow> outOfBoundsArrow;

    // Powerups.
    int activePowerup = Powerups::None; // a set
    std::vector<PowerupType> powerupHistory;
    int maxActivePowerups = 5;
    float powerupTimeLimit = 0.0f, powerupTimer = 0.0f;
    bool isPowerupTimerOn = false;
    int shieldHitsLeft = 0;
    float timeImmuneTimer = 0.0f;
    float extinguishAmount = 0.0f;   // moving far enough puts a fire out
    std::vector<Disguise> disguises; // their order is sent
    Ref<Animator> disguiseAnimator;
    Ref<GameObject> disguiseObstacle;
    float disguiseTimer = 0.0f;
    bool isTeamShow = false; // a disguise hides the markers

    // Displays and effects.
    Ref<Animator> shieldAnimator;
    Ref<GameObject> shield;
    Ref<Animator> bamboozledTimeUI, slimeTimeUI, goldenTimeUI, reviveTimeUI;
    Ref<Image> bamboozledTimeUIClock, slimeTimeUIClock, goldenTimeUIClock, reviveTimeUIClock;
    Ref<AlertBar> alertBar;
    Ref<GameObject> retrievePFX, controlledPFX, stunnedPFX;
    Ref<GameObject> goldenDiscPFX, goldenPlayerPFX, goldenWinPFX;
    Ref<Particles> revivingPFX, timeImmunePFX, illuminatePFX, skullPFX, moveFasterPFX;
    Ref<Particles> meleeTrailRight, meleeTrailLeft;
    float meleeTrailDefaultLifetime = 0.3f, meleeTrailDefaultDelay = 0.05f;
    SoundInstance reviveSFXInstance;
    double timeSinceLastSkullPFX = 0.0; // when it was

    FIELDS_AFTER(Actor, Player, playerInput, shieldCollider, disarmCollider, insidesCollider, pickupCollider,
                 deathCollider, discTemplate, retrieveChargeDuration, outOfBoundsArrow, maxActivePowerups,
                 disguises, disguiseAnimator, disguiseObstacle, shield, goldenDiscPFX, goldenPlayerPFX,
                 goldenWinPFX, revivingPFX, timeImmunePFX, illuminatePFX, skullPFX, moveFasterPFX, stunnedPFX,
                 meleeTrailRight, meleeTrailLeft, meleeTrailDefaultLifetime, meleeTrailDefaultDelay)

private:
    void RunRevive();
    void StopReviveCues();
    void StartDebugPowerups();
    void ShowInstructions();
    void ShowDiscsInHand();

    // Each frame.
    void ReplaceIdlePlayer(float passed);
    void RunTimeImmunity(float passed);
    void WarnOutOfBounds(float passed);
    void FightFire(float passed);
    void ShowSlime(float passed);
    void ShowRecall();
    void ConsiderDisguise(float passed);

    void LosePowerup(PowerupType kind);
    int ChooseDisguise() const;
    void ShowDisguise(int id);

    // Death.
    void PlaceDeathVolume(DeathType deathType);
    bool IsGoldenInvolved() const;
    void CreditKill(DeathType deathType, bool isLearning);
    void ShowDeathAdvert();
    void ScheduleRespawn(bool isLearning);
    void LoseGoldenDisc(DeathType deathType);
    void ShowBody(DeathType deathType);
    void CountDeath(DeathType deathType, bool wasTimeImmune);
    void CountKill(DeathType deathType, Player& winner);
    void ShowOnCamera();

    // Discs.
    struct Recoil {
        Vec2 push{0.0f};
        float duration = 0.0f, stun = 0.0f;
    };
    Disc* SpawnDisc(Vec3 position, Quat rotation);
    void ArmGrenade(Disc& disc);
    Hit WallBeforeHand(Vec2 way, float reach) const;
    Vec2 FindThrowSpot(Vec2 facing) const;
    float ThrowCurve() const;
    void ReportThrow();
    void ChargeRecall();
    void SwallowHeldThrow();
    bool CanTakeDiscs() const;
    void TakeGoldenDisc(Disc& disc, int pickType);
    void CoolDownAfterCatch();
    Recoil RecoilOf(const Disc& disc) const;
    Color CaughtColor() const;
    void FlashHand(bool isLeft, Color colour);
    void LetGo(int discId, Vec2 way, Vec3 at, bool isGolden, bool isRelayed);

    // Dash and contacts.
    bool IsInsideWall() const;
    void TelefragAt(Disc& target);
    void JumpTo(Disc& target, bool isRelayed);
    void TellTeleport(int discId);
    void SlowDownForDisarm();
    bool JudgesShieldAgainst(const Actor* attacker) const;
    void ShieldTakesDisc(Disc& disc);
    void ShieldTakesSwing(Collider& collider);

    // Waves.
    float WaveStrengthAt(Vec2 point) const;
    void PushPlayers(float strength, float duration, float stun, KillerType credit, float creditTime);
    void ShowOff(std::string_view clip, float duration);

    bool _isHidden = false, _isDisarming = false, _isDisarmed = false, _isShielded = false;
    bool _hasJustSwappedDiscs = false, _isDisguised = false, _isInTheShadows = false;
    int _hasDiscs = 0;
    HoldingGoldenDisc _hasGoldenDisc = HoldingGoldenDisc::No;
};
ENUM_NAMES(Player::DisguiseType, None, Rock, StoneLantern, Crate, Pottery, PotPlant, Bamboo, FlagMast,
           PlinthSkimmerel, OnsenBucket, OnsenStool)
