// The four actions: block, hit, throw and dash.
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "bots/PlayerAI.h"
#include "core/Layers.h"
#include "core/VectorExt.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "throwables/Disc.h"

void PlayerAI::Block(GameObject& target)
{
    const Vec2 at = target.Position2D();
    // While it aims, throwing is the best defence.
    if (player->IsAiming() || player->retrieveCharge > 0.0f) {
        if (IsHardOrBetter() && FacingDot(at) > 0.4f) {
            moveDir = DirectionTo(at);
            player->RotateSnapTo(moveDir);
        }
        StopHoldingThrow();
    }
    const Disc* thrown = player->thrownDiscs.empty() ? nullptr : player->thrownDiscs.front().Get();
    if (thrown && PercentageTrue(40.0f * float(Skill())) && glm::distance(thrown->Position2D(), at) > 5.0f &&
        TeleportIfSafe())
        Log::Info("blocked with a teleport");

    if (FacingDot(at) <= -0.1f) {
        if (PercentageTrue(95.0f) && !TeleportIfSafe() && player->IsDashSafe(Facing(), true, true, true))
            PushButtonDown(ButtonType::dash);
        return;
    }
    if (player->HasDiscs() > 0 &&
        (PercentageTrue(80.0f) || !player->IsDashSafe(player->lastRotation, true, true, true))) {
        if (player->IsLungeSafe(moveDir))
            PushButtonDown(ButtonType::attack);
        return;
    }
    if (TeleportIfSafe())
        return;
    if ((player->IsDashing() || !Dash(Facing(), true, true, true, true)) && FindSafePlaceToDash())
        reasonForLastDash = "blocked threat in front by dashing towards it";
}

void PlayerAI::Attack()
{
    const bool attacks = PercentageTrue(botDifficulty > BotDifficulty::easy ? 100.0f
                                        : player->HasDiscs() > 0            ? 90.0f
                                                                            : 9.0f);
    if (player->HasDiscs() == 2 && PercentageTrue(70.0f) &&
        player->HasGoldenDisc() != Player::HoldingGoldenDisc::IsHolding)
        PushButtonDown(ButtonType::throwdisc);
    else if (victimTarget && !player->IsLungeSafe(moveDir))
        Throw(*victimTarget);
    else if (attacks)
        PushButtonDown(ButtonType::attack);
}

void PlayerAI::Throw(Player& target)
{
    if (MustKeepGoldenDisc())
        return; // it would throw the golden disc
    if (!PercentageTrue(ByDifficulty(80.0f, 90.0f, 95.0f, 100.0f)) && player->HasDiscs() < 2) {
        if (player->IsDashSafe(player->lastRotation, true, false, false) &&
            PercentageTrue(player->movingFloor ? 75.0f : 25.0f))
            PushButtonDown(ButtonType::dash);
        return;
    }
    Vec2 aim = DirectionTo(TargetLocationAfterThrow(target));
    if (botDifficulty == BotDifficulty::easy)
        aim = PercentageTrue(66.0f) ? Rotated(aim, Dice().Range(-30.0f, 30.0f)) : Facing();
    else if (botDifficulty == BotDifficulty::medium)
        aim = (aim + Facing()) * 0.5f;
    player->RotateSnapTo(aim);
    Steer(aim);
    if (player->IsAiming())
        StopHoldingThrow();
    else
        PushButtonDown(ButtonType::throwdisc);
    if (HasPower(Powerups::FireDisc))
        Start(DivertPathAfterThrow());
}

// Sets the direction for a button press. The press only takes effect after the next physics step, in which
// the fighter turns to where it walks.
void PlayerAI::Steer(Vec2 way)
{
    moveDir = playerInput->inputMove = HasPower(Powerups::ReverseInputs) ? -way : way;
}

// Keeps the bot out of the fire that its disc leaves behind.
Sequence PlayerAI::DivertPathAfterThrow()
{
    co_await Wait(0.1f);
    if (IsPlaying())
        DivertPath(Position2D() + Facing() * 4.0f);
}

bool PlayerAI::Dash(Vec2 direction, bool avoidObstacles, bool allowOutOfBounds,
                    bool allowHazardInFrontOfEndPoint, bool trackFailedAttempts)
{
    if (TeleportIfSafe()) {
        unsafeDashAttempts = 0;
        return true;
    }
    if (!AI::Dash(direction, avoidObstacles, allowOutOfBounds, allowHazardInFrontOfEndPoint,
                  trackFailedAttempts)) {
        if (++unsafeDashAttempts > 7 && trackFailedAttempts)
            FindSafePlaceToDash();
        return false;
    }
    Steer(direction);
    PushButtonDown(ButtonType::dash);
    unsafeDashAttempts = 0;
    return true;
}

// Dashes in any safe direction that leads off the piece of floor on which the bot is trapped.
bool PlayerAI::FindSafePlaceToDash()
{
    if (player->IsDashing())
        return false;
    unsafeDashAttempts = 0;
    const MovingFloor* floor = player->movingFloor;
    const float start = Dice().Range(0.0f, 360.0f);
    for (int i = 0; i < 16; ++i) {
        Vec2 way = VectorExt::VectorFromAngle(start + float(i) * 22.5f);
        Vec2 end = Position2D() + way * player->dashDistanceInvulnerable;
        if (LevelManager::Instance().IsPointOnHazard(end) ||
            (floor && floor->collider && floor->collider->Contains(end)))
            continue;
        if (Dash(way, false, true, true, false)) {
            reasonForLastDash = "Dashed to escape island I feel trapped on";
            ScanAndReconsider();
            return true;
        }
    }
    return false;
}
