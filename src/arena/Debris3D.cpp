#include "arena/Debris3D.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Debris3D)

void Debris3D::OnCreated()
{
    NotBuiltYet();
}

void Debris3D::OnFrame()
{
    NotBuiltYet();
}

void Debris3D::OnTriggerEnter(Collider&)
{
    NotBuiltYet();
}

void Debris3D::OnTriggerStay(Collider&)
{
    NotBuiltYet();
}

void Debris3D::OnTriggerExit(Collider&)
{
    NotBuiltYet();
}

void Debris3D::ApplyForce(Vec3)
{
    NotBuiltYet();
}

void Debris3D::Vanish()
{
    NotBuiltYet();
}

void Debris3D::FallInHazard()
{
    NotBuiltYet();
}

void Debris3D::InitDebris()
{
    NotBuiltYet();
}

void Debris3D::Reset()
{
    NotBuiltYet();
}

void Debris3D::OnBounce()
{
    NotBuiltYet();
}

void Debris3D::CheckForHazards()
{
    NotBuiltYet();
}

void Debris3D::OnSolidContact(const Hit&)
{
    NotBuiltYet();
}

void Debris3D::Spin()
{
    NotBuiltYet();
}

void Debris3D::GetKicked(Collider&)
{
    NotBuiltYet();
}

Sequence Debris3D::ShrinkAway()
{
    NotBuiltYet();
    co_return;
}
