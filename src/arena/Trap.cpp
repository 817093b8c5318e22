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
    gameObject().SetLayer(Layers::Hazard);
    co_await Wait(attackDelay);
    gameObject().SetLayer(Layers::Trap);
    co_await Wait(cooldownDelay);
    isSet = true;
}
