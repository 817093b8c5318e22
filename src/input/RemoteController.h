// Follows another client's player: he eases to where he should be by what his owner says, and dashes from
// where his owner did, one dash after the other. What else he does, Player hears himself (PlayerReplay.cpp).
//
// The room's bots are followed too, but for the host, whose client plays them.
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
    void CatchUp(float seconds) { late = seconds; }

    // Whether a bot is played by this client from now on, or followed again.
    void SetIsHost(bool isHost);

    Ref<Player> player;
    Ref<PlayerInput> playerInput;

private:
    void Actor_SyncPR(const MP2C_Actor_SyncPR_Ntt& message);
    void Actor_LeaveGame(const MP2C_Actor_LeaveGame_Ntt& message);
    void ClientOperationOver(const UserInfo& who);
    void Foresee();

    std::deque<Action::Dash> operationQueue;
    Vec3 told{0.0f}, foreseen{0.0f};  // where he was, and where he should be by now
    Vec2 place{0.0f}, velocity{0.0f}; // his last word, and how fast he came there: a push may be his alone
    double heardAt = 0.0;             // in real time
    float silence = 0.0f;             // seconds since his last word came
    bool isResting = false;
    float late = 0.0f;      // seconds that his swing or dash is behind his owner's
    bool isDashing = false; // the last one that was taken has not ended yet
};
