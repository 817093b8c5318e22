// Controls the copy of another client's fighter: moves it smoothly to where the owner's fighter should be by
// now, and repeats its dashes one after the other, each from where it began. Player handles all other actions
// itself (PlayerReplay.cpp).
//
// Bots are copies, too, except on the host, which simulates them.
#pragma once

#include "engine/object/World.h"
#include "protocol/Actions.h"

#include <deque>

class Player;
class PlayerInput;
struct MP2C_Actor_LeaveGame_Ntt;
struct MP2C_Actor_SyncPR_Ntt;
struct UserInfo;

class RemoteController : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Controllers;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnStep() override;

    void Enqueue(const Action::Dash& dash);
    void ResetOperationQueue();
    void CatchUp(float seconds) { lag = seconds; }

    // Switches between simulating this bot (true) and following the client that does (false).
    void SetIsHost(bool isHost);

    Ref<Player> player;
    Ref<PlayerInput> playerInput;

private:
    void Actor_SyncPR(const MP2C_Actor_SyncPR_Ntt& message);
    void Actor_LeaveGame(const MP2C_Actor_LeaveGame_Ntt& message);
    void ClientOperationOver(const UserInfo& who);
    void PredictPosition();

    std::deque<Action::Dash> operationQueue;
    Vec3 basePosition{0.0f}, predictedPosition{0.0f}; // where the prediction begins, and its result
    // The last position received, and the velocity since the one before. The copy's own velocity doesn't
    // contain a push that only the owner's client has seen.
    Vec2 receivedPosition{0.0f}, velocity{0.0f};
    double receivedAt = 0.0;    // real time at which the last position was received
    float sinceReceived = 0.0f; // seconds since the last position was received
    bool isResting = false;
    float lag = 0.0f;       // seconds by which an attack or dash is behind the owner's
    bool isDashing = false; // the last dash taken from the queue hasn't ended yet
};
