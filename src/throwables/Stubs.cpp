// Declared for others and still to be written.
#include "engine/data/NotBuiltYet.h"
#include "fighters/Player.h"
#include "throwables/Disc.h"
#include "throwables/Explosion.h"
#include "throwables/Grenade.h"
#include "throwables/ImpactLine.h"
#include "throwables/Powerup.h"
#include "throwables/PowerupBar.h"
#include "throwables/Teleportal.h"
#include "throwables/VFXRico.h"

void Projectile::OnEnabled()
{
    NotBuiltYet();
}
void Projectile::OnFrame()
{
    NotBuiltYet();
}
void Projectile::OnStep()
{
    NotBuiltYet();
}
void Projectile::OnTriggerEnter(Collider&)
{
    NotBuiltYet();
}
void Projectile::OnTriggerStay(Collider&)
{
    NotBuiltYet();
}
void Projectile::OnTriggerExit(Collider&)
{
    NotBuiltYet();
}
void Projectile::CollisionEnter2D(Vec2, Collider&)
{
    NotBuiltYet();
}
void Projectile::Init(bool)
{
    NotBuiltYet();
}
void Projectile::MoveProjectile()
{
    NotBuiltYet();
}
void Projectile::CheckForSquishing(int)
{
    NotBuiltYet();
}
void Projectile::GetSquished()
{
    NotBuiltYet();
}
void Projectile::StartThrow(bool, bool)
{
    NotBuiltYet();
}
void Projectile::EndThrow()
{
    NotBuiltYet();
}
void Projectile::StartDropped()
{
    NotBuiltYet();
}
void Projectile::StartFreeform(float, bool)
{
    NotBuiltYet();
}
void Projectile::Bounce(Vec2, Vec2)
{
    NotBuiltYet();
}
void Projectile::GetPickedUp(bool, bool)
{
    NotBuiltYet();
}
void Projectile::DiscTeleportal(Teleportal&)
{
    NotBuiltYet();
}
void Disc::OnEnabled()
{
    NotBuiltYet();
}
void Disc::OnFrame()
{
    NotBuiltYet();
}
void Disc::OnStep()
{
    NotBuiltYet();
}
void Disc::OnTriggerEnter(Collider&)
{
    NotBuiltYet();
}
void Disc::CollisionEnter2D(Vec2, Collider&)
{
    NotBuiltYet();
}
void Disc::Init(bool, bool, bool)
{
    NotBuiltYet();
}
Player* Disc::DiscOwner() const
{
    NotBuiltYet();
    return {};
}
void Disc::TriggerOrbiter()
{
    NotBuiltYet();
}
void Disc::FreeChangeToDrop()
{
    NotBuiltYet();
}
void Disc::OwnerJustDied()
{
    NotBuiltYet();
}
void Disc::Explode(float)
{
    NotBuiltYet();
}
void Disc::GetPickedUp(bool, bool)
{
    NotBuiltYet();
}
void Disc::StartFreeform(float, bool)
{
    NotBuiltYet();
}
void Disc::GetSquished()
{
    NotBuiltYet();
}
bool Disc::IsAnExplosive() const
{
    NotBuiltYet();
    return {};
}
void Disc::SendBrocastThrowGetPickedUpMsg(int, Player*)
{
    NotBuiltYet();
}
void Disc::SetDiscColors(Color, bool)
{
    NotBuiltYet();
}
void Disc::SetIsGoldenDisc(bool)
{
    NotBuiltYet();
}
void Explosion::Init(bool)
{
    NotBuiltYet();
}
void ImpactLine::Play(Color)
{
    NotBuiltYet();
}
std::string Powerup::GetPowerupNameString(PowerupType)
{
    NotBuiltYet();
    return {};
}
PowerupType Powerup::GetCollected(Player&)
{
    NotBuiltYet();
    return {};
}
void Powerup::FallInHazard()
{
    NotBuiltYet();
}
void Powerup::Destroy()
{
    NotBuiltYet();
}
void Powerup::setId()
{
    NotBuiltYet();
}
void PowerupBar::Init(Player&, bool)
{
    NotBuiltYet();
}
int PowerupBar::GetNumIcons(int) const
{
    NotBuiltYet();
    return {};
}
void PowerupBar::HideBar(float)
{
    NotBuiltYet();
}
void Teleportal::Flash(Color)
{
    NotBuiltYet();
}
void VFXRico::Emit(Color, float)
{
    NotBuiltYet();
}

COMPONENT(Disc)
COMPONENT(Explosion)
COMPONENT(Grenade)
COMPONENT(ImpactLine)
COMPONENT(Powerup)
COMPONENT(PowerupBar)
COMPONENT(Teleportal)
COMPONENT(VFXRico)
