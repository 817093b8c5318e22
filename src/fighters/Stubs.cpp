// Declared for others and still to be written.
#include "engine/data/NotBuiltYet.h"
#include "fighters/Actor.h"
#include "fighters/characters/Character.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Charger.h"
#include "fighters/ContactVolumes.h"
#include "fighters/Emoji.h"
#include "fighters/Enemy.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void Actor::OnEnabled()
{
    NotBuiltYet();
}
void Actor::OnStart()
{
    NotBuiltYet();
}
void Actor::OnStep()
{
    NotBuiltYet();
}
void Actor::OnFrame()
{
    NotBuiltYet();
}
void Actor::OnDisabled()
{
    NotBuiltYet();
}
void Actor::Init()
{
    NotBuiltYet();
}
void Actor::DisableActor()
{
    NotBuiltYet();
}
void Actor::Evaporate()
{
    NotBuiltYet();
}
bool Actor::IsNeedSend() const
{
    NotBuiltYet();
    return {};
}
bool Actor::IsBotNeedSend() const
{
    NotBuiltYet();
    return {};
}
void Actor::SetIsStunned(bool value)
{
    NotBuiltYet();
}
void Actor::SetIsDashing(bool value)
{
    NotBuiltYet();
}
void Actor::SetIsAiming(bool value)
{
    NotBuiltYet();
}
void Actor::SetIsAttacking(bool value)
{
    NotBuiltYet();
}
void Actor::SetIsSlimed(bool value)
{
    NotBuiltYet();
}
void Actor::SetIsFrozen(bool value)
{
    NotBuiltYet();
}
void Actor::SetIsOnWetFloor(bool value)
{
    NotBuiltYet();
}
void Actor::ApplyForces()
{
    NotBuiltYet();
}
void Actor::MoveActor()
{
    NotBuiltYet();
}
Vec2 Actor::CheckForCollisions(Vec2 move)
{
    NotBuiltYet();
    return {};
}
Vec2 Actor::CollideWithObstacles(Vec2 move, int recursionDepth)
{
    NotBuiltYet();
    return {};
}
void Actor::PenetrateActors()
{
    NotBuiltYet();
}
Vec2 Actor::CalculateWalk()
{
    NotBuiltYet();
    return {};
}
float Actor::GetMoveSpeed()
{
    NotBuiltYet();
    return {};
}
void Actor::StartPushback(Vec2 direction, float duration, float stunDuration, bool force)
{
    NotBuiltYet();
}
Vec2 Actor::CalculatePushback()
{
    NotBuiltYet();
    return {};
}
void Actor::RotateSmoothlyTo(Vec2 direction)
{
    NotBuiltYet();
}
void Actor::RotateSnapTo(Vec2 direction)
{
    NotBuiltYet();
}
void Actor::setLastInputMove(Vec2 v)
{
    NotBuiltYet();
}
void Actor::setPlayerPosition(Vec3 v)
{
    NotBuiltYet();
}
void Actor::setForcePosition(Vec3 v)
{
    NotBuiltYet();
}
void Actor::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    NotBuiltYet();
}
void Actor::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void Actor::OnTriggerStay(Collider& collider)
{
    NotBuiltYet();
}
void Actor::OnTriggerExit(Collider& collider)
{
    NotBuiltYet();
}
void Actor::CheckForSquishing(int recursionDepth)
{
    NotBuiltYet();
}
Sequence Actor::EnableTeleportalCollisionAfterFrames(int frames)
{
    NotBuiltYet();
    co_return;
}
bool Actor::IsPositionOverHazard(Vec2 position) const
{
    NotBuiltYet();
    return {};
}
bool Actor::IsPositionTouchingHazard(Vec2 position, int minContactPoints) const
{
    NotBuiltYet();
    return {};
}
bool Actor::ActorWillMoveIntoHazard() const
{
    NotBuiltYet();
    return {};
}
bool Actor::IsInLineOfSight(Vec3 targetPos) const
{
    NotBuiltYet();
    return {};
}
bool Actor::IsOnCamera() const
{
    NotBuiltYet();
    return {};
}
bool Actor::IsPointOnMovingFloor(Vec2 position, MovingFloor*& found) const
{
    NotBuiltYet();
    return {};
}
bool Actor::Dash(Vec2 dir, bool use)
{
    NotBuiltYet();
    return {};
}
Vec2 Actor::CalculateDash()
{
    NotBuiltYet();
    return {};
}
void Actor::StopDash(bool rechargeDash, bool reduceVelocity)
{
    NotBuiltYet();
}
void Actor::StopDashOnHazards()
{
    NotBuiltYet();
}
void Actor::CooldownDash()
{
    NotBuiltYet();
}
void Actor::ReverseDash()
{
    NotBuiltYet();
}
bool Actor::IsDashSafe(Vec2 dashDirection, bool andNoObstaclesInTheWay, bool allowOutOfBounds,
                       bool allowHazardInFrontOfEndPoint, bool debugGizmos)
{
    NotBuiltYet();
    return {};
}
bool Actor::IsDashSafeFromPosition(Vec2 startingPosition, Vec2 dashDirection, bool andNoObstaclesInTheWay,
                                   bool allowOutOfBounds, bool allowHazardInFrontOfEndPoint, bool debugGizmos)
{
    NotBuiltYet();
    return {};
}
void Actor::Aim(bool force, float tempAimTimer)
{
    NotBuiltYet();
}
void Actor::StopAiming()
{
    NotBuiltYet();
}
bool Actor::Attack(bool force)
{
    NotBuiltYet();
    return {};
}
void Actor::InterruptAttack()
{
    NotBuiltYet();
}
Sequence Actor::InterruptAttackDelayed()
{
    NotBuiltYet();
    co_return;
}
void Actor::CooldownAttack()
{
    NotBuiltYet();
}
Vec2 Actor::CalculateLunge()
{
    NotBuiltYet();
    return {};
}
void Actor::StopLunge(bool reduceVelocity)
{
    NotBuiltYet();
}
void Actor::StopLungeOnHazards()
{
    NotBuiltYet();
}
bool Actor::IsLungeSafe(Vec2 attackDirection) const
{
    NotBuiltYet();
    return {};
}
void Actor::OnDamageColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Actor::OnDamageColliderStay(Collider& collider)
{
    NotBuiltYet();
}
void Actor::OnMeleeColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Actor::DeflectCollider(Collider& col, int physicsFrameDelay)
{
    NotBuiltYet();
}
void Actor::DeflectColliderImmediately(Collider& col, int physicsFrameDelay)
{
    NotBuiltYet();
}
bool Actor::IsDeflecting(const Collider& collider) const
{
    NotBuiltYet();
    return {};
}
void Actor::CreateImpactLine(Vec3 location)
{
    NotBuiltYet();
}
void Actor::GetStunned(Vec3 disarmDirection, float stunDuration)
{
    NotBuiltYet();
}
void Actor::GetDisarmed(Vec3 disarmDirection)
{
    NotBuiltYet();
}
float Actor::GetDisarmedStunDuration()
{
    NotBuiltYet();
    return {};
}
void Actor::CooldownStun()
{
    NotBuiltYet();
}
void Actor::CooldownShowOff()
{
    NotBuiltYet();
}
void Actor::SetKiller(Actor* newKiller, KillerType type, float duration)
{
    NotBuiltYet();
}
void Actor::RunKillerTimer()
{
    NotBuiltYet();
}
Sequence Actor::TemporaryInvulnerability(float duration)
{
    NotBuiltYet();
    co_return;
}
void Actor::ToggleFire(bool onFire, bool extinguishPFX, bool force)
{
    NotBuiltYet();
}
void Actor::Freeze()
{
    NotBuiltYet();
}
void Actor::Unfreeze()
{
    NotBuiltYet();
}
void Actor::ChipOutOfFrozen()
{
    NotBuiltYet();
}
void Actor::FallInHazard()
{
    NotBuiltYet();
}
void Actor::GetSquished()
{
    NotBuiltYet();
}
void Actor::GetExploded()
{
    NotBuiltYet();
}
void Actor::PrintSplatDecalsOnFloor()
{
    NotBuiltYet();
}
void Actor::Die(DeathType deathType)
{
    NotBuiltYet();
}
void Actor::DisableColliders()
{
    NotBuiltYet();
}
void Actor::StartFall()
{
    NotBuiltYet();
}
void Actor::FallSaved(bool force)
{
    NotBuiltYet();
}
Sequence Actor::StartFallAfterDeath()
{
    NotBuiltYet();
    co_return;
}
void Actor::NotifyPlantsOfDeath()
{
    NotBuiltYet();
}
void Actor::StopAllSoundLoops()
{
    NotBuiltYet();
}
void Actor::EmitFootstep(int quantity, float scale, bool withSound)
{
    NotBuiltYet();
}
void Actor::EmitSlidingPFX()
{
    NotBuiltYet();
}
void Actor::UpdateDustTrailColor()
{
    NotBuiltYet();
}
void Actor::TiltActorTowardsCamera()
{
    NotBuiltYet();
}
Color Actor::CharacterColor() const
{
    NotBuiltYet();
    return {};
}
void Actor::setPlayerTeam(bool isVisible)
{
    NotBuiltYet();
}
void Actor::ShowEmoji(int index)
{
    NotBuiltYet();
}
void Actor::SendEmoji(int index)
{
    NotBuiltYet();
}
void Actor::StopEmoji()
{
    NotBuiltYet();
}
void Actor::SendBrocastMsg(BrocastType typeId)
{
    NotBuiltYet();
}
void Actor::SendBrocastOperationMsg(BrocastType typeId, Vec2 dir)
{
    NotBuiltYet();
}
void Actor::SendBrocastThrowOperationMsg(Vec2 throwDir, Vec2 discPos, float power, int discId)
{
    NotBuiltYet();
}
void Actor::SendBrocastThrowStateMsg(BrocastType typeId, int discId, bool isMiniDisc, int state, Vec3 pos)
{
    NotBuiltYet();
}
void Actor::SendBrocastThrowGetPickedUpMsg(BrocastType typeId, int pickType, int discId, bool isMiniDisc,
                                           int state, Vec3 pos)
{
    NotBuiltYet();
}
void Actor::SendThrowTeleportal(int discId, int TeleportalId)
{
    NotBuiltYet();
}
void Actor::sendShieldState(int typeId)
{
    NotBuiltYet();
}
void Actor::SendPlayerStatus(Vec2 move)
{
    NotBuiltYet();
}
void Actor::StandStillOrWalk()
{
    NotBuiltYet();
}
bool Actor::IsObstacleBetween(const Collider& other) const
{
    NotBuiltYet();
    return {};
}
void Actor::CutAttackShort()
{
    NotBuiltYet();
}
void Actor::SetAimMarkerColor(Color colour)
{
    NotBuiltYet();
}
Sequence Actor::AllowCollisionAfterDelay(Ref<Collider> col, int physicsFrameDelay)
{
    NotBuiltYet();
    co_return;
}
Sequence Actor::ShowEmojiBubble(int index)
{
    NotBuiltYet();
    co_return;
}
void Actor::CheckForPit()
{
    NotBuiltYet();
}
void Actor::FeelWetFloor()
{
    NotBuiltYet();
}
void Actor::FeelFireCells()
{
    NotBuiltYet();
}
bool Actor::FeelIceCells()
{
    NotBuiltYet();
    return {};
}
void Actor::RunFall()
{
    NotBuiltYet();
}
void Actor::Burn()
{
    NotBuiltYet();
}
void Actor::RunFreeze()
{
    NotBuiltYet();
}
void Actor::BurnOut()
{
    NotBuiltYet();
}
Charger::Charger()
{
    NotBuiltYet();
}
void Charger::OnEnabled()
{
    NotBuiltYet();
}
void Charger::OnFrame()
{
    NotBuiltYet();
}
void Charger::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    NotBuiltYet();
}
void Charger::StartPushback(Vec2 direction, float duration, float stunDuration, bool force)
{
    NotBuiltYet();
}
void Charger::InterruptAttack()
{
    NotBuiltYet();
}
void Charger::InterruptAttackAnimation()
{
    NotBuiltYet();
}
Vec2 Charger::CalculateLunge()
{
    NotBuiltYet();
    return {};
}
void Charger::Aim(bool force, float tempAimTimer)
{
    NotBuiltYet();
}
bool Charger::Attack(bool force)
{
    NotBuiltYet();
    return {};
}
void DamageCollider::OnStart()
{
    NotBuiltYet();
}
void DamageCollider::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void DamageCollider::OnTriggerStay(Collider& collider)
{
    NotBuiltYet();
}
Actor* DamageCollider::Owner() const
{
    NotBuiltYet();
    return {};
}
void MeleeCollider::OnStart()
{
    NotBuiltYet();
}
void MeleeCollider::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void ShieldCollider::OnStart()
{
    NotBuiltYet();
}
void ShieldCollider::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void ShieldCollider::OnTriggerStay(Collider& collider)
{
    NotBuiltYet();
}
void PickupCollider::OnStart()
{
    NotBuiltYet();
}
void PickupCollider::OnStep()
{
    NotBuiltYet();
}
void PickupCollider::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void PickupCollider::OnTriggerStay(Collider& collider)
{
    NotBuiltYet();
}
void DisarmCollider::OnStart()
{
    NotBuiltYet();
}
void DisarmCollider::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void InsidesCollider::OnStart()
{
    NotBuiltYet();
}
void InsidesCollider::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void InsidesCollider::OnTriggerExit(Collider& collider)
{
    NotBuiltYet();
}
void DramaCollider::OnStart()
{
    NotBuiltYet();
}
void SendEmoji::Init()
{
    NotBuiltYet();
}
void SendEmoji::OnTouchDown(const Touch&)
{
    NotBuiltYet();
}
void SendEmoji::OnTouchUp(const Touch&)
{
    NotBuiltYet();
}
void ChoiseEmotion::OnEnabled()
{
    NotBuiltYet();
}
void ChoiseEmotion::OnTouchEnter(const Touch&)
{
    NotBuiltYet();
}
void ChoiseEmotion::OnTouchLeave(const Touch&)
{
    NotBuiltYet();
}
void PlayerEmoji::OnStart()
{
    NotBuiltYet();
}
void PlayerEmoji::OnLateFrame()
{
    NotBuiltYet();
}
void PlayerEmoji::PlaySound(int index)
{
    NotBuiltYet();
}
void Enemy::SetIsStunned(bool value)
{
    NotBuiltYet();
}
void Player::OnEnabled()
{
    NotBuiltYet();
}
void Player::OnStart()
{
    NotBuiltYet();
}
void Player::OnStep()
{
    NotBuiltYet();
}
void Player::OnFrame()
{
    NotBuiltYet();
}
void Player::SetupCharacter(Character& setCharacter)
{
    NotBuiltYet();
}
void Player::Init(int startDiscs, bool resetPowerups, bool respawn, bool spawnNewDisc)
{
    NotBuiltYet();
}
void Player::SetAppearanceColors(Color targetColor)
{
    NotBuiltYet();
}
void Player::RespawnDisc(float waitTime, int numDiscs)
{
    NotBuiltYet();
}
Sequence Player::SpawnIn(bool temporaryInvulnerability)
{
    NotBuiltYet();
    co_return;
}
void Player::GetReady()
{
    NotBuiltYet();
}
void Player::Go()
{
    NotBuiltYet();
}
void Player::InitLeaderIcon()
{
    NotBuiltYet();
}
void Player::Revive(bool force, Vec3 pos)
{
    NotBuiltYet();
}
void Player::DropInAI()
{
    NotBuiltYet();
}
void Player::DropInPlayer()
{
    NotBuiltYet();
}
void Player::WinMatch()
{
    NotBuiltYet();
}
Sequence Player::TemporaryInvulnerability(float duration)
{
    NotBuiltYet();
    co_return;
}
Sequence Player::EnableDeathColliderAfterDelay(float delay)
{
    NotBuiltYet();
    co_return;
}
void Player::DisableActor()
{
    NotBuiltYet();
}
void Player::DisableColliders()
{
    NotBuiltYet();
}
void Player::StopAllSoundLoops()
{
    NotBuiltYet();
}
Sequence Player::TemporaryIllumination(float duration)
{
    NotBuiltYet();
    co_return;
}
void Player::SetIsHidden(bool value)
{
    NotBuiltYet();
}
void Player::SetIsAttacking(bool value)
{
    NotBuiltYet();
}
void Player::SetIsSlimed(bool value)
{
    NotBuiltYet();
}
void Player::SetIsFrozen(bool value)
{
    NotBuiltYet();
}
void Player::setFrozen(bool tempFrozen)
{
    NotBuiltYet();
}
void Player::SetIsDisarming(bool value)
{
    NotBuiltYet();
}
void Player::SetHasDiscs(int value)
{
    NotBuiltYet();
}
void Player::SetIsDisarmed(bool value)
{
    NotBuiltYet();
}
void Player::SetIsShielded(bool value)
{
    NotBuiltYet();
}
void Player::setFocus()
{
    NotBuiltYet();
}
void Player::SetHasJustSwappedDiscs(bool value)
{
    NotBuiltYet();
}
void Player::SetHasGoldenDisc(HoldingGoldenDisc value)
{
    NotBuiltYet();
}
void Player::ToggleGoldenDiscPFX()
{
    NotBuiltYet();
}
void Player::SetIsDisguised(bool value)
{
    NotBuiltYet();
}
void Player::SetIsInTheShadows(bool value)
{
    NotBuiltYet();
}
Vec2 Player::CalculateWalk()
{
    NotBuiltYet();
    return {};
}
float Player::GetMoveSpeed()
{
    NotBuiltYet();
    return {};
}
void Player::CheckIfPlayerIsInBounds()
{
    NotBuiltYet();
}
void Player::StartOutOfBoundsEffect()
{
    NotBuiltYet();
}
void Player::StopOutOfBoundsEffect()
{
    NotBuiltYet();
}
void Player::RunReverseInputsTimer()
{
    NotBuiltYet();
}
void Player::RunGoldenDiscTimer()
{
    NotBuiltYet();
}
void Player::StopRetrieve()
{
    NotBuiltYet();
}
void Player::CollectPowerup(Powerup& powerup)
{
    NotBuiltYet();
}
void Player::StartPowerup(PowerupType newPowerup)
{
    NotBuiltYet();
}
PowerupType Player::RandomPowerUp()
{
    NotBuiltYet();
    return {};
}
void Player::SendSelectPower(PowerupType power)
{
    NotBuiltYet();
}
void Player::ReporterSkillObtain(PowerupType newPowerup)
{
    NotBuiltYet();
}
void Player::ReporterSkillTrigger(PowerupType newPowerup)
{
    NotBuiltYet();
}
void Player::StartReverseInputsTimer(float duration)
{
    NotBuiltYet();
}
bool Player::IsPlayerElligibleForAutobalanceShield() const
{
    NotBuiltYet();
    return {};
}
void Player::StartShield(bool goldenShield)
{
    NotBuiltYet();
}
void Player::StopShield()
{
    NotBuiltYet();
}
void Player::ClearPowerups()
{
    NotBuiltYet();
}
void Player::StopTemporaryPowerups()
{
    NotBuiltYet();
}
int Player::setDisguised(bool isDisguised, int id)
{
    NotBuiltYet();
    return {};
}
void Player::BreakDisguise()
{
    NotBuiltYet();
}
void Player::JiggleDisguise()
{
    NotBuiltYet();
}
void Player::ToggleFire(bool onFire, bool extinguishPFX, bool force)
{
    NotBuiltYet();
}
void Player::Freeze()
{
    NotBuiltYet();
}
void Player::Unfreeze()
{
    NotBuiltYet();
}
void Player::Die(DeathType deathType)
{
    NotBuiltYet();
}
void Player::RunKillerTimer()
{
    NotBuiltYet();
}
void Player::StartFall()
{
    NotBuiltYet();
}
void Player::FallSaved(bool force)
{
    NotBuiltYet();
}
void Player::RecordKill()
{
    NotBuiltYet();
}
bool Player::ThrowDisc(Vec2 discPos, bool use, float discPower, int discId)
{
    NotBuiltYet();
    return {};
}
void Player::TriggerDisc()
{
    NotBuiltYet();
}
void Player::PickUpDisc(Collider* collider, bool force, int pickType)
{
    NotBuiltYet();
}
void Player::PickUpMiniDisc(Collider& disc, bool force)
{
    NotBuiltYet();
}
void Player::CheckNumMiniDiscs()
{
    NotBuiltYet();
}
void Player::DropDisc(Vec3 dropDirection, bool dropAllDiscs, int dropId, Vec3 disarmDirection)
{
    NotBuiltYet();
}
void Player::ServerDropDisc(int id, Vec3 dropDirection, Vec3 position, bool isGoldenDisc)
{
    NotBuiltYet();
}
void Player::SwapDiscsWithOtherPlayer(Player& otherPlayer)
{
    NotBuiltYet();
}
void Player::OnPickupColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnPickupColliderStay(Collider& hit)
{
    NotBuiltYet();
}
Sequence Player::RespawnDiscRoutine(float waitTime, int numDiscs)
{
    NotBuiltYet();
    co_return;
}
Sequence Player::JustSwappedDiscsTimer(float duration)
{
    NotBuiltYet();
    co_return;
}
bool Player::Dash(Vec2 dir, bool use)
{
    NotBuiltYet();
    return {};
}
Vec2 Player::CalculateDash()
{
    NotBuiltYet();
    return {};
}
void Player::StopDashOnHazards()
{
    NotBuiltYet();
}
void Player::CheckForSquishing(int recursionDepth)
{
    NotBuiltYet();
}
bool Player::Teleport()
{
    NotBuiltYet();
    return {};
}
void Player::TeleportServer(Disc& disc)
{
    NotBuiltYet();
}
bool Player::IsItSafeToTeleport() const
{
    NotBuiltYet();
    return {};
}
void Player::Aim(bool force, float tempAimTimer)
{
    NotBuiltYet();
}
void Player::StopAiming()
{
    NotBuiltYet();
}
void Player::CollisionEnter2D(Vec2 normal, Collider& collider)
{
    NotBuiltYet();
}
void Player::OnTriggerEnter(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnTriggerStay(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnTriggerExit(Collider& collider)
{
    NotBuiltYet();
}
void Player::StartPushback(Vec2 direction, float duration, float stunDuration, bool force)
{
    NotBuiltYet();
}
void Player::CooldownStun()
{
    NotBuiltYet();
}
bool Player::Attack(bool force)
{
    NotBuiltYet();
    return {};
}
void Player::CooldownAttack()
{
    NotBuiltYet();
}
void Player::InterruptAttack()
{
    NotBuiltYet();
}
void Player::GetNotifiedOfSuccessfulMeleeKill()
{
    NotBuiltYet();
}
void Player::GetDisarmed(Vec3 disarmDirection)
{
    NotBuiltYet();
}
float Player::GetDisarmedStunDuration()
{
    NotBuiltYet();
    return {};
}
void Player::GetStunned(Vec3 disarmDirection, float stunDuration)
{
    NotBuiltYet();
}
void Player::OnDamageColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnDamageColliderStay(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnMeleeColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnDisarmColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnShieldColliderTriggered(Collider& collider)
{
    NotBuiltYet();
}
void Player::OnShieldColliderStay(Collider& collider)
{
    NotBuiltYet();
}
void Player::ShieldTakesDamage(bool force)
{
    NotBuiltYet();
}
Sequence Player::ShieldTakesDamageDelayed(float delay)
{
    NotBuiltYet();
    co_return;
}
void Player::FlipSwitch(Collider& collider)
{
    NotBuiltYet();
}
void Player::StopMeleeTrail()
{
    NotBuiltYet();
}
void Player::FastForwardMeleeTrail()
{
    NotBuiltYet();
}
void Player::AddReviveTime(Player& temp)
{
    NotBuiltYet();
}
void Player::PushBackNearbyPlayersAndDiscs()
{
    NotBuiltYet();
}
void Player::PushBackNearbyPlayers()
{
    NotBuiltYet();
}
void Player::Wave()
{
    NotBuiltYet();
}
bool Player::AttemptHeroPose()
{
    NotBuiltYet();
    return {};
}
void Player::EmitSkullParticle()
{
    NotBuiltYet();
}
void PlayerMe::OnStart()
{
    NotBuiltYet();
}
void PlayerMe::OnLateFrame()
{
    NotBuiltYet();
}
void PlayerName::OnEnabled()
{
    NotBuiltYet();
}
void PlayerName::OnLateFrame()
{
    NotBuiltYet();
}
void PlayerTeam::setTeam(int teamId)
{
    NotBuiltYet();
}
void OffscreenPointer::AssignTarget(Player& target)
{
    NotBuiltYet();
}
void OffscreenPointer::OnLateFrame()
{
    NotBuiltYet();
}
void OutOfBoundsArrow::OnStart()
{
    NotBuiltYet();
}
void OutOfBoundsArrow::OnLateFrame()
{
    NotBuiltYet();
}
void OutOfBoundsArrow::Enable()
{
    NotBuiltYet();
}
void OutOfBoundsArrow::Disable()
{
    NotBuiltYet();
}
void OutOfBoundsArrow::Point()
{
    NotBuiltYet();
}
void PlayerIcon::OnEnabled()
{
    NotBuiltYet();
}
void Blink::OnFrame()
{
    NotBuiltYet();
}
void Blink::SetScale(int complete, int total)
{
    NotBuiltYet();
}
void Blink::ResetScale()
{
    NotBuiltYet();
}
void Character::InitCharacter(CharacterMode mode)
{
    NotBuiltYet();
}
void Character::Reset()
{
    NotBuiltYet();
}
void Character::OnFrame()
{
    NotBuiltYet();
}
::Color Character::Color() const
{
    NotBuiltYet();
    return {};
}
void Character::SetFacialExpression(FacialExpression expression, float duration)
{
    NotBuiltYet();
}
void Character::SetFaceSheetOffset(FacialExpression expression)
{
    NotBuiltYet();
}
void Character::SetIsVisible(bool value)
{
    NotBuiltYet();
}
void Character::SetIsSliced(bool value)
{
    NotBuiltYet();
}
void Character::SetIsBurnt(bool value)
{
    NotBuiltYet();
}
void Character::SetIsSlimed(bool value)
{
    NotBuiltYet();
}
void Character::SetIsSquished(bool value)
{
    NotBuiltYet();
}
void Character::Slice(Vec2 sliceVector)
{
    NotBuiltYet();
}
void Character::SetHat()
{
    NotBuiltYet();
}
void Character::AddHat(HatType targetHatType)
{
    NotBuiltYet();
}
void Character::RemoveCurrentHat()
{
    NotBuiltYet();
}
void Character::ShowCurrentHat()
{
    NotBuiltYet();
}
void Character::HideCurrentHat()
{
    NotBuiltYet();
}
void Character::LoseCurrentHat(Vec2 direction)
{
    NotBuiltYet();
}
void Character::BounceCurrentHat()
{
    NotBuiltYet();
}
void Character::SquashTallHat(bool squash)
{
    NotBuiltYet();
}
Vec3 Character::GetHatInstancePos() const
{
    NotBuiltYet();
    return {};
}
void Character::UpdateUIScaleAndPosition(float parentWidth, float relativeScale)
{
    NotBuiltYet();
}
float Character::GetBodyHeight() const
{
    NotBuiltYet();
    return {};
}
Vec2 Character::WorldToGUIPoint(Vec3 world)
{
    NotBuiltYet();
    return {};
}
void Character::ChooseNextFace()
{
    NotBuiltYet();
}
void CharacterPlayer::InitCharacter(CharacterMode mode)
{
    NotBuiltYet();
}
void CharacterPlayer::Reset()
{
    NotBuiltYet();
}
void CharacterPlayer::OnFrame()
{
    NotBuiltYet();
}
void CharacterPlayer::SetTeam(int newTeam)
{
    NotBuiltYet();
}
const std::string& CharacterPlayer::BodyMatNormal() const
{
    NotBuiltYet();
    static std::remove_cvref_t<const std::string&> none;
    return none;
}
::Color CharacterPlayer::DiscColor() const
{
    NotBuiltYet();
    return {};
}
void CharacterPlayer::UpdateColors()
{
    NotBuiltYet();
}
void CharacterPlayer::SetIsSliced(bool value)
{
    NotBuiltYet();
}
void CharacterPlayer::SetDangerEffect(float value)
{
    NotBuiltYet();
}
void CharacterPlayer::SetIsBurnt(bool value)
{
    NotBuiltYet();
}
void CharacterPlayer::SetIsHoldingGoldenDisc(bool value)
{
    NotBuiltYet();
}
void CharacterPlayer::SetMeleeDiscs(int numDiscs)
{
    NotBuiltYet();
}
void CharacterPlayer::SetMiniDiscs(int numGhostDiscs)
{
    NotBuiltYet();
}
void CharacterPlayer::Slice(Vec2 sliceVector)
{
    NotBuiltYet();
}
void CharacterPlayer::EvaporateSlice()
{
    NotBuiltYet();
}
void CharacterPlayer::FallInHazard()
{
    NotBuiltYet();
}
void CharacterPlayer::Faceplant()
{
    NotBuiltYet();
}
Sequence CharacterPlayer::DelayFaceplant()
{
    NotBuiltYet();
    co_return;
}
void PlayerInput::Init(HintBar* bar)
{
    NotBuiltYet();
}
void PlayerInput::StartVibration(float intensity, float duration)
{
    NotBuiltYet();
}
void PlayerInput::StopVibration()
{
    NotBuiltYet();
}
Sequence PlayerInput::ShowDashHint(float delay, bool onlyShowHintIfNeverDashed)
{
    NotBuiltYet();
    co_return;
}
void PlayerInput::ConsiderShowingTeleportHint()
{
    NotBuiltYet();
}
void PlayerInput::ConsiderHidingTeleportHint()
{
    NotBuiltYet();
}
void PlayerInput::ConsiderShowingTelekinesisHint(Disc* disc)
{
    NotBuiltYet();
}
void PlayerInput::ConsiderShowingControlledDiscHint(Disc* disc)
{
    NotBuiltYet();
}
void PlayerInput::ConsiderHidingControlledDiscHint()
{
    NotBuiltYet();
}
void PlayerInput::ConsiderShowingChipOutHint()
{
    NotBuiltYet();
}
void PlayerInput::ConsiderHidingChipOutHint()
{
    NotBuiltYet();
}
void PlayerInput::HideCurrentHint()
{
    NotBuiltYet();
}
