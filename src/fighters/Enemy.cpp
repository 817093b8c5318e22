#include "fighters/Enemy.h"

#include "engine/render/Particles.h"

COMPONENT(Enemy)

void Enemy::SetIsStunned(bool value)
{
    if (value == IsStunned())
        return;
    Actor::SetIsStunned(value);
    if (stunnedPFX && (!value || pushStunDuration > 0.5f))
        stunnedPFX->SetActive(value);
}
