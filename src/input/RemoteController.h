// Follows another client's player: he eases to where his owner says he is, and dashes from where his owner
// did, one dash after the other. What else he does, Player hears himself (PlayerReplay.cpp).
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

    void Enqueue(const Action::Dash& dash);
    void ResetOperationQueue();

    // Whether a bot is played by this client from now on, or followed again.
    void SetIsHost(bool isHost);

    Ref<Player> player;
    Ref<PlayerInput> playerInput;

private:
    void Actor_SyncPR(const MP2C_Actor_SyncPR_Ntt& message);
    void Actor_LeaveGame(const MP2C_Actor_LeaveGame_Ntt& message);
    void ClientOperationOver(const UserInfo& who);

    std::deque<Action::Dash> operationQueue;
    bool isDashing = false; // the last one that was taken has not ended yet
};
