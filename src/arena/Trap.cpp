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
    // The layer alone makes it deadly, for fighters, discs and whoever looks for a way.
    gameObject().SetLayer(Layers::Hazard);
    DropWhatLies();
    co_await Wait(attackDelay);
    gameObject().SetLayer(Layers::Trap);
    co_await Wait(cooldownDelay);
    isSet = true;
}

// Stains, flames and pieces that have come to rest don't look for their floor any more.
void Trap::DropWhatLies()
{
    const auto* lid = Get<BoxCollider>();
    if (!lid)
        return;
    CellManager::Instance().ExtinguishCellsTouchingCollider2D(*lid, false);
    DecalManager::Instance().RemoveDecalsTouchingCollider(*lid);
    std::array<Collider*, 32> lying;
    const int count = Physics::InBox(Position2D(), lid->size, gameObject().Angle(), Layers::Debris, lying);
    for (int i = 0; i < count; ++i)
        if (auto* piece = lying[size_t(i)]->Get<Debris3D>(); piece && piece->isLanded)
            piece->CheckForHazards();
}
