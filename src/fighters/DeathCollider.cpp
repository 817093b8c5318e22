#include "fighters/DeathCollider.h"

#include "arena/AudioManager.h"
#include "engine/render/Particles.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "settings/QualityManager.h"

COMPONENT(DeathCollider)

void DeathCollider::OnDisabled()
{
    AudioManager::StopLooping(reviveSFXInstance, true);
}

// Nobody can be revived after a fall, after a death outside of the arena, or if they were frozen.
void DeathCollider::Open(Actor::DeathType deathType)
{
    using Type = Actor::DeathType;
    if (player->IsFrozen() || deathType == Type::fall || deathType == Type::outofbounds)
        return;
    const bool isSliced = deathType == Type::disc || deathType == Type::melee;
    const bool isBurnt = deathType == Type::fire;
    gameObject().SetLocalPosition({0.0f, isSliced ? -1.0f : isBurnt ? 1.25f : 0.0f, 0.0f});
    Start(OpenAfterDelay(isSliced || isBurnt ? 1.0f : 0.5f));
}

Sequence DeathCollider::OpenAfterDelay(float delay)
{
    co_await Wait(delay);
    Get<Collider>()->SetEnabled(true);
}

void DeathCollider::Close()
{
    StopAllSequences();
    Get<Collider>()->SetEnabled(false);
    SetReviveTimer(0.0f);
    isStartSendRevive = false;
}

void DeathCollider::AddReviveTime(Player& temp)
{
    if (reviveTimer == 0.0f) {
        clock->Show(true);
        if (QualityLevelSettings::IsNotLowLevel())
            revivingPFX->Play();
        reviveSFXInstance = AudioManager::PlayLooping("event:/combat/revive_charge", &player->gameObject());
    }
    SetReviveTimer(reviveTimer + Clock::Step);
    gettingRevivedPlayer = &temp;
    gettingRevivedThisFrame = true;
    for (const Player* either : {player.Get(), &temp})
        either->playerInput->StartVibration(reviveTimer / Actor::reviveDuration, 0.1f);
}

// Whether `mate` is reviving the player now. Several teammates can do it together.
bool DeathCollider::IsHelpedBy(const Player& mate) const
{
    return gettingRevivedThisFrame &&
           Physics::Between(*Get<Collider>(), *mate.physicsCollider).distance < 0.0f;
}

void DeathCollider::RunRevive()
{
    if (std::exchange(gettingRevivedThisFrame, false)) {
        if (reviveTimer < Actor::reviveDuration)
            return;
        if (!ServerConfig::ins.mRemoteMode) {
            player->Revive();
        } else if (player->IsControlledHere() && !isStartSendRevive) {
            isStartSendRevive = true;
            player->SendBrocastMsg(Action::Rivive{ToVec3(RevivePosition(), Position().z)});
        }
    } else if (reviveTimer > 0.0f) {
        revivingPFX->Stop();
        SetReviveTimer(std::max(reviveTimer - 4.0f * Clock::Step, 0.0f));
    }
}

void DeathCollider::SetReviveTimer(float seconds)
{
    reviveTimer = seconds;
    const float share = seconds / Actor::reviveDuration;
    clock->SetShare(share);
    reviveSFXInstance.SetParameter("retrieveCharge", share);
    if (seconds > 0.0f)
        return;
    clock->Show(false);
    revivingPFX->Stop();
    AudioManager::StopLooping(reviveSFXInstance, true);
}

void DeathCollider::ShowRevival()
{
    revivingPFX->SetShapeAngle(30.0f);
    revivingPFX->Emit(15);
    revivingPFX->SetShapeAngle(0.0f);
}

// Returns where a revived player appears: at the body, or with the teammate if there is no floor at the body.
Vec2 DeathCollider::RevivePosition() const
{
    if (!player->IsPositionTouchingHazard(Position2D(), 0))
        return Position2D();
    return gettingRevivedPlayer ? gettingRevivedPlayer->Position2D() : player->Position2D();
}
