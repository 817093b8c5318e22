// Declared for others and still to be written.
#include "engine/data/NotBuiltYet.h"
#include "fighters/Actor.h"
#include "fighters/characters/CharacterDefault.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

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
bool Actor::IsObstacleBetween(const Collider& other) const
{
    NotBuiltYet();
    return {};
}
bool Actor::IsInFront(Vec2 position) const
{
    NotBuiltYet();
    return {};
}
void Actor::Ricochet(Vec3 at, Vec2 way, float strength)
{
    NotBuiltYet();
}
void Actor::LieBurnt()
{
    NotBuiltYet();
}
void Actor::JumpThrough(Teleportal& portal)
{
    NotBuiltYet();
}
Sequence Actor::AllowCollisionAfterDelay(Ref<Collider> col, int physicsFrameDelay)
{
    NotBuiltYet();
    co_return;
}
void Actor::GetCarriedBy(const MovingObstacle& obstacle, const Separation& gap)
{
    NotBuiltYet();
}
void Actor::GetCrushedBy(Actor* mover)
{
    NotBuiltYet();
}
void Actor::KnockObstacle(Collider& collider)
{
    NotBuiltYet();
}
void Actor::BumpInto(Actor& other, Vec2 normal)
{
    NotBuiltYet();
}
void Actor::TakeDisc(Disc& disc)
{
    NotBuiltYet();
}
void Actor::TakeSwing(Collider& collider)
{
    NotBuiltYet();
}
void Actor::TakeShove(Collider& collider)
{
    NotBuiltYet();
}
void Actor::TakeBlast(Collider& collider)
{
    NotBuiltYet();
}
void Actor::SwingAtObstacle(Collider& collider)
{
    NotBuiltYet();
}
void Actor::BlockDisc(Disc& disc, Collider& collider)
{
    NotBuiltYet();
}
void Actor::ClashWith(Collider& collider)
{
    NotBuiltYet();
}
void Actor::CutAttackShort()
{
    NotBuiltYet();
}
void Actor::KeepAimMarkerOffWalls()
{
    NotBuiltYet();
}
void Actor::SetAimMarkerAlpha(float alpha)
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
void Player::RunRevive()
{
    NotBuiltYet();
}
void Player::StopReviveCues()
{
    NotBuiltYet();
}
void Player::StartDebugPowerups()
{
    NotBuiltYet();
}
void Player::ShowInstructions()
{
    NotBuiltYet();
}
void Player::LosePowerup(PowerupType kind)
{
    NotBuiltYet();
}
int Player::ChooseDisguise() const
{
    NotBuiltYet();
    return {};
}
void Player::ShowDisguise(int id)
{
    NotBuiltYet();
}
void Player::PlaceDeathVolume(DeathType deathType)
{
    NotBuiltYet();
}
bool Player::IsGoldenInvolved() const
{
    NotBuiltYet();
    return {};
}
void Player::CreditKill(DeathType deathType, bool isLearning)
{
    NotBuiltYet();
}
void Player::ShowDeathAdvert()
{
    NotBuiltYet();
}
void Player::ScheduleRespawn(bool isLearning)
{
    NotBuiltYet();
}
void Player::LoseGoldenDisc(DeathType deathType)
{
    NotBuiltYet();
}
void Player::ShowBody(DeathType deathType)
{
    NotBuiltYet();
}
void Player::CountDeath(DeathType deathType, bool wasTimeImmune)
{
    NotBuiltYet();
}
void Player::CountKill(DeathType deathType, Player& winner)
{
    NotBuiltYet();
}
void Player::ShowOnCamera()
{
    NotBuiltYet();
}
Disc* Player::SpawnDisc(Vec3 position, Quat rotation)
{
    NotBuiltYet();
    return {};
}
void Player::ArmGrenade(Disc& disc)
{
    NotBuiltYet();
}
Vec2 Player::FindDiscSpot(Vec2 way, float reach, float wanted, float gap) const
{
    NotBuiltYet();
    return {};
}
float Player::ThrowCurve() const
{
    NotBuiltYet();
    return {};
}
void Player::ReportThrow()
{
    NotBuiltYet();
}
void Player::ChargeRecall()
{
    NotBuiltYet();
}
void Player::SwallowHeldThrow()
{
    NotBuiltYet();
}
void Player::TakeGoldenDisc(Disc& disc, int pickType)
{
    NotBuiltYet();
}
void Player::CoolDownAfterCatch()
{
    NotBuiltYet();
}
Player::Recoil Player::RecoilOf(const Disc& disc) const
{
    NotBuiltYet();
    return {};
}
Color Player::CaughtColor() const
{
    NotBuiltYet();
    return {};
}
void Player::FlashHand(bool isLeft, Color colour)
{
    NotBuiltYet();
}
void Player::LetGo(int discId, Vec2 way, Vec3 at, bool isGolden, bool isRelayed)
{
    NotBuiltYet();
}
bool Player::IsInsideWall() const
{
    NotBuiltYet();
    return {};
}
void Player::TelefragAt(Disc& target)
{
    NotBuiltYet();
}
void Player::JumpTo(Disc& target, bool takesDisc)
{
    NotBuiltYet();
}
void Player::SlowDownForDisarm()
{
    NotBuiltYet();
}
bool Player::JudgesShieldAgainst(const Actor* attacker) const
{
    NotBuiltYet();
    return {};
}
void Player::ShieldTakesDisc(Disc& disc)
{
    NotBuiltYet();
}
void Player::ShieldTakesSwing(Collider& collider)
{
    NotBuiltYet();
}
float Player::WaveStrengthAt(Vec2 point) const
{
    NotBuiltYet();
    return {};
}
void Player::PushPlayers(float strength, float duration, float stun, KillerType credit, float creditTime)
{
    NotBuiltYet();
}
void Player::ShowOff(std::string_view clip, float duration)
{
    NotBuiltYet();
}
void CharacterDefault::UpdateColors()
{
    NotBuiltYet();
}
void CharacterDefault::UpdateHeadbandColor(bool isAI)
{
    NotBuiltYet();
}
void CharacterDefault::SetMeleeDiscs(int numDiscs)
{
    NotBuiltYet();
}
void CharacterDefault::SetIsBurnt(bool value)
{
    NotBuiltYet();
}
void CharacterDefault::SetIsSquished(bool value)
{
    NotBuiltYet();
}
void CharacterDefault::Slice(Vec2 sliceVector)
{
    NotBuiltYet();
}
void PlayerInput::OnStart()
{
    NotBuiltYet();
}
void PlayerInput::OnFrame()
{
    NotBuiltYet();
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
bool PlayerInput::ShouldShowHint() const
{
    NotBuiltYet();
    return {};
}
bool PlayerInput::EnemiesAreNearby() const
{
    NotBuiltYet();
    return {};
}
Sequence PlayerInput::EnableAfterFrames()
{
    NotBuiltYet();
    co_return;
}
void PlayerInput::Fail(InputType type)
{
    NotBuiltYet();
}
void PlayerInput::Act()
{
    NotBuiltYet();
}
void PlayerInput::RunDash()
{
    NotBuiltYet();
}
void PlayerInput::RetryFailedInputs()
{
    NotBuiltYet();
}
void PlayerInput::TidyHints()
{
    NotBuiltYet();
}
Sequence PlayerInput::ShowThrowHint()
{
    NotBuiltYet();
    co_return;
}
Sequence PlayerInput::ShowHintAfter(float delay, HintBar::HintType type, float duration,
                                    std::function<bool()> isDue)
{
    NotBuiltYet();
    co_return;
}
void PlayerInput::HideHints(std::initializer_list<HintBar::HintType> types)
{
    NotBuiltYet();
}
