// The bot that plays a fighter as a person would: it never moves it, but writes the same intents that thumbs
// write. It sees, thinks and presses at the pace of its difficulty, and begins each life by looking round.
//
// By topic: PlayerAI.cpp (life and each frame), PlayerAIButtons.cpp (presses), PlayerAIChoices.cpp (what to
// do next), PlayerAIActions.cpp (block, hit, throw, dash), PlayerAIStates.cpp (what it does in each state),
// PlayerAIInterests.cpp (what matters, and the next state), PlayerAIOnline.cpp (bots that this client hosts).
#pragma once

#include "bots/AI.h"

class Disc;
class PlayerInput;

class PlayerAI : public AI {
public:
    enum class ButtonType { dash, attack, throwdisc };

    void OnCreated() override;
    void OnStep() override;

    // Life.
    void Init() override;
    void SetDifficulty() override;
    void RemoveComponent(); // a human takes over
    void HandOver();        // another client does
    void UpdateBehaviour() override;
    float GetRandomReactionTime() override;
    Sequence RandomiseInterestMods();
    void PushControllerTowardsNextWaypoint() override;
    bool AreRetrievingDiscsStuck();

    // Buttons.
    void PushButtonDown(ButtonType button);
    Sequence ReleaseButtonUp(ButtonType button);
    Sequence HoldButtonDown(ButtonType button, float duration);
    void StopHoldingThrow(); // an aimed disc flies, a recall ends
    bool AimDisc(float holdTime);

    // Choices and actions.
    void TakeAction() override;
    GameObject* BestObjectToBlock();
    GameObject* BestObjectToAttack();
    Player* BestObjectToThrowAt();
    Vec2 TargetLocationAfterThrow(const Player& target) const;
    void Block(GameObject& target) override;
    void Attack() override;
    void Throw(Player& target) override;
    bool Dash(Vec2 direction, bool avoidObstacles, bool allowOutOfBounds, bool allowHazardInFrontOfEndPoint,
              bool trackFailedAttempts) override;
    bool FindSafePlaceToDash();
    Sequence DivertPathAfterThrow();

    // What it does in each state.
    void Wandering_Update();
    void Collecting_Enter();
    void Collecting_Update();
    void Attacking_Enter();
    void Attacking_Update();
    void Attacking_Exit();
    void Fleeing_Enter();
    void Fleeing_Update();
    void Retrieving_Enter();
    void Retrieving_Update();
    void FlickingSwitch_Enter();
    void FlickingSwitch_Update();
    void Idle_Enter();
    void Idle_Update();
    bool DashAcrossHazards();
    bool DashTowardsDroppedDisc();
    bool TryToAttack();
    bool TryToHitSwitch();
    void ApproachTargetFromNewAngle();
    void OnPathComplete(const Path& found) override;
    void SetRandomTargetPos() override;
    bool IsPositionOnTheHill(Vec2 pos) const;

    // What matters, and the next state.
    void ScanPointsOfInterest() override;
    float GetInterestOfVictim(Player& other) override;
    float GetInterestOfThreat(GameObject& threat, ThreatType kind) override;
    float GetInterestOfDesire(GameObject& object, DesirableType kind) override;
    void ConsiderChangingState() override;

    Ref<PlayerInput> playerInput;
    Ref<Player> player;

    // A life begins with getting its bearings.
    float gettingBearingsTimer = 0.0f, gettingBearingsDuration = 0.0f;
    float gettingBearingsSpeed = 0.0f;
    float standingInPlaceTimer = 0.0f;
    int unsafeDashAttempts = 0;

    // A recall must bring a disc nearer by so much between two looks.
    static constexpr float minRetrieveDistanceDelta = 3.0f;
    static constexpr float retrieveDistanceCheckDuration = 0.4f;
    float closestRetrieveDistanceLastCheck = std::numeric_limits<float>::max();
    double timeOfLastRetrieveDistanceCheck = 0.0;

    bool dashPressed = false, attackPressed = false;
    SequenceHandle holdThrowDownRoutine;

private:
    template <class T>
    T ByDifficulty(T easy, T medium, T hard, T impossible) const
    {
        return std::array{easy, medium, hard, impossible}[size_t(Skill())];
    }
    bool HasPower(int kind) const;
    bool IsGoldenMatch() const;
    bool IsHillMatch() const;
    bool IsGoldenBusy() const;    // the own golden disc is held or flies
    bool KeepsGoldenDisc() const; // only who holds it scores
    bool HasLineOfSightTo(const Component& other) const { return CanSeePoint(other.Position2D()); }
    bool LooksPastIt(const Player& other); // who is no part of the fight for the golden disc matters less
    bool CanRecallInPeace() const;
    bool TeleportIfSafe();
    void Steer(Vec2 way);
    void ClearIntents();
    void Hold(float seconds);
    Sequence LetGoOfThrow();

    // Each frame.
    void TrackAim();
    void HitWhoIsClose();

    // One action for each call; each answers whether it acted.
    bool AimFromAfar();
    bool DashThroughTeleportal();
    bool DashOverHazard();
    bool DashBackInBounds();
    bool DashAhead();
    void ConsiderTeleport();

    void ChaseVictim();
    bool ConsiderThrowAtUnreachable();
    void TargetHillPoint();
    void RunFromEverybody();
    bool ConsiderSwitch();
    bool ConsiderDesire();
    AIState WayToFetch() const;
    float InterestOfDisc(const Disc& disc) const;
    void GiveUpIfOutOfReach();

    // No way led to it: it is of no interest for a while.
    Ref<GameObject> outOfReach;
    double timeOfGivingUp = 0.0;
    static constexpr float outOfReachDuration = 3.0f;
};
