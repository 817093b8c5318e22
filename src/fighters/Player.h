// The fighter of one participant of a match: an actor with discs, a shield, powerups and statistics. It
// exists for the whole match. Init resets it for each round, respawn and revive.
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

class Player : public Actor {
public:
    using HoldingGoldenDisc = GoldenDiscState;

    static constexpr float recentKillMaxTime = 1.2f; // seconds between two kills of one chain
    static constexpr float discSpawnDistance = 0.75f;
    static constexpr float discRespawnTime = 1.75f;
    static constexpr float goldenDiscPushbackRadius = 10.0f;
    static constexpr float combatDelayAtStart = 0.1f;
    static constexpr float illuminationRadius = 12.0f;
    static constexpr float timeImmuneDuration = 1.5f;
    static constexpr float skullPFXDelay = 0.3f;

    // Lifecycle.
    void OnEnabled() override;
    void OnStart() override;
    void OnStep() override;
    void OnFrame() override;
    void OnDisabled() override;
    void SetupCharacter(Character& setCharacter); // creates the same body and hat
    using Actor::Init;
    enum class Entry { Match, Round, Respawn, Revive };
    void Init(Entry entry);
    void SetAppearanceColors(Color targetColor);
    void RespawnDisc(float waitTime, int numDiscs);
    void ReplaceLostDisc();
    Sequence SpawnIn(bool temporaryInvulnerability);
    void GetReady(); // called when the player appears, before the round starts
    void Go();       // called when the round starts
    void InitLeaderIcon();
    void UpdateLeaderIcon() {}
    void Revive(std::optional<Vec3> relayedPlace = {});
    void DropInAI();     // a bot takes over
    void DropInPlayer(); // a human takes over
    bool IsBot() const;  // the same on all clients, including those with a copy
    bool IsPlayedHere() const { return playerType == PlayerType::Human; } // by a human on this device
    void WinMatch();
    Sequence TemporaryInvulnerability(float duration) override;
    void DisableActor() override;
    void DisableColliders() override;
    void StopAllSoundLoops() override;
    void WipeMetadata()
    {
        metadata = {};
        toldDeeds.reset();
    }
    void TellDeeds(); // sends the statistics, if this client owns the player
    void Illuminate(float /*duration*/) {}
    Sequence TemporaryIllumination(float duration);

    // States. Their setters also update looks and colliders, and send messages.
    void SetIsStunned(bool value) override;
    bool IsHidden() const { return _isHidden; } // in plants
    void SetIsHidden(bool value);
    void SetIsAttacking(bool value) override;
    void SetIsSlimed(bool value) override;
    void SetIsFrozen(bool value) override;
    void setFrozen(bool tempFrozen);
    bool IsDisarming() const { return _isDisarming; }
    int HasDiscs() const { return _hasDiscs; } // in hand, 0 to 2
    void SetHasDiscs(int value);
    bool IsDisarmed() const { return _isDisarmed; }
    void SetIsDisarmed(bool value);
    bool IsShielded() const { return _isShielded; }
    void setFocus();
    bool HasJustSwappedDiscs() const { return _hasJustSwappedDiscs; }
    void SetHasJustSwappedDiscs(bool value);
    HoldingGoldenDisc HasGoldenDisc() const { return _hasGoldenDisc; }
    void SetHasGoldenDisc(HoldingGoldenDisc value);
    bool IsClaimingGoldenDisc() const { return Decides() && goldenClaims > 0; }
    // Whether the server still has to confirm that this client's player has taken the golden disc, or still
    // regards them as its holder.
    bool IsAheadWithGoldenDisc() const { return Decides() && (goldenClaims > 0 || hasGoldenDiscForAll); }
    bool IsInTheShadows() const { return _isInTheShadows; }
    void SetIsInTheShadows(bool value);

    // Updates in each frame and step.
    void RunReverseInputsTimer();
    const FighterClock* ShownClock() const; // over the player, or over the teammate they revive; may be null

    // Powerups.
    bool HasPowerup(PowerupType kind) const { return (activePowerup & kind) == kind; }
    void CollectPowerup(Powerup& powerup);
    void StartPowerup(PowerupType newPowerup);
    void SendSelectPower(PowerupType power);
    bool IsPlayerElligibleForAutobalanceShield() const;
    void StartShield(bool goldenShield);
    void StartShieldHitCounter(int count) { shieldHitsLeft = count; }
    void ClearPowerups();
    void ToggleFire(FireChange change, bool isRelayed = false) override;
    void Freeze() override;
    void Unfreeze() override;

    // Death, falls, and the credit for kills.
    void Die(DeathType deathType) override;
    void StartFall() override;
    void FallSaved(bool isRelayed = false) override;
    void RecordKill();

    // Discs in hand.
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

    // Dash, teleport, aim, and contacts between bodies.
    bool Dash(std::optional<Vec2> relayed = {}) override;
    void CheckForSquishing(int recursionDepth) override;
    bool Teleport();
    void TeleportServer(Disc& disc);
    bool IsItSafeToTeleport() const;
    void Aim(std::optional<float> relayedTimer = {}) override;
    void StopAiming() override;
    void CollisionEnter2D(Vec2 normal, Collider& collider) override;
    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerStay(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;
    bool StartPushback(Vec2 direction, float duration, float stunDuration) override;

    // Swing, shove, shield and revive.
    bool Attack(bool isRelayed = false) override;
    bool HasWeapon() const override { return _hasDiscs > 0; }
    bool CanDisarm() const override { return disarmsLeft > 0; }
    bool IsShoving() const override { return _isDisarming; }
    void CooldownAttack() override;
    void InterruptAttack() override;
    void GetNotifiedOfSuccessfulMeleeKill() override;
    void GetDisarmed(Vec3 disarmDirection) override;
    void GetStunned(Vec3 disarmDirection, float stunDuration) override;
    void OnDamageColliderTriggered(Collider& collider) override;
    void OnDamageColliderStay(Collider& collider) override;
    void OnMeleeColliderTriggered(Collider& collider) override;
    void OnDisarmColliderTriggered(Collider& collider);
    void OnShieldColliderTriggered(Collider& collider);
    void OnShieldColliderStay(Collider& collider);
    void ShieldTakesDamage(bool isRelayed = false);
    Sequence ShieldTakesDamageDelayed(float delay);

    void SyncOperationMsg(const Action::Operation& operation); // moves a copy to where its owner acted

    // Waves and poses.
    void PushBackNearbyPlayersAndDiscs();
    void Wave();
    bool AttemptHeroPose();
    void EmitSkullParticle(); // a dead player asks to be revived

    // Who plays it, and statistics.
    PlayerType playerType = PlayerType::Human;
    Ref<PlayerInput> playerInput;
    PlayerMetadata metadata;
    std::optional<PlayerMetadata> toldDeeds; // online: the statistics last sent to all clients
    std::vector<const MatchAward*> awards;
    Ref<GameObject> playerSpawnPoint;
    SequenceHandle respawnRoutine;    // runs while the player is dead and will respawn
    bool hasCompletedTutorial = true; // false only on the tutorial level, until its switch is flipped
    bool dropInAIOnTimeOut = false;
    bool isDominant = false; // one of the leaders, who get less helpful powerups

    // Kills.
    int killsThisRound = 0;
    int numRecentKills = 0; // in the running chain

    // Volumes.
    Ref<Collider> insidesCollider, pickupCollider;
    Ref<DeathCollider> deathCollider;

    // Discs.
    TemplateRef discTemplate;
    KeptVector<Ref<Disc>> thrownDiscs;
    int pendingDiscs = 0;    // discs that will appear in the hand soon
    bool isDiscOwed = false; // a disc burst while the player was dead, or was about to appear
    int miniDiscsCollected = 0, miniDiscsRequired = 0;
    bool isHandToTell = false;      // the number of discs in hand must be sent
    KeptVector<Vec2> rotationQueue; // the last facings while aiming, oldest first, at most 10
    float retrieveCharge = 0.0f;    // how hard thrown discs are called back

    // The golden disc.
    Ref<Disc> thrownGoldenDisc;
    float goldenHoldTime = 0.0f;

    // Powerups.
    int activePowerup = Powerups::None; // set of PowerupType flags
    KeptVector<PowerupType> powerupHistory;
    Ref<Disguise> disguise;

    // Displays and effects.
    Ref<GameObject> shield;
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
    bool IsGift(const FighterAction& action) const;
    void OnKill(const MP2C_Actor_Kill& message);
    void OnRevive(const MP2C_Actor_Revive& message);
    void OnPowerUpGet(const C2C_PowerUpGet& report);
    void OnSwitchGoldState(const C2C_Actor_SwitchGoldState& message);
    void OnSwitchFouces(const C2C_Actor_SwitchFouces& message);
    void RememberPlace();
    CircularBuffer<Vec2> openAt{15}; // positions at which it could be hit in the last 0.25 s, one per step

    // States. Their setters also update looks and colliders, and send messages.
    void SetIsDisarming(bool value);
    void SetIsShielded(bool value);
    void ToggleGoldenDiscPFX();

    // Updates in each frame and step.
    Vec2 CalculateWalk() override;
    float GetMoveSpeed() override;
    void RunGoldenDiscTimer();
    void StopRetrieve();

    // Powerups.
    void StartGrantedPowerup(PowerupType newPowerup); // for a collected powerup; online the server grants it
    PowerupType RandomPowerUp();
    void ReporterSkillObtain(PowerupType newPowerup);
    void ReporterSkillTrigger(PowerupType newPowerup);
    void StartReverseInputsTimer(float duration);
    void StopShield();
    void StopTemporaryPowerups();

    // Death, falls, and the credit for kills.
    void RunKillerTimer() override;

    // Discs in hand.
    void CheckNumMiniDiscs();
    Sequence RespawnDiscRoutine(float waitTime, int numDiscs);
    Sequence JustSwappedDiscsTimer(float duration);

    // Dash, teleport, aim, and contacts between bodies.
    Vec2 CalculateDash() override;
    void StopDashOnHazards() override;
    void CooldownStun() override;

    // Swing, shove, shield and revive.
    float GetDisarmedStunDuration() override;
    void FlipSwitch(Collider& collider); // bounces off it; the switch itself handles the hit
    void StopMeleeTrail();
    void FastForwardMeleeTrail();

    // Waves and poses.
    void PushBackNearbyPlayers();

    // Who plays it, and statistics.
    Vec3 positionLastFrame{0.0f};
    bool isInTheLead = false;

    // Kills.
    double timeOfLastKill = 0.0;

    // Volumes.
    Ref<Collider> shieldCollider, disarmCollider;
    Ref<Collider> blow; // collider of the last attack: swing, shove or dash

    // Discs.
    SequenceHandle respawnDiscRoutine;
    float retrieveChargeDuration = 4.0f;
    int disarmsLeft = 0;
    bool isStartThrowHeld = false, isStartRetrieveCharge = false;

    // The golden disc.
    int goldenDiscKills = 0;
    int goldenClaims = 0;                // times taken here that the server hasn't confirmed yet
    bool hasTakenGoldenDiscLast = false; // last one to take it, in the order of the server's messages
    bool hasGoldenDiscForAll = false;    // still holds it, according to the server's messages
    SoundInstance goldenDiscAudioLoop;

    // Powerups.
    int maxActivePowerups = 5;
    float powerupTimeLimit = 0.0f, powerupTimer = 0.0f;
    int shieldHitsLeft = 0;
    bool hasLostShield = false; // to a hit or to ice, since the last spawn
    int shieldsTold = 0;        // new shields sent to all clients, whose messages haven't come back yet
    float timeImmuneTimer = 0.0f;
    float extinguishAmount = 0.0f; // how far it has moved while burning; 1 puts the fire out

    // Displays and effects.
    Ref<Animator> shieldAnimator;
    Ref<FighterClock> bamboozledClock, slimeClock, goldenClock;
    Ref<GameObject> retrievePFX, controlledPFX;
    Ref<GameObject> goldenDiscPFX, goldenPlayerPFX, goldenWinPFX;
    Ref<Particles> illuminatePFX, skullPFX, moveFasterPFX;
    Ref<Particles> meleeTrailRight, meleeTrailLeft;
    float meleeTrailDefaultLifetime = 0.3f, meleeTrailDefaultDelay = 0.05f;
    double timeSinceLastSkullPFX = 0.0; // time stamp of the last one, despite its name

    void StartDebugPowerups();
    void ShowInstructions();
    void ShowDiscsInHand();

    // Each frame.
    void ReplaceIdlePlayer(float passed);
    void RunTimeImmunity(float passed);
    void FightFire(float passed);
    void ShowSlime(float passed);
    void ShowRecall();

    void LosePowerup(PowerupType kind);

    // Death.
    bool IsGoldenInvolved() const;
    void CreditKill(DeathType deathType, bool isLearning);
    void ScheduleRespawn(bool isLearning);
    void LoseGoldenDisc(DeathType deathType);
    void GiveUpGoldenDisc();         // called when somebody else has taken it
    bool IsGoldenDiscOthers() const; // whether somebody else has it by now
    void ShowBody(DeathType deathType);
    void CountDeath(DeathType deathType, bool wasTimeImmune);
    void CountKill(DeathType deathType, Player& winner);

    // Discs.
    void ReportThrow();
    void ChargeRecall();
    void SwallowHeldThrow();
    bool CanTakeDiscs() const;
    void TakeGoldenDisc(Disc& disc);
    void CoolDownAfterCatch();
    void FlashHand(bool isLeft, Color colour);
    void TellPass(Player& mate);
    static constexpr int noDisc = 0; // ids of discs begin with 1
    void TellHand();
    void LetGo(int discId, Vec2 way, Vec3 at, bool isGolden, bool isRelayed);

    // Dash and contacts.
    bool IsInsideWall() const;
    void JumpTo(Disc& target, bool isRelayed);
    void TellTeleport(int discId);
    void SlowDownForDisarm();
    bool JudgesShieldAgainst(const Actor* attacker) const;
    void ShieldTakesDisc(Disc& disc);
    void ShieldTakesSwing(Collider& collider);

    void ShowOff(std::string_view clip, float duration);

    bool _isHidden = false, _isDisarming = false, _isDisarmed = false, _isShielded = false;
    bool _hasJustSwappedDiscs = false, _isInTheShadows = false;
    int _hasDiscs = 0;
    HoldingGoldenDisc _hasGoldenDisc = HoldingGoldenDisc::No;
};
