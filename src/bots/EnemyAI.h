// The brain of an enemy, which is a fighter without a player. It notices players who come into view or too
// near, and forgets those whom it hasn't seen for a while.
#pragma once

#include "bots/AI.h"

class Enemy;

class EnemyAI : public AI {
public:
    void OnCreated() override;
    void OnStart() override { InitPathSettings(); }
    void Init() override;
    void UpdateBehaviour() override;

    virtual void BecomeAwareOfPlayer(Player& player);
    virtual GameObject* BestObjectToAttack();
    bool IsAwareOfPlayer(Player& player);
    void ForgetPlayerOverTime(Player& player);
    void ForgetPlayerNow(Player& player);
    bool IsInVisionCone(Vec2 point) const;
    bool IsInPersonalSpace(Vec2 point) const { return DistanceTo(point) <= personalSpaceRadius; }

    struct Memory {
        Ref<Player> player;
        float outOfSight = 0.0f; // in game seconds
    };
    std::vector<Memory> playersInMemory;
    float memoryDuration = 2.25f;
    float visionDistance = 25.0f;
    float visionCone = 0.5f; // smallest dot product with the direction that it faces
    float personalSpaceRadius = 10.0f;

    FIELDS_AFTER(AI, EnemyAI, visionCone)

protected:
    Enemy& Body() const;
    Memory* Find(const Player& player);
};
