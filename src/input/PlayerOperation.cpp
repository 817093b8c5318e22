#include "input/PlayerOperation.h"

#include "core/GameManager.h"
#include "input/InputJoyStick.h"
#include "input/TouchButtons.h"

COMPONENT(PlayerOperation)
COMPONENT(InputDash)
COMPONENT(InputAttack)
COMPONENT(InputThrow)

void PlayerOperation::OnCreated()
{
    if (instance)
        gameObject().DestroyNow();
    else
        instance = this;
}

float PlayerOperation::StickX()
{
    InputJoyStick* stick = InputJoyStick::ins();
    return stick ? stick->StickX() : 0.0f;
}

float PlayerOperation::StickY()
{
    InputJoyStick* stick = InputJoyStick::ins();
    return stick ? stick->StickY() : 0.0f;
}

bool TouchButton::TakesHeldFingers() const
{
    const GameManager* game = GameManager::Find();
    return game && game->gameState == GameState::TransitionIn;
}

bool PlayerOperation::IsDashPressed()
{
    return InputDash::ins && InputDash::ins->isPressed;
}
bool PlayerOperation::IsAttackPressed()
{
    return InputAttack::ins && InputAttack::ins->isPressed;
}
bool PlayerOperation::IsThrowPressed()
{
    return InputThrow::ins && InputThrow::ins->isPressed;
}
bool PlayerOperation::IsThrowPressedUp()
{
    return InputThrow::ins && std::exchange(InputThrow::ins->isPressedUp, false);
}
