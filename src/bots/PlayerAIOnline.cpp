// Online the client that hosts a bot tells the others where it is.
#include "bots/PlayerAI.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"

void PlayerAI::OnStep()
{
    if (stateTicks.Take())
        player->SendPlayerStatus(playerInput->inputMove);
}
