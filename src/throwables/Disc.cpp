#include "throwables/Disc.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Easing.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/Player.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Grenade.h"

COMPONENT(Disc)

namespace {

void Show(const Ref<GameObject>& part, bool shown)
{
    if (part)
        part->SetActive(shown);
}

bool PlaysWithoutGamepad(const Player* player)
{
    LocalController* controller =
        player && player->playerInput ? player->playerInput->localController.Get() : nullptr;
    InputPlayer* input = controller ? controller->inputPlayer() : nullptr;
    return input && input->pads.empty();
}

} // namespace

Player* Disc::DiscOwner() const
{
    return As<Player>(owner.Get());
}
bool Disc::IsAnExplosive() const
{
    return HasPower(Powerups::ExplosiveDisc) && !HasPower(Powerups::MultiDisc);
}

float Disc::Recall() const
{
    Player* player = DiscOwner();
    return player ? player->retrieveCharge : 0.0f;
}

float Disc::ShownRecall() const
{
    const Player* player = DiscOwner();
    if (!isRemote || !player)
        return Recall();
    // No message ends a recall after a death or the round, or while the owner's client is absent.
    const bool isUpToDate = GameManager::IsPlaying() && !player->IsDead() && !player->isFocus;
    return isUpToDate ? report.recall : 0.0f;
}

bool Disc::IsOwnerDead() const
{
    return !owner || owner->IsDead();
}

void Disc::OnEnabled()
{
    Projectile::OnEnabled();
    static_cast<DiscUse&>(*this) = {};
    returnStrength = throwSpeed;
    bounciness = 0.8f;
    throwDuration = 0.45f;
    for (auto* effect : {&retrievePFX, &controlledPFX, &controlledBoundaryPFX})
        Show(*effect, false);
}

void Disc::OnDisabled()
{
    for (SoundInstance* loop : {&retrieveLoop, &telekinesisLoop, &iceLoop})
        AudioManager::StopLooping(*loop, true);
    ShowLying(false); // otherwise it would be flat at first when it is reused
    if (discAnimator)
        discAnimator->SetBool("IsFloating", false);
}

void Disc::Init(Launch launch)
{
    auto [isDropped, isMini, isGolden] = launch;
    isMiniDisc = isMini;
    if (discAnimator)
        discAnimator->gameObject().SetLocalScale(Vec3(isMini ? 0.7f : 1.0f));
    SetIsGoldenDisc(isGolden);
    if (Camera3D* camera = Camera3D::Find())
        camera->AddCameraTarget(gameObject(),
                                isGolden                            ? 1.5f
                                : HasPower(Powerups::ExplosiveDisc) ? 1.0f
                                                                    : 0.66f,
                                0.25f);

    Projectile::Init(isDropped);
    if (Player* player = DiscOwner()) {
        AddTrail();
        if (isGolden)
            player->thrownGoldenDisc = this;
        else
            player->thrownDiscs.emplace_back(this);
    }
    if (isGolden || DiscOwner())
        projectileColor = OwnColor();
    SetDiscColors(isGolden || DiscOwner() ? projectileColor : discColorPublic, false);
    Show(goldenDiscSpawnPFX, isGolden && isDropped);
    TogglePFXDiscSpin(false);

    // Projectile::Init has started it already. This second start adds the owner's velocity, and raises the
    // speed limit once more.
    if (isDropped) {
        StartDropped();
    } else {
        if (IsAnExplosive())
            canReturn = canBePickedUp = canCollideWithOwner = false;
        if (SettingsManager::Instance().MatchSettings.homingEnabled)
            canHome = true;
        StartThrow(false, !isMiniDisc);
    }
    // A pooled disc still has the position of its last flight, which must not count as movement.
    report = {Position(), movement};
    CheckForSquishing(0);
    collisionsThisFrame.clear();
    TogglePFXDiscSpin(true);
    if (!isMiniDisc && grenadeInstance)
        grenadeInstance->gameObject().SetActive(false);
}

void Disc::StartThrow(bool reset, bool inheritOwnerVelocity)
{
    movement = Movement::Throwing;
    gameObject().SetLayer(Layers::Projectile); // its owner may have hit it off the floor
    throwTimer = orbitTimer = 0.0f;
    orbitIsCharged = false;
    throwStrength = throwSpeed * (1.0f + aimPower);
    // Without a gamepad the player needs more help: keys only aim in eight directions.
    homingRadius = PlaysWithoutGamepad(DiscOwner()) ? 11.0f : 7.0f;
    throwDuration = 0.45f;
    controlledFactor = 0.0f;
    if (!reset) {
        speedLimit += 0.5f * aimPower * speedLimit;
        throwDuration = 0.45f - 0.15f * aimPower;
        homingRadius *= 1.0f + aimPower;
    }
    if (isMiniDisc)
        throwDuration = HasPower(Powerups::ExplosiveDisc) ? 0.06756f : 0.3378f;
    velocity = velocityStored = Force(throwDirection * throwStrength) * 9.0f * timeScaler;
    if (inheritOwnerVelocity && owner)
        velocity += owner->velocity;

    Player* player = DiscOwner();
    if (player && HasPower(Powerups::ControlledDisc) && player->playerInput)
        player->playerInput->ConsiderShowingControlledDiscHint(this);
    if (timeScaler != 1.0f) {
        timeScalerCooldown = timeScalerDuration;
        CheckForCollisionsAtCurrentLocation();
    }
}

void Disc::StartReturning()
{
    canCollideWithOwner = true;
    movement = Movement::Returning;
    returnTimer = 0.0f;
}

void Disc::EndThrow()
{
    if (IsAnExplosive()) {
        StartFreeform(0.0f, false);
        return;
    }
    if (HasPower(Powerups::MultiDisc)) {
        MultiDiscBurst();
        return;
    }
    if (canReturn)
        StartReturning();
    else
        StartFreeform(0.0f, false);
    throwStrength = 0.0f;
    throwTimer = throwDuration;
}

void Disc::StartDropped()
{
    Projectile::StartDropped();
    canBeControlled = false;
    aimPower = spinAngle = 0.0f;
    TogglePFXDiscSpin(false);
    FrameWithCamera(0.75f, 2.0f);
}

void Disc::FrameWithCamera(float influence, float duration)
{
    Camera3D* camera = Camera3D::Find();
    if (!camera)
        return;
    if (influence > 0.0f)
        camera->SetCameraTargetInfluence(gameObject(), influence, duration);
    else
        camera->RemoveCameraTarget(gameObject(), duration);
}

void Disc::StartFreeform(float speedBoost, bool stayDropped)
{
    Projectile::StartFreeform(speedBoost, stayDropped);
    Player* player = DiscOwner();
    if (player) {
        if (player->playerInput)
            player->playerInput->ConsiderHidingControlledDiscHint();
        if (player->HasDiscs() == 0)
            player->SetIsDisarmed(true);
    }
    if (isGoldenDisc && player && !isRemote) { // the owner of a copy gets a message instead
        if (player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsThrown) {
            player->SetHasGoldenDisc(Player::HoldingGoldenDisc::IsDropped);
            SendGoldenLoss(*player);
        }
        player->thrownGoldenDisc = nullptr;
        owner = nullptr;
    }
    if (isMiniDisc)
        SetDiscColors(projectileColor, true);
}

void Disc::Bounce(Vec2 collisionVelocity, Vec2 collisionNormal)
{
    Projectile::Bounce(collisionVelocity, collisionNormal);
    // A disc that hits something on the way back to its owner stops returning.
    if (movement == Movement::Returning && glm::dot(returnDirection, Normalized(collisionVelocity)) > 0.01f)
        StartFreeform(0.0f, false);
    isSpinning = false;
    controlledFactor = 0.0f;
    if (float recall = Recall(); recall > 0.0f) {
        float share = movement == Movement::Dropped ? 0.33f : 0.66f;
        velocity -= Force(returnDirection * returnStrength * Easing::QuartOut(recall) * share) * timeScaler;
    }
}

void Disc::OnFrame()
{
    stateTicks.OnFrame();
    Projectile::OnFrame();
    if (movement == Movement::Returning && owner && owner->IsDead()) {
        StartFreeform(-10.0f, false);
        canBeControlled = false;
    }
    bool isFlying = movement == Movement::Throwing || movement == Movement::Returning;
    if (isFlying && canBeControlled && HasPower(Powerups::ControlledDisc) && Recall() > 0.0f) {
        movement = Movement::Controlled;
        aimPower = 0.0f;
        SetDiscColors(isGoldenDisc ? ColorManager::Instance().goldenDiscColor : projectileColor, false);
    }
    CompensateSlowMotion();
    ShowSpin();
    ShowLying(movement == Movement::Dropped && !isGoldenDisc);
    ShowFloating();
    ChargeOrbit();
    ReleaseFromSquish();
    if (movement == Movement::Dropped && grenadeInstance && grenadeInstance->gameObject().IsSelfActive())
        canBePickedUp = false;
    if (isGoldenDisc) {
        Ref<Disc> alive = this;
        WatchGoldenDisc();
        if (!alive)
            return;
    }
    ShowRecall();
}

void Disc::CompensateSlowMotion()
{
    timeScaler = 1.0f;
    Player* player = DiscOwner();
    if (!player || !player->HasPowerup(Powerups::TimeImmune) || timeScalerCooldown <= 0.0f)
        return;
    timeScalerCooldown -= GameClock().delta;
    float scale = GameClock().Scale();
    timeScaler = Lerp(1.0f, scale > 0.0f ? 1.0f / scale : 1.0f, timeScalerCooldown / timeScalerDuration);
}

void Disc::ChargeOrbit()
{
    bool isNear =
        movement == Movement::Returning && owner && glm::distance(owner->Position2D(), Position2D()) < 10.0f;
    if (!isNear) {
        orbitIsCharged = false;
        orbitTimer = 0.0f;
        return;
    }
    if (orbitIsCharged)
        return;
    orbitTimer += GameClock().delta * timeScaler;
    if (orbitTimer <= orbitDuration)
        return;
    orbitIsCharged = true;
    aimPower = 1.0f;
    SetDiscColors(OwnColor(), false);
    if (discTrail) {
        Color colour = owner->CharacterColor();
        discTrail->SetStartColor(colour.WithAlpha(std::max(colour.a - 0.3f, 0.0f)));
    }
}

void Disc::ReleaseFromSquish()
{
    if (movement != Movement::Squished || FollowsSender())
        return;
    std::array<Collider*, 16> found;
    for (Collider* above :
         Physics::InCircle(Position2D(), projectileColliderRadius, obstacleLayer, found, &gameObject()))
        if (above->gameObject().Is(Tags::MovingObstacle))
            return;
    movement = Movement::Dropped;
    aimPower = 0.0f;
    canBeControlled = orbitIsCharged = false;
    TogglePFXDiscSpin(false);
    canCollideWithOwner = true;
}

void Disc::OnStep()
{
    if (!GameManager::IsPlaying())
        return;
    bool isPressingOut = false;
    switch (movement) {
    case Movement::Throwing:
        ApplyHoming();
        break;
    case Movement::Returning:
        UpdateReturning();
        break;
    case Movement::Free:
        velocity += Force(CalculateFreeform()) * timeScaler;
        if (glm::length(velocity) < 10.0f * timeScaler && !FollowsSender()) {
            FreeChangeToDrop();
            SendStopped();
        }
        break;
    case Movement::Dropped:
        UpdateDropped();
        break;
    case Movement::Controlled:
        if (Player* player = DiscOwner()) {
            velocity += Force(CalculateControlled()) * timeScaler;
            isPressingOut = KeepOnLeash();
            player->metadata.TimeControllingDisc += Clock::Step;
        }
        break;
    case Movement::Squished:
        break;
    }
    if (!gameObject().IsActive())
        return; // it has left the level and was removed
    Show(controlledBoundaryPFX, isPressingOut);
    if (isSpinning)
        ApplySpin();
    if (movement != Movement::Squished && movement != Movement::Controlled && !wasJustDeflected &&
        Recall() > 0.0f)
        velocity += Force(CalculateRetrieve()) * timeScaler;
    UpdateFireAndIce();
    Projectile::OnStep();
    if (stateTicks.TakeIfDue() && gameObject().IsActive())
        isRemote ? DropIfSenderSilent() : SendBrocastThrowStateMsg();
}
