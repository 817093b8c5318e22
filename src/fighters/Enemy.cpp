#include "fighters/Enemy.h"

#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"

COMPONENT(Enemy)

void Enemy::OnCreated()
{
    if (!character)
        return;
    character->actor = this;
    character->InitCharacter(Character::CharacterMode::Gameplay);
}

void Enemy::SetIsStunned(bool value)
{
    if (value == IsStunned())
        return;
    Actor::SetIsStunned(value);
    if (stunnedPFX && (!value || stun.duration > 0.5f))
        stunnedPFX->SetActive(value);
}
