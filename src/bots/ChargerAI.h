// The brain of a charger: it wanders around, notices a player, aims for a moment and charges.
#pragma once

#include "bots/EnemyAI.h"

class ChargerAI : public EnemyAI {
public:
    ChargerAI();

    void OnCreated() override;
    void OnEnabled() override { Init(); }

    void Init() override;
    void SetDifficulty() override;
    void UpdateBehaviour() override;
    void LocateTarget() override;
    void OnPathComplete(const Path& found) override;

    void TakeAction() override;
    void Attack() override;
    void StartAiming();
    void StopAiming();
    bool IsAimingReasonable(Vec2 target) const;
    bool IsHazardInFront(Vec2 direction) const;

    void BecomeAwareOfPlayer(Player& player) override;
    void ScanPointsOfInterest() override;
    float GetInterestOfThreat(GameObject& threat, ThreatType kind) override;
    float GetInterestOfVictim(Player& player) override;
    void ConsiderChangingState() override;
    void ChangeToRestState();
    void FaceRandomDirection();

    void Wandering_Update();
    void Idle_Enter();
    void Idle_Update();
    void Attacking_Enter();
    void Attacking_Update();
    void Fleeing_Enter();
    void Fleeing_Update();

    Vec2 targetDirection{0.0f, 1.0f}; // an idle charger turns in this direction
    bool isAiming = false;

    FIELDS_AFTER(EnemyAI, ChargerAI)

private:
    static bool RollsAtMost(int most) { return Dice().Range(0, 100) <= most; } // rolls 0 to 99
    void RunAim();
    void NoticePlayers();
};
