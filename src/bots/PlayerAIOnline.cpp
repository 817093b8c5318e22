// Online, the client that hosts a bot sends its state to the other clients.
#include "bots/PlayerAI.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"

void PlayerAI::OnStep()
{
    if (stateTicks.TakeIfDue())
        player->SendPlayerStatus(playerInput->inputMove);
}
