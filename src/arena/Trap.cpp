#include "arena/Trap.h"

#include "arena/CellManager.h"
#include "arena/Debris3D.h"
#include "arena/DecalManager.h"
#include "core/Layers.h"

COMPONENT(Trap)

void Trap::OnStart()
{
    animator = Get<Animator>();
}

void Trap::OnTriggerStay(Collider&)
{
    if (std::exchange(isSet, false))
        Start(Strike());
}

Sequence Trap::Strike()
{
    if (animator)
        animator->SetTrigger("Charge");
    co_await Wait(chargeDelay);
    if (animator)
        animator->SetTrigger("Attack");
    // Unlike "Trap", this layer isn't floor: fighters and discs on it fall.
    gameObject().SetLayer(Layers::Hazard);
    DropLooseObjects();
    co_await Wait(attackDelay);
    gameObject().SetLayer(Layers::Trap);
    co_await Wait(cooldownDelay);
    isSet = true;
}

// Removes fire, ice, decals and landed debris. Unlike fighters and discs, they don't notice by themselves
// that the floor below them is gone.
void Trap::DropLooseObjects()
{
    const auto* area = Get<BoxCollider>();
    if (!area)
        return;
    CellManager::Instance().ExtinguishCellsTouchingCollider2D(*area, false);
    DecalManager::Instance().RemoveDecalsTouchingCollider(*area);
    std::array<Collider*, 32> found;
    for (Collider* lying :
         Physics::InBox(Position2D(), area->size, gameObject().Angle(), Layers::Debris, found))
        if (auto* piece = lying->Get<Debris3D>(); piece && piece->isLanded)
            piece->CheckForHazards();
}
