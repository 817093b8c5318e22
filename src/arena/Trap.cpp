#include "arena/Trap.h"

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
    co_await Wait(attackDelay);
    gameObject().SetLayer(Layers::Trap);
    co_await Wait(cooldownDelay);
    isSet = true;
}
