// The fighter of one participant of a match: an actor with discs, a shield, powerups and statistics. It
// exists for the whole match. Init resets what lasts for one life or one round.
//
// By topic: Player.cpp (lifecycle), PlayerFrame.cpp (frame and step updates), PlayerStates.cpp (setters that
// also update looks and colliders), PlayerPowerups.cpp, PlayerDeath.cpp, PlayerDiscs.cpp, PlayerDash.cpp
// (dash, teleport, aim, contacts between bodies), PlayerMelee.cpp (swing, shove, shield, revive),
// PlayerWaves.cpp (waves and poses), PlayerReplay.cpp (messages from the server and other clients).
#pragma once

#include "core/CircularBuffer.h"
#include "fighters/Actor.h"
#include "fighters/PlayerType.h"
#include "protocol/PlayEnums.h"
#include "protocol/PlayerMetadata.h"
#include "protocol/PowerupType.h"

class AlertBar;
class BoundsAlarm;
class DeathCollider;
class Disc;
class Disguise;
class FighterClock;
class PlayerInput;
class Powerup;
struct C2C_Actor_Brocast;
struct C2C_Actor_SwitchFouces;
struct C2C_Actor_SwitchGoldState;
struct C2C_PowerUpGet;
struct MatchAward;
struct MP2C_Actor_Kill;
struct MP2C_Actor_Revive;

// What lasts for one life of a player, in addition to ActorLife.
struct PlayerLife {
    PoolVector<Ref<Disc>> thrownDiscs;
    Ref<Disc> thrownGoldenDisc;
    int pendingDiscs = 0; // discs that will appear in the hand soon
    int miniDiscsCollected = 0, miniDiscsRequired = 0;
    float retrieveCharge = 0.0f; // how hard thrown discs are called back

protected:
    bool _isDisarmed = false, _isDisarming = false, _isShielded = false;
    int disarmsLeft = 1;
    bool _hasJustSwappedDiscs = false;
    bool isStartThrowHeld = false, isStartRetrieveCharge = false;
    GoldenDiscState _hasGoldenDisc = GoldenDiscState::No;
    int goldenClaims = 0;                // times taken here that the server hasn't confirmed yet
    bool hasTakenGoldenDiscLast = false; // last one to take it, in the order of the server's messages
    bool hasGoldenDiscOnServer = false;  // still holds it, according to the server's messages
    float powerupTimeLimit = 0.0f, powerupTimer = 0.0f;
    float timeImmuneTimer = 0.0f;
    bool hasLostShield = false;    // to a hit or to ice
    int unconfirmedShields = 0;    // new shields sent to all clients, whose messages haven't come back yet
    float extinguishAmount = 0.0f; // how far it has moved while burning; 1 puts the fire out
};

// What lasts for one round. A respawn or revive keeps it.
struct PlayerRound {
    int killsThisRound = 0;
    float goldenHoldTime = 0.0f;
    int goldenDiscKills = 0;
};

class Player : public Actor, public PlayerLife, public PlayerRound {
public:
    using HoldingGoldenDisc = GoldenDiscState;

    static constexpr float recentKillMaxTime = 1.2f; // seconds between two kills of one chain
    static constexpr float discSpawnDistance = 0.75f;
    static constexpr float discRespawnTime = 1.75f;
    static constexpr float goldenDiscPushbackRadius = 10.0f;
    static constexpr float combatDelayAtStart = 0.1f;
    static constexpr float timeImmuneDuration = 1.5f;
    static constexpr float skullPFXDelay = 0.3f;
    static constexpr float illuminationRadius = 12.0f;

    // Lifecycle.
    void OnEnabled() override;
    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void OnDisabled() override;
    using Actor::Init;
    enum class Entry { Match, Round, Respawn, Revive };
    void Init(Entry entry);
    Sequence SpawnIn(bool temporaryInvulnerability);
    void GetReady(); // called when the player appears, before the round starts
    void Go();       // called when the round starts
    void Revive(std::optional<Vec3> relayedPlace = {});
    void WinMatch();
    void DisableActor() override;
    Ref<GameObject> playerSpawnPoint;
    SequenceHandle respawnRoutine; // runs while the player is dead and will respawn

    // Who plays it.
    void DropInAI();     // a bot takes over
    void DropInPlayer(); // a human takes over
    bool IsBot() const;  // the same on all clients, including those with a copy
    bool IsPlayedHere() const { return playerType == PlayerType::Human; } // by a human on this device
    static bool AreIdlePlayersReplaced();
    PlayerType playerType = PlayerType::Human;
    Ref<PlayerInput> playerInput;
    bool dropInAIOnTimeOut = false;
    bool hasCompletedTutorial = true; // false only on the tutorial level, until its switch is flipped

    // Statistics and kills.
    void WipeMetadata()
    {
        metadata = {};
        sentMetadata.reset();
    }
    void SendMetadata(); // sends the statistics, if this client owns the player
    void RecordKill();
    PlayerMetadata metadata;
    std::optional<PlayerMetadata> sentMetadata; // online: the statistics last sent to all clients
    std::vector<const MatchAward*> awards;
    int numRecentKills = 0; // in the running chain
    void InitLeaderIcon();
    void UpdateLeaderIcon() {}
    bool isInTheLead = false;
    bool isDominant = false; // one of the leaders, who get less helpful powerups

    // States. Their setters also update looks and colliders, and send messages.
    void SetIsStunned(bool value) override;
    bool IsHidden() const { return _isHidden; } // in plants
    void SetIsHidden(bool value);
    bool IsInTheShadows() const { return _isInTheShadows; }
    void SetIsInTheShadows(bool value);
    void SetIsAttacking(bool value) override;
    void SetIsSlimed(bool value) override;
    void SetIsFrozen(bool value) override;
    void setFrozen(bool tempFrozen);
    bool IsDisarmed() const { return _isDisarmed; }
    void SetIsDisarmed(bool value);
    Sequence TemporaryInvulnerability(float duration) override;
    void setFocus();

    // Discs in hand.
    int HasDiscs() const { return _hasDiscs; } // 0 to 2
    void SetHasDiscs(int value);
    bool HasJustSwappedDiscs() const { return _hasJustSwappedDiscs; }
    void SetHasJustSwappedDiscs(bool value);
    void RespawnDisc(float waitTime, int numDiscs);
    void ReplaceLostDisc();
    void RemoveUnconfirmedDiscs();
    bool ThrowDisc(const Action::Throw* relayed = nullptr);
    bool MayRecall() const; // whether the rules allow calling discs back
    void EndHeldThrow();    // tells the other clients that the aim is over
    void TriggerDisc();     // fires charged orbiting discs
    void PickUpDisc(Collider* collider = nullptr, bool isRelayed = false); // null: a new disc
    void ExpectMiniDiscs(int count);                                       // after a disc has burst
    void PickUpMiniDisc(Collider& disc, bool isRelayed = false);
    void DropDisc(Vec3 dropDirection, DropType type, Vec3 disarmDirection = Vec3(0.0f),
                  bool dropAllDiscs = false);
    void ServerDropDisc(int id, Vec3 dropDirection, Vec3 position, bool isGoldenDisc);
    void SwapDiscsWithOtherPlayer(Player& otherPlayer);
    void OnPickupColliderTriggered(Collider& collider) override;
    void OnPickupColliderStay(Collider& hit);
    Ref<Collider> pickupCollider;
    TemplateRef discTemplate;
    // A disc burst while the player was dead, or a new one hadn't appeared yet when they died.
    bool needsReplacementDisc = false;
    bool isDiscCountUnsent = false; // the number of discs in hand must be sent
    uint64_t aimSentAtStep = 0;     // physics step in which the aim was last sent

    // The golden disc.
    HoldingGoldenDisc HasGoldenDisc() const { return _hasGoldenDisc; }
    void SetHasGoldenDisc(HoldingGoldenDisc value);
    bool HoldsOrThrewGoldenDisc() const;
    bool IsClaimingGoldenDisc() const { return IsControlledHere() && goldenClaims > 0; }
    // Whether the server still has to confirm that this client's player has taken the golden disc, or still
    // regards them as its holder.
    bool ClaimsOrHoldsGoldenDisc() const
    {
        return IsControlledHere() && (goldenClaims > 0 || hasGoldenDiscOnServer);
    }

    // Powerups.
    bool HasPowerup(PowerupType kind) const { return (activePowerup & kind) == kind; }
    void CollectPowerup(Powerup& powerup);
    void StartPowerup(PowerupType newPowerup);
    void SendSelectPower(PowerupType power);
    void ClearPowerups();
    void RunReverseInputsTimer();
    int activePowerup = Powerups::None; // set of PowerupType flags, most of which last for the match
    PoolVector<PowerupType> powerupHistory;
    Ref<Disguise> disguise;

    // The shield.
    bool IsShielded() const { return _isShielded; }
    bool IsPlayerElligibleForAutobalanceShield() const;
    void StartShield(bool goldenShield);
    void StartShieldHitCounter(int count) { shieldHitsLeft = count; }
    void OnShieldColliderTriggered(Collider& collider);
    void OnShieldColliderStay(Collider& collider);
    void ShieldTakesDamage(bool isRelayed = false);
    Sequence ShieldTakesDamageDelayed(float delay);
    Ref<GameObject> shield;

    // Fire and ice.
    void ToggleFire(FireChange change, bool isRelayed = false) override;
    void Freeze() override;
    void Unfreeze() override;

    // Dash and teleport.
    bool Dash(std::optional<Vec2> relayed = {}) override;
    bool Teleport();
    void TeleportServer(Disc& disc);
    bool IsItSafeToTeleport() const;

    // Aim.
    void Aim(std::optional<float> relayedTimer = {}) override;
    void StopAiming() override;
    PoolVector<Vec2> rotationQueue; // the last facings while aiming, oldest first, at most 10

    // Swing and shove.
    bool Attack(bool isRelayed = false) override;
    bool HasWeapon() const override { return _hasDiscs > 0; }
    bool CanDisarm() const override { return disarmsLeft > 0; }
    bool IsDisarming() const { return _isDisarming; }
    bool IsShoving() const override { return _isDisarming; }
    void CooldownAttack() override;
    void InterruptAttack() override;
    void GetNotifiedOfSuccessfulMeleeKill() override;
    void OnMeleeColliderTriggered(Collider& collider) override;
    void OnDisarmColliderTriggered(Collider& collider);

    // Being hit or pushed, and contacts of the body.
    void OnDamageColliderTriggered(Collider& collider) override;
    void OnDamageColliderStay(Collider& collider) override;
    void GetDisarmed(Vec3 disarmDirection) override;
    void GetStunned(Vec3 disarmDirection, float stunDuration) override;
    bool StartPushback(Vec2 direction, float duration, float stunDuration) override;
    void CheckForSquishing(int recursionDepth) override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    Ref<Collider> insidesCollider;
    void SyncOperationMsg(const Action::Operation& operation); // moves a copy to where its owner acted

    // Falls and death.
    void Die(DeathType deathType) override;
    void StartFall() override;
    void FallSaved(bool isRelayed = false) override;
    void DisableColliders() override;
    void StopAllSoundLoops() override;
    Ref<DeathCollider> deathCollider;

    // Waves and poses.
    void PushBackNearbyPlayersAndDiscs();
    void Wave();
    bool AttemptHeroPose();
    void EmitSkullParticle(); // a dead player asks to be revived

    // Looks, displays and effects.
    void SetupCharacter(Character& setCharacter); // creates a body of the same type, with the same hat
    void SetAppearanceColors(Color targetColor);
    void Illuminate(float /*duration*/) {} // called when lightning strikes
    Sequence TemporaryIllumination(float duration);
    const FighterClock* ShownClock() const; // over the player, or over the teammate they revive; may be null
    Ref<AlertBar> alertBar;
    Ref<BoundsAlarm> boundsAlarm;
    Ref<GameObject> stunnedPFX;
    Ref<Particles> timeImmunePFX;

    FIELDS_AFTER(Actor, Player, playerInput, shieldCollider, disarmCollider, insidesCollider, pickupCollider,
                 deathCollider, discTemplate, retrieveChargeDuration, boundsAlarm, bamboozledClock,
                 slimeClock, goldenClock, maxActivePowerups, disguise, shield, shieldAnimator, retrievePFX,
                 controlledPFX, goldenDiscPFX, goldenPlayerPFX, goldenWinPFX, timeImmunePFX, illuminatePFX,
                 skullPFX, moveFasterPFX, stunnedPFX, meleeTrailRight, meleeTrailLeft,
                 meleeTrailDefaultLifetime, meleeTrailDefaultDelay)

private:
    // Messages from the server and other clients.
    struct Replay;
    void Listen(bool isOn);
    bool IsAbout(int64_t userId) const;
    void OnBrocast(const C2C_Actor_Brocast& message);
    void ConfirmDiscs(const FighterAction& action);
    bool IsPassedDisc(const FighterAction& action) const;
    void OnKill(const MP2C_Actor_Kill& message);
    void OnRevive(const MP2C_Actor_Revive& message);
    void OnPowerUpGet(const C2C_PowerUpGet& report);
    void OnSwitchGoldState(const C2C_Actor_SwitchGoldState& message);
    void OnSwitchFouces(const C2C_Actor_SwitchFouces& message);
    void RecordHittablePosition();
    // Positions at which the player could be hit in the last 0.25 s, one per step.
    CircularBuffer<Vec2> hittablePositions{15};

    // The members below are in the same order of topics as the public ones.
    void ShowInstructions();
    void ShowDropIn();

    void ReplaceIdlePlayer(float passed);
    Vec3 positionLastFrame{0.0f};

    void CreditKill(DeathType deathType, bool isLearning);
    void CountDeath(DeathType deathType, bool wasTimeImmune);
    void CountKill(DeathType deathType, Player& winner);
    void RunKillerTimer() override;
    double timeOfLastKill = 0.0;

    bool _isHidden = false, _isInTheShadows = false;

    void ShowDiscsInHand();
    void CheckNumMiniDiscs();
    Sequence RespawnDiscRoutine(float waitTime, int numDiscs);
    Sequence JustSwappedDiscsTimer(float duration);
    void ReportThrow();
    void ChargeRecall();
    void ShowRecall();
    void StopRetrieve();
    void IgnoreHeldThrow();
    bool CanTakeDiscs() const;
    void CoolDownAfterCatch();
    void FlashHand(bool isLeft, Color colour);
    void SendDiscPass(Player& mate);
    void SendDiscCount();
    void ReleaseDisc(int discId, Vec2 way, Vec3 at, bool isGolden, bool isRelayed);
    static constexpr int noDisc = 0; // no disc has this id
    int _hasDiscs = 0;               // a revive keeps them
    SequenceHandle respawnDiscRoutine;
    float retrieveChargeDuration = 4.0f;
    Ref<GameObject> retrievePFX, controlledPFX;

    void RunGoldenDiscTimer();
    void ToggleGoldenDiscPFX();
    void TakeGoldenDisc(Disc& disc);
    void HoldGoldenDisc();
    void LoseGoldenDisc(DeathType deathType);
    void GiveUpGoldenDisc();               // called when somebody else has taken it
    bool OtherPlayerHasGoldenDisc() const; // whether somebody else has it by now
    SoundInstance goldenDiscAudioLoop;
    Ref<FighterClock> goldenClock;
    Ref<GameObject> goldenDiscPFX, goldenPlayerPFX, goldenWinPFX;

    void StartGrantedPowerup(PowerupType newPowerup); // for a collected powerup; online the server grants it
    PowerupType RandomPowerUp();
    void ReporterSkillObtain(PowerupType newPowerup);
    void ReporterSkillTrigger(PowerupType newPowerup);
    void StartReverseInputsTimer(float duration);
    void StopTemporaryPowerups();
    void StartDebugPowerups();
    void LosePowerup(PowerupType kind);
    void RunTimeImmunity(float passed);
    int maxActivePowerups = 5;
    Ref<FighterClock> bamboozledClock;

    void SetIsShielded(bool value);
    void StopShield();
    bool DecidesShieldHitBy(const Actor* attacker) const;
    void ShieldTakesDisc(Disc& disc);
    void ShieldTakesSwing(Collider& collider);
    int shieldHitsLeft = 0; // outlasts a death: a shield collected just before it is for the next life
    Ref<Collider> shieldCollider;
    Ref<Animator> shieldAnimator;

    void FightFire(float passed);
    void ShowSlime(float passed);
    Ref<FighterClock> slimeClock;

    Vec2 CalculateWalk() override;
    float GetMoveSpeed() override;

    Vec2 CalculateDash() override;
    void StopDashOnHazards() override;
    bool IsInsideWall() const;
    void JumpTo(Disc& target, bool isRelayed);
    void SendTeleport(int discId);

    void SetIsDisarming(bool value);
    void FlipSwitch(Collider& collider); // bounces off it; the switch itself handles the hit
    void StopMeleeTrail();
    void FastForwardMeleeTrail();
    Ref<Collider> disarmCollider;
    Ref<Collider> lastAttackCollider; // of the last swing, shove or dash
    Ref<Particles> meleeTrailRight, meleeTrailLeft;
    float meleeTrailDefaultLifetime = 0.3f, meleeTrailDefaultDelay = 0.05f;

    void CooldownStun() override;
    float GetDisarmedStunDuration() override;
    void SlowDownForDisarm();

    void ScheduleRespawn(bool isLearning);
    void ShowBody(DeathType deathType);

    void PushBackNearbyPlayers();
    void ShowOff(GestureType gesture, Vec2 facing);
    double timeSinceLastSkullPFX = 0.0; // time stamp of the last one, despite its name

    Ref<Particles> illuminatePFX, skullPFX, moveFasterPFX;
};
