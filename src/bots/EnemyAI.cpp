#include "bots/EnemyAI.h"

#include "engine/render/Particles.h"
#include "fighters/Enemy.h"
#include "fighters/Player.h"

void EnemyAI::OnCreated()
{
    AI::OnCreated();
    fsm.Initialize(AIState::Idle);
}

void EnemyAI::Init()
{
    AI::Init();
    playersInMemory.clear();
}

void EnemyAI::UpdateBehaviour()
{
    AI::UpdateBehaviour();
    actor->setInputMove(moveDir);
}

Enemy& EnemyAI::Body() const
{
    return static_cast<Enemy&>(*actor);
}

EnemyAI::Memory* EnemyAI::Find(const Player& player)
{
    for (Memory& memory : playersInMemory)
        if (memory.player == &player)
            return &memory;
    return nullptr;
}

bool EnemyAI::IsAwareOfPlayer(Player& player)
{
    if (!player.IsAlive())
        std::erase_if(playersInMemory, [&](const Memory& m) { return m.player == &player; });
    return Find(player);
}

void EnemyAI::BecomeAwareOfPlayer(Player& player)
{
    if (Memory* known = Find(player)) {
        known->outOfSight = 0.0f;
        return;
    }
    if (!player.IsAlive())
        return;
    // It is only startled if it didn't know of any player before.
    if (playersInMemory.empty()) {
        if (!actor->IsStunned() && Body().exclamPFX)
            Body().exclamPFX->Emit(1);
        if (!Is(AIState::Attacking)) {
            moveDir = DirectionTo(player.Position2D());
            actor->setInputMove(moveDir);
        }
    }
    playersInMemory.push_back({player, 0.0f});
}

void EnemyAI::ForgetPlayerOverTime(Player& player)
{
    if (!IsAwareOfPlayer(player))
        return;
    Memory& memory = *Find(player);
    memory.outOfSight += GameClock().delta;
    if (memory.outOfSight >= memoryDuration)
        ForgetPlayerNow(player);
}

void EnemyAI::ForgetPlayerNow(Player& player)
{
    if (!IsAwareOfPlayer(player))
        return;
    std::erase_if(playersInMemory, [&](const Memory& m) { return m.player == &player; });
    if (!Is(AIState::Attacking) && playersInMemory.empty() && !actor->IsStunned() && Body().questionPFX)
        Body().questionPFX->Emit(1);
}

bool EnemyAI::IsInVisionCone(Vec2 point) const
{
    return DistanceTo(point) <= visionDistance && FacingDot(point) >= visionCone;
}

GameObject* EnemyAI::BestObjectToAttack()
{
    GameObject* best = nullptr;
    float nearest = attackRadius;
    for (const Memory& memory : playersInMemory) {
        Player* player = memory.player;
        if (!player || !player->IsAlive())
            continue;
        const Vec2 at = player->Position2D();
        if (DistanceTo(at) <= nearest && FacingDot(at) > 0.25f && CanISeeTarget(player) && CanSeePoint(at)) {
            best = &player->gameObject();
            nearest = DistanceTo(at);
        }
    }
    return best;
}
