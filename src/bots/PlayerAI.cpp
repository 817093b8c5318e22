#include "bots/PlayerAI.h"

#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/VectorExt.h"
#include "engine/data/Random.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"

COMPONENT(PlayerAI)

void PlayerAI::OnCreated()
{
    player = Get<Player>();
    playerInput = GetInChildren<PlayerInput>(true);
}

void PlayerAI::Init()
{
    target = nullptr;
    untilTurn = aiming = 0.0f;
    untilThrow = Random::Bots().Range(0.5f, 1.5f);
    if (playerInput) {
        playerInput->inputMove = Vec2(0.0f);
        playerInput->inputThrowHeld = playerInput->inputThrow = false;
    }
}

void PlayerAI::RemoveComponent()
{
    Init();
    Destroy();
}

void PlayerAI::OnFrame()
{
    if (!player || !playerInput)
        return;
    playerInput->inputThrow = playerInput->inputDash = playerInput->inputAttack = false;
    if (GameManager::Instance().gameState != GameState::Playing || !player->IsAlive()) {
        playerInput->inputMove = Vec2(0.0f);
        playerInput->inputThrowHeld = false;
        return;
    }
    ChooseTarget();
    Steer();
    Act();
}

void PlayerAI::ChooseTarget()
{
    float nearest = std::numeric_limits<float>::max();
    target = nullptr;
    for (Player* other : GameManager::Instance().players) {
        if (other == player || !other->IsAlive() || !GameManager::Instance().AreOpponents(*player, *other))
            continue;
        float distance = LengthSquared(other->Position2D() - player->Position2D());
        if (distance < nearest) {
            nearest = distance;
            target = other;
        }
    }
}

void PlayerAI::Steer()
{
    untilTurn -= GameClock().delta;
    if (untilTurn <= 0.0f) {
        untilTurn = Random::Bots().Range(0.4f, 1.4f);
        wandering = VectorExt::VectorFromAngle(Random::Bots().Range(0.0f, 360.0f));
        if (target && Random::Bots().Unit() < 0.6f)
            wandering = Normalized(target->Position2D() - player->Position2D());
    }
    // A step ahead must be floor; otherwise try other ways.
    const LevelManager& levels = LevelManager::Instance();
    for (int turn = 0; turn < 8; ++turn) {
        Vec2 ahead = player->Position2D() + wandering * 2.5f;
        if (levels.IsInBounds(ahead) && !levels.IsPositionTouchingHazard(ahead, 1.0f, 2))
            break;
        wandering = Rotated(wandering, 45.0f);
    }
    playerInput->inputMove =
        aiming > 0.0f && target ? Normalized(target->Position2D() - player->Position2D()) : wandering;
}

void PlayerAI::Act()
{
    float delta = GameClock().delta;
    if (playerInput->inputThrowHeld) {
        aiming -= delta;
        if (aiming <= 0.0f) {
            playerInput->inputThrowHeld = false;
            playerInput->inputThrow = true;
            untilThrow = Random::Bots().Range(0.6f, 2.0f);
        }
        return;
    }
    untilThrow -= delta;
    if (untilThrow > 0.0f || !target)
        return;
    bool isNear = LengthSquared(target->Position2D() - player->Position2D()) < 16.0f;
    if (isNear && player->HasDiscs() > 0) {
        playerInput->inputAttack = true;
        untilThrow = 0.5f;
    } else {
        aiming = player->HasDiscs() > 0 ? Random::Bots().Range(0.2f, 0.7f) : 1.0f; // or calls a disc back
        playerInput->inputThrowHeld = true;
    }
}
