// Lifecycle of a player: looks, the reset for each round, respawn and revive, and changes of who plays it.
#include "fighters/Player.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "core/Layers.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Graphic.h"
#include "fighters/AlertBar.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/DeathCollider.h"
#include "fighters/Disguise.h"
#include "fighters/PlayerMarkers.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "input/RemoteController.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "throwables/Powerup.h"

COMPONENT(Player)

void Player::OnEnabled()
{
    Actor::OnEnabled();
    if (meleeCollider && shieldCollider)
        Physics::IgnorePair(*meleeCollider, *shieldCollider);
    if (disarmCollider && damageCollider)
        Physics::IgnorePair(*disarmCollider, *damageCollider);
    Listen(true);
}

void Player::OnDisabled()
{
    Listen(false);
    Actor::OnDisabled();
}

void Player::OnStart()
{
    if (character && character->leftHandJoint) {
        retrievePFX->SetParent(character->leftHandJoint);
        retrievePFX->SetLocalPosition(Vec3(0.0f));
    }
    Actor::OnStart();
}

void Player::SetupCharacter(Character& setCharacter)
{
    const Template* body = Roster::Instance().GetCharacterTemplate(setCharacter.characterType);
    if (!body)
        return;
    character = body->Make(appearance).Get<Character>();
    character->actor = this;
    character->Wear(setCharacter.equippedHat);
    character->InitCharacter(Character::CharacterMode::Gameplay);
    World::Current().Get<RenderWorld>().Preload(gameObject());
}

void Player::Init(Entry entry)
{
    bool respawn = entry == Entry::Respawn || entry == Entry::Revive;
    int discsBefore = _hasDiscs;
    gameObject().SetParent(nullptr); // a flattened body may lie on a moving floor
    Actor::Init();

    insidesCollider->SetEnabled(false);
    deathCollider->Close();
    pickupCollider->SetEnabled(true);
    damageCollider->SetEnabled(true);
    gameObject().SetLayer(Layers::Player);

    for (GameObject* effect : {goldenDiscPFX.Get(), goldenPlayerPFX.Get(), goldenWinPFX.Get()})
        if (effect)
            effect->SetActive(false);

    canWalk = canRotate = false;
    isSpawningIn = true;
    attacksLeft = discsBefore;
    SetIsDisarmed(false);
    SetIsDisarming(false);
    playerInput->inputThrowIsBlocked = false;

    StopTemporaryPowerups();
    StopAiming();
    if (auto* remote = Get<RemoteController>())
        remote->ResetOperationQueue();

    respawnDiscRoutine.Stop();
    StopAllSequences();

    const Level* level = LevelManager::Instance().level;
    if (level && level->isTutorialLevel && !respawn) {
        hasCompletedTutorial = false;
        dropInAIOnTimeOut = true;
    }

    SetHasDiscs(entry == Entry::Revive ? discsBefore : 0);
    character->SetMeleeDiscs(0);
    SetHasGoldenDisc(HoldingGoldenDisc::No);
    SetIsShielded(false);
    // Not earlier, because the calls above end what the old state has shown and sent.
    static_cast<PlayerLife&>(*this) = {};
    SetAppearanceColors(character->Color());

    if (skullPFX)
        skullPFX->Clear();
    if (Animator* anim = Anim())
        anim->SetBool("IsRetrieving", false);
    for (GameObject* effect : {retrievePFX.Get(), controlledPFX.Get()})
        if (effect)
            effect->SetActive(false);

    if (entry == Entry::Match) {
        activePowerup = PowerupType::None;
        StopShield();
        powerupHistory.clear();
    }
    SetKiller(this, KillerType::Suicide, 0.0f);
    character->SetIsVisible(false);
    character->SetFacialExpression(character->spawnFace, 1.2f);

    if (respawn) {
        if (entry == Entry::Respawn && _hasDiscs + pendingDiscs <= 1)
            RespawnDisc(discRespawnTime, HasPowerup(PowerupType::ExtraDisc) ? 2 : 1);
        if (Animator* anim = Anim()) {
            anim->ResetTrigger("Appear");
            anim->SetTrigger("Appear");
        }
        Start(SpawnIn(true));
    } else {
        static_cast<PlayerRound&>(*this) = {};
    }
}

void Player::SetAppearanceColors(Color targetColor)
{
    HSBColor shade = HSBColor::FromColor(targetColor);
    if (Renderer* bubble = shield ? shield->GetInChildren<Renderer>(true) : nullptr) {
        // The shield is always bright. A darker colour makes it more transparent instead.
        Color light = HSBColor::ToColor({shade.h, std::min(shade.s + 0.2f, 1.0f), 1.0f, 1.0f});
        bubble->SetColor("_RimColor", light.WithAlpha(Clamp01(shade.b - 0.1f) * shade.a));
        bubble->SetColor("_InnerColor", light.WithAlpha(0.15f * shade.a));
    }
    if (auto* body = As<CharacterPlayer>(character))
        body->SetTeam(team);

    for (Particles* effect : {dashTrail.Get(), illuminatePFX.Get()})
        if (effect)
            effect->SetStartColor(targetColor);
    if (Particles* recall = retrievePFX ? retrievePFX->Get<Particles>() : nullptr)
        recall->SetStartColor(targetColor);
    if (moveFasterPFX) // more saturated, since a pale one is invisible on a pale floor
        moveFasterPFX->SetStartColor(HSBColor::ToColor({shade.h, std::max(shade.s, 0.5f), 1.0f, shade.a}));
    ToggleGoldenDiscPFX();
}

void Player::RespawnDisc(float waitTime, int numDiscs)
{
    if (IsDead())
        needsReplacementDisc = true;
    else if (IsControlledHere()) // a copy waits for the owner's message
        respawnDiscRoutine = Start(RespawnDiscRoutine(waitTime, numDiscs));
}

Sequence Player::SpawnIn(bool temporaryInvulnerability)
{
    character->SetIsVisible(true);
    RotateSnapTo({0.0f, -1.0f});
    TiltActorTowardsCamera(); // the body may still be tilted after a death
    if (shadow)
        shadow->SetActive(false);
    SetIsInvulnerable(true);
    if (Animator* anim = Anim())
        anim->SetFloat("MoveSpeed", 0.0f);
    character->SetFacialExpression(character->spawnFace, 1.0f);
    ParticleManager::PlayPFX(PFXType::SpawnBurst, Position(), nullptr);
    AudioManager::PlayOneShotAt("event:/combat/spawnin_whoosh", Position());
    co_await Wait(0.2f);

    if (shadow)
        shadow->SetActive(true);
    co_await Wait(character->groundSlamDelayOnSpawn - 0.2f);

    if (HasPowerup(PowerupType::Shield))
        SetIsShielded(true);
    else if (IsPlayerElligibleForAutobalanceShield())
        StartShield(false);
    StartDebugPowerups();
    ParticleManager::PlayPFX(PFXType::GroundSlam, Position(), CharacterColor(), &gameObject());
    playerInput->StartVibration(0.5f, 0.2f);
    Camera3D::Instance().Shake(1.2f, 0.2f);
    if (temporaryInvulnerability)
        Start(TemporaryInvulnerability(1.5f));
    co_await Wait(0.5f);

    if (GameManager::Instance().gameState == GameState::Playing) {
        isSpawningIn = false;
        canWalk = true;
        if (Animator* anim = Anim()) {
            anim->ResetTrigger("StopAppear");
            anim->SetTrigger("StopAppear");
        }
    }
    canRotate = true;
    co_await Wait(0.5f);

    SetIsInvulnerable(false);
}

// In debug mode on consoles, gives the player every powerup that the level offers.
void Player::StartDebugPowerups()
{
    const SettingsManager& settings = SettingsManager::Instance();
    if (!settings.debugMode || settings.currentPlatform == SettingsManager::Platform::PC ||
        settings.MatchSettings.availablePowerups == Powerup::AllPowerups())
        return;
    for (PowerupType kind : LevelManager::Instance().possiblePowerups)
        StartPowerup(kind);
}

void Player::GetReady()
{
    if (GameManager::Instance().testMode)
        return;
    if (Animator* anim = Anim()) {
        anim->ResetTrigger("Appear");
        anim->SetTrigger("Appear");
    }
    Start(SpawnIn(false));
    ++playerInput->roundsSinceLastInputReceived;
}

void Player::Go()
{
    isSpawningIn = false;
    canWalk = canRotate = true;
    // Ends a fall that this copy still shows, since all players are alive when the round starts. To a client
    // that joins late, the server then reports the deaths so far.
    if (isRemote)
        FallSaved(true);
    RespawnDisc(SettingsManager::Instance().trailerMode ? 0.0f : combatDelayAtStart,
                HasPowerup(PowerupType::ExtraDisc) ? 2 : 1);
    if (GameManager::Instance().testMode)
        return;
    InitLeaderIcon();
    const Level* level = LevelManager::Instance().level;
    if (level && level->isTutorialLevel && !hasCompletedTutorial && metadata.Dashes == 0)
        Start(playerInput->ShowDashHint(3.0f, true));
}

void Player::InitLeaderIcon()
{
    const SettingsManager& settings = SettingsManager::Instance();
    isInTheLead = settings.matchType == MatchType::DeathMatch &&
                  settings.numBots + settings.numPlayers >= 3 &&
                  Scoreboard::Instance().IsLeadingPlayer(*this);
}

bool Player::IsPlayerElligibleForAutobalanceShield() const
{
    return !ServerConfig::ins.mRemoteMode && !ServerConfig::ins.mTeachLevel &&
           !HasPowerup(PowerupType::Shield) && SettingsManager::Instance().MatchSettings.autoBalance &&
           Scoreboard::Instance().IsALosingPlayer(*this, 4) && int(powerupHistory.size()) < maxActivePowerups;
}

void Player::Revive(std::optional<Vec3> relayedPlace)
{
    playerInput->StartVibration(1.0f, 0.5f);
    if (relayedPlace)
        setForcePosition(*relayedPlace);
    else
        SetPosition2D(deathCollider->RevivePosition());
    if (Player* mate = std::exchange(deathCollider->gettingRevivedPlayer, nullptr))
        ++mate->metadata.ReviveTimes;
    ForgetPastPoses();
    Init(Entry::Revive);
    if (std::exchange(needsReplacementDisc, false))
        ReplaceLostDisc();
    if (auto* bot = Get<PlayerAI>())
        bot->Init();

    AudioManager::PlayOneShotAt("event:/combat/revive", Position());
    deathCollider->ShowRevival();
    PushBackNearbyPlayers();
    Camera3D::Instance().AddCameraTarget(gameObject(), 1.0f, 0.0f);
}

bool Player::IsBot() const
{
    return userInfo ? userInfo->isBot : bool(Get<PlayerAI>());
}

// In convention mode, so that others at the same screen needn't wait. A player who is alone keeps the
// fighter: only a pad could take it back. Online, the other clients don't know this option.
bool Player::AreIdlePlayersReplaced()
{
    const SettingsManager& settings = SettingsManager::Instance();
    return settings.GameOptions.conventionMode && settings.numPlayers > 1 && !ServerConfig::ins.mRemoteMode;
}

void Player::DropInAI()
{
    LocalController* device = playerInput->localController;
    if (!device)
        return;
    device->Destroy();
    playerInput->localController = nullptr;

    auto& bot = gameObject().Add<PlayerAI>();
    bot.InitPathSettings();
    bot.Init();
    SettingsManager& settings = SettingsManager::Instance();
    --settings.numPlayers;
    if (++settings.numBots == 1)
        LevelManager::Instance().LoadPathfindingGraph();
    Wave();
    playerType = PlayerType::Bot;
    GameManager::Instance().ShowMarkers(true);
    if (settings.GameOptions.xinput && alertBar)
        alertBar->ShowAlert(AlertBar::AlertType::Disconnected, 2.0f, 0.0f);
}

void Player::DropInPlayer()
{
    const GameOptions& options = SettingsManager::Instance().GameOptions;
    playerType = PlayerType::Human;
    GameManager::Instance().ShowMarkers(true); // their colours depend on how many humans play on this device
    if (IsAlive() && options.conventionMode)
        ShowInstructions();
    ShowDropIn();
    Wave();
    playerInput->StartVibration(0.5f, 0.25f);
    TimeKeeper::Instance().SlowMoEffect(0.25f, 0.1f, 0.2f, false);
    if (options.xinput && alertBar)
        alertBar->ShowAlert(AlertBar::AlertType::Joined, 3.0f, options.conventionMode ? 0.5f : 0.0f);
}

// Also called for copies, when the owner's message arrives.
void Player::ShowDropIn()
{
    if (IsAlive()) {
        PushBackNearbyPlayersAndDiscs();
        Start(TemporaryInvulnerability(1.5f));
    }
    ParticleManager::PlayPFX(PFXType::GroundSlam, Position(), CharacterColor(), &gameObject());
    if (IsControlledHere())
        SendBrocastMsg(Action::Gesture{GestureType::DropIn});
}

// Shows the controls to a player who joins a running match, in convention mode.
void Player::ShowInstructions()
{
    GameManager& game = GameManager::Instance();
    Start(game.RaiseAndWait(game.events.instructionsNeeded));
}

void Player::WinMatch()
{
    SetIsInvulnerable(true);
    if (SettingsManager::Instance().matchType == MatchType::GoldenDisc) {
        SetHasGoldenDisc(HoldingGoldenDisc::No);
        if (goldenWinPFX)
            goldenWinPFX->SetActive(true);
    }
    playerInput->StartVibration(1.0f, 0.5f);
    character->SetFacialExpression(FacialExpression::happy, 0.7f);
    NotifyPlantsOfDeath();
}

// Lasts this many real seconds, in which the body blinks.
Sequence Player::TemporaryInvulnerability(float duration)
{
    SetIsInvulnerable(true);
    for (float passed = 0.0f; passed < duration && !IsDead();) {
        if (GameManager::Instance().gameState != GameState::Paused)
            passed += GameClock().realDelta;
        character->SetIsVisible(std::lrint(passed * 40.0f) % 2 != 0);
        disguise->BreakDisguise();
        co_await NextFrame();
    }
    if (IsDead())
        co_return; // Die has already decided whether the body is visible
    character->SetIsVisible(true);
    character->SetMeleeDiscs(_hasDiscs);
    co_await BecomeVulnerable();
}

Sequence Player::TemporaryIllumination(float duration)
{
    const Level* level = LevelManager::Instance().level;
    if (!level || !level->isDarkLevel)
        co_return;
    if (!IsDead() && illuminatePFX && QualityLevelSettings::IsNotLowLevel())
        illuminatePFX->Play();
    co_await Wait((0.0333f + duration) * timeScaler);
}

void Player::DisableActor()
{
    // Otherwise new discs would still appear and the ice would break, with their sounds, while the scores are
    // shown.
    StopAllSequences();
    Actor::SetIsFrozen(false);
    Actor::DisableActor();
    deathCollider->Close();
}

void Player::DisableColliders()
{
    Actor::DisableColliders();
    pickupCollider->SetEnabled(false);
    insidesCollider->SetEnabled(false);
    SetIsDisarming(false);
    shieldCollider->SetEnabled(false);
}

void Player::StopAllSoundLoops()
{
    Actor::StopAllSoundLoops();
    AudioManager::StopLooping(goldenDiscAudioLoop, true);
}
