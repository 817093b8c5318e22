// Button presses. Each lasts one frame, or as long as the button is held.
#include "bots/PlayerAI.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"

void PlayerAI::PushButtonDown(ButtonType button)
{
    // Dashes never wait for inputDelay, since they save the bot's life.
    if (button != ButtonType::dash && inputTimer < inputDelay)
        return;
    switch (button) {
    case ButtonType::dash:
        playerInput->inputDash = dashPressed = true;
        break;
    case ButtonType::attack:
        if (attackPressed)
            return;
        playerInput->inputAttack = attackPressed = true;
        break;
    case ButtonType::throwdisc:
        if (playerInput->inputThrowHeld)
            return;
        playerInput->inputThrowHeld = true;
        break;
    }
    inputTimer = 0.0f;
    Start(ReleaseButtonUp(button));
}

Sequence PlayerAI::ReleaseButtonUp(ButtonType button)
{
    switch (button) {
    case ButtonType::throwdisc:
        if (!playerInput->inputThrowHeld && !playerInput->inputThrowIsBlocked)
            co_return;
        co_await ReleaseThrowButton();
        break;
    case ButtonType::attack:
        co_await NextFrame();
        playerInput->inputAttack = attackPressed = false;
        break;
    case ButtonType::dash:
        co_await NextFrame();
        playerInput->inputDash = dashPressed = false;
        break;
    }
}

// Releases the throw button: inputThrow is true for one frame. It is reset even if this sequence is stopped.
Sequence PlayerAI::ReleaseThrowButton()
{
    playerInput->inputThrowHeld = false;
    playerInput->inputThrow = true;
    Finally end([input = playerInput] {
        if (input)
            input->inputThrow = false;
    });
    co_await NextFrame();
}

Sequence PlayerAI::HoldButtonDown(ButtonType button, float duration)
{
    if (button != ButtonType::throwdisc || inputTimer < inputDelay)
        co_return;
    inputTimer = 0.0f;
    if (playerInput->inputThrowIsBlocked) {
        co_await ReleaseButtonUp(ButtonType::throwdisc);
    }
    playerInput->inputThrowHeld = true;
    for (float held = 0.0f; held < duration; held += GameClock().delta) {
        co_await NextFrame();
        if (!playerInput->inputThrowHeld)
            co_return;
    }
    co_await ReleaseThrowButton();
}

void PlayerAI::HoldThrowButton(float seconds)
{
    holdThrowDownRoutine.Stop();
    holdThrowDownRoutine = Start(HoldButtonDown(ButtonType::throwdisc, seconds));
}

void PlayerAI::StopHoldingThrow()
{
    holdThrowDownRoutine.Stop();
    Start(ReleaseButtonUp(ButtonType::throwdisc));
}

bool PlayerAI::AimDisc(float holdTime)
{
    if (player->boundsAlarm->isOutOfBounds ||
        player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding ||
        Physics::InCircle(Position2D(), 3.0f, player->obstacleLayer))
        return false;
    HoldThrowButton(HasPower(Powerups::ExplosiveDisc) ? holdTime * 0.4f : holdTime);
    return true;
}
