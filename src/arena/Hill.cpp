#include "arena/Hill.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(Hill)

void Hill::OnStart()
{
    NotBuiltYet();
}

void Hill::OnFrame()
{
    NotBuiltYet();
}

Sequence Hill::Reset(float)
{
    NotBuiltYet();
    co_return;
}

bool Hill::IsPosInHex(Vec2) const
{
    NotBuiltYet();
    return {};
}

Vec3 Hill::NewTargetPos() const
{
    NotBuiltYet();
    return {};
}

void Hill::SetLastOwner(int)
{
    NotBuiltYet();
}

void Hill::ShowState()
{
    NotBuiltYet();
}

void Hill::Capture()
{
    NotBuiltYet();
}
