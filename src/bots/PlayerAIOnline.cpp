// Online the client that hosts a bot tells the others where it is, and hears of it what a fighter's owner
// hears of his own.
#include "bots/PlayerAI.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "online/MsgListener.h"
#include "online/UserInfo.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"

void PlayerAI::OnEnabled()
{
    MsgListener::AddListener(ListenerType::C2C_Actor_Brocast, this, &PlayerAI::OnBrocast);
    MsgListener::AddListener(ListenerType::C2C_Actor_SwitchGoldState, this, &PlayerAI::OnSwitchGoldState);
    MsgListener::AddListener(ListenerType::C2C_Actor_SwitchFouces, this, &PlayerAI::OnSwitchFouces);
}

void PlayerAI::OnDisabled()
{
    MsgListener::RemoveListener(ListenerType::C2C_Actor_Brocast, this, &PlayerAI::OnBrocast);
    MsgListener::RemoveListener(ListenerType::C2C_Actor_SwitchGoldState, this, &PlayerAI::OnSwitchGoldState);
    MsgListener::RemoveListener(ListenerType::C2C_Actor_SwitchFouces, this, &PlayerAI::OnSwitchFouces);
}

void PlayerAI::OnStep()
{
    if (std::exchange(_willSend, false))
        player->SendPlayerStatus(playerInput->inputMove);
}

bool PlayerAI::IsAbout(int64_t userId) const
{
    return player->userInfo && player->userInfo->UserID == userId;
}

void PlayerAI::OnBrocast(const C2C_Actor_Brocast& message)
{
    // What this client did for the bot it has done; a fall takes effect when the server repeats it.
    if (IsAbout(message.UserID) && BrocastType(message.Type) == BrocastType::SyncFall)
        player->StartFall();
}

void PlayerAI::OnSwitchGoldState(const C2C_Actor_SwitchGoldState& message)
{
    if (IsAbout(message.UserID) && message.Handle == 1)
        player->goldenHoldTime = float(message.HandleTimer) / 1000.0f;
}

void PlayerAI::OnSwitchFouces(const C2C_Actor_SwitchFouces& message)
{
    if (IsAbout(message.UserId))
        player->isFocus = message.Fouces != 1;
}
