// A bot that plays a fighter like a person. It never moves the fighter directly, but sets the same inputs as
// a player's controls. The difficulty determines how fast it sees, decides and presses buttons. It reacts
// more slowly for some time after each spawn.
//
// By topic: PlayerAI.cpp (life and frame update), PlayerAIButtons.cpp (button presses), PlayerAIChoices.cpp
// (what to do next), PlayerAIActions.cpp (block, hit, throw, dash), PlayerAIStates.cpp (behaviour in each
// state), PlayerAIInterests.cpp (what matters, and the next state), PlayerAIOnline.cpp (bots that this client
// hosts).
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
    void RemoveComponent(); // called when a human player takes over
    void HandOver();        // called when another client takes over
    void UpdateBehaviour() override;
    float GetRandomReactionTime() override;
    Sequence RandomiseInterestMods();
    void PushControllerTowardsNextWaypoint() override;
    bool AreRetrievingDiscsStuck();

    // Buttons.
    void PushButtonDown(ButtonType button);
    Sequence ReleaseButtonUp(ButtonType button);
    Sequence HoldButtonDown(ButtonType button, float duration);
    void StopHoldingThrow(); // throws an aimed disc, or ends a recall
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

    // Behaviour in each state.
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

    // What matters to it, and the choice of the next state.
    void ScanPointsOfInterest() override;
    float GetInterestOfVictim(Player& other) override;
    float GetInterestOfThreat(GameObject& threat, ThreatType kind) override;
    float GetInterestOfDesire(GameObject& object, DesirableType kind) override;
    void ConsiderChangingState() override;

    Ref<PlayerInput> playerInput;
    Ref<Player> player;

    // After a spawn it gets its bearings: it only wanders, and reacts more slowly.
    float gettingBearingsTimer = 0.0f, gettingBearingsDuration = 0.0f;
    float gettingBearingsSpeed = 0.0f;
    float standingInPlaceTimer = 0.0f;
    int unsafeDashAttempts = 0;

    // Recalled discs are stuck if the nearest one hasn't come closer by this distance since the last check.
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
    bool MustKeepGoldenDisc() const; // it holds the golden disc, and scores only by holding it
    bool HasLineOfSightTo(const Component& other) const { return CanSeePoint(other.Position2D()); }
    // Whether to ignore a player who has nothing to do with the golden disc. Partly random.
    bool IgnoresPlayer(const Player& other);
    bool CanRecallSafely() const;
    bool TeleportIfSafe();
    void Steer(Vec2 way);
    void ClearInput();
    void HoldThrowButton(float seconds);
    Sequence ReleaseThrowButton();

    // Called each frame.
    void TrackAim();
    void HitNearbyPlayer();

    // Each of these tries one action, and returns whether it did.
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
    AIState StateToFetchTarget() const;
    float InterestOfDisc(const Disc& disc) const;
    void GiveUpIfOutOfReach();

    // No path led to this object. The bot ignores it for a while.
    Ref<GameObject> outOfReach;
    double timeOfGivingUp = 0.0;
    static constexpr float outOfReachDuration = 3.0f;
};
