// Paths: how they are requested, followed and replaced, and the detours around obstacles.
#include "arena/CellManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/Switch.h"
#include "bots/AI.h"
#include "fighters/Actor.h"

void AI::LocateTarget()
{
    if (IsObjectStillThere(targetObject)) {
        targetPosition = targetObject->Position2D();
        return;
    }
    stateChangeReluctance = stateChangeReluctanceDefault;
    ScanAndReconsider();
}

void AI::DestroyPath()
{
    reachedEndOfPath = true;
    hasPath = false;
}

// Whether the target is so near that it needs no path. If so, the bot hits it if it is a switch, and steps
// aside if it is a thing to collect.
bool AI::IsNearEnoughToTarget()
{
    if (DistanceTo(targetPosition) >= nextWaypointDistance)
        return false;
    if (Is(AIState::FlickingSwitch)) {
        const Switch* lever = IsObjectStillThere(targetObject) ? targetObject->Get<Switch>() : nullptr;
        if (lever && lever->isActive) {
            actor->RotateSnapTo(DirectionTo(lever->Position2D()));
            Attack();
        }
    } else if (Is(AIState::Collecting)) {
        fsm.ChangeState(AIState::Diverting);
    }
    reachedEndOfPath = true;
    return true;
}

namespace {

// Returns null for the fixed floor.
MovingFloor* FloorOfGraph(int graph)
{
    const Level* level = LevelManager::Instance().level;
    for (MovingFloor* floor : level ? std::span(level->allMovingFloors) : std::span<Ref<MovingFloor>>())
        if (floor && floor->graphMask == graph)
            return floor;
    return nullptr;
}

} // namespace

void AI::CreatePath()
{
    if (!IsPlaying() || !seeker || IsNearEnoughToTarget() || Is(AIState::Retrieving) || Is(AIState::Idle) ||
        Is(AIState::Dead))
        return;
    // Allows one request per frame. One that is still unanswered is replaced, because the bot's state may
    // have changed since.
    if (createPathTimer < createPathDelay && !recalculatingPath)
        return;
    createPathTimer = 0.0f;

    const int graph = LevelManager::Instance().GetBestGraphForTarget(Position(), ToVec3(targetPosition));
    seeker->graphMask = uint32_t(graph);
    MovingFloor* floor = FloorOfGraph(graph);
    auto toFloorSpace = [floor](Vec2 point) {
        return floor ? Flat(floor->GetInverseTransformPoint(ToVec3(point))) : point;
    };
    const Vec2 from = toFloorSpace(Position2D()), to = toFloorSpace(targetPosition);
    requestedFloor = floor;
    auto answer = [this](const Path& found) {
        if (!found.error)
            pathFloor = requestedFloor;
        OnPathComplete(found);
    };
    // With `this` as the requester, no answer comes after a player has taken over the fighter.
    if (Is(AIState::Fleeing))
        seeker->FindPathAway(from, to, fleeDistance, fleeAimStrength, fleeSpread, answer, this);
    else
        seeker->FindPath(from, to, answer, this);
    reachedEndOfPath = false;
    recalculatingPath = true;
}

void AI::OnPathComplete(const Path& found)
{
    recalculatingPath = false;
    if (found.error)
        return;
    path = found;
    hasPath = true;
    currentWaypoint = 0;
    pathLength = found.length;
    if (Is(AIState::Collecting))
        ExtendPathToTarget();
}

// Adds a last point at the target. Paths end short of walls and pits, but a thing to collect may lie a few
// steps further on, or hang over the edge.
void AI::ExtendPathToTarget()
{
    constexpr float farthest = 4.0f, overhang = 0.7f;
    if (pathFloor)
        return;
    const LevelManager& levels = LevelManager::Instance();
    const Vec2 last = GetFinalWaypointPosition(), way = targetPosition - last;
    const Vec2 end =
        levels.IsPointOnHazard(targetPosition) ? targetPosition - Normalized(way) * overhang : targetPosition;
    const bool hasFloor = !levels.IsPointOnHazard(last + way * 0.5f) && !levels.IsPointOnHazard(end);
    if (hasFloor && glm::length(way) < farthest &&
        !Physics::Ray(last, way, glm::length(way), actor->obstacleLayer))
        path.points.push_back(end);
}

Vec2 AI::WaypointPosition(size_t index) const
{
    Vec2 point = path.points[index];
    return pathFloor ? Flat(pathFloor->GetTransformPoint(ToVec3(point))) : point;
}

bool AI::IsPositionCloseToCurrentWaypoint() const
{
    return DistanceTo(GetCurrentWaypointPosition()) <
           nextWaypointDistance * (actor->IsOnWetFloor() ? 2.0f : 1.0f);
}

bool AI::IsPositionTooFarFromCurrentWaypoint() const
{
    return DistanceTo(GetCurrentWaypointPosition()) > currentWaypointTooFarDistance;
}

bool AI::IsTargetPathable() const
{
    return hasPath && glm::distance(GetFinalWaypointPosition(), targetPosition) < 2.0f;
}

bool AI::IsPathOnWalkableNodes() const
{
    const GridPaths& paths = World::Current().Get<GridPaths>();
    return !hasPath || std::all_of(path.nodes.begin() + std::min<std::ptrdiff_t>(1, std::ssize(path.nodes)),
                                   path.nodes.end(), [&](GridNode node) { return paths.IsWalkable(node); });
}

void AI::MoveOnPath(const PathEndDelegate& OnEndReached)
{
    if (actor->IsAiming())
        return;
    moveDir = Lerp(actor->inputMove, Vec2(0.0f),
                   moveInputSpeed * GameClock().delta * (Is(AIState::Fleeing) ? 1.0f : 2.0f));
    if (!hasPath) {
        reachedEndOfPath |= !recalculatingPath;
        return;
    }
    if (!AdvanceOnPath())
        return;
    if (currentWaypoint >= int(path.points.size())) {
        FinishPath(OnEndReached);
        return;
    }
    PushControllerTowardsNextWaypoint();
    AvoidOtherActors();
    AvoidFire();
}

// Goes on to the next waypoint when the current one is reached. Returns false if the bot prefers to stay
// where it is.
bool AI::AdvanceOnPath()
{
    const int count = int(path.points.size());
    while (currentWaypoint < count && IsPositionCloseToCurrentWaypoint()) {
        ++currentWaypoint;
        // Skips the last point if it has no floor.
        if (currentWaypoint == count - 1 &&
            LevelManager::Instance().IsPointOnHazard(GetCurrentWaypointPosition())) {
            if (PercentageTrue(25.0f) && actor->movingFloor) {
                fsm.ChangeState(AIState::Idle);
                return false;
            }
            ++currentWaypoint;
        }
    }
    return true;
}

void AI::FinishPath(const PathEndDelegate& OnEndReached)
{
    DestroyPath();
    moveDir = Vec2(0.0f);
    if (OnEndReached) {
        OnEndReached();
        return;
    }
    if (!actor->IsDashing() && actor->IsPositionTouchingHazard(Position2D() + Facing(), 0) &&
        DistanceTo(targetPosition) > 5.0f && Dash(Facing(), true, true, false, false))
        reasonForLastDash = "AI:395 - dashed because target is on other side of obstacle";
}

// Returns the direction to the next waypoint. On a wet floor it steers against the sliding, which would take
// the bot past the waypoint and into the next pit.
Vec2 AI::WayToWaypoint() const
{
    constexpr float ahead = 0.3f; // seconds
    const Vec2 slide = actor->IsOnWetFloor() ? actor->velocity * ahead : Vec2(0.0f);
    return DirectionTo(GetCurrentWaypointPosition() - slide);
}

void AI::PushControllerTowardsNextWaypoint()
{
    moveDir = Lerp(actor->inputMove, WayToWaypoint(), moveInputSpeed * GameClock().delta);
}

void AI::AvoidOtherActors()
{
    if (!actor->IsDashing())
        DivertAroundObjectsOnLayer(actor->playerLayer);
}

void AI::AvoidFire()
{
    if (actor->IsDashing() || actor->IsInvulnerable())
        return;
    Vec2 ahead = Position2D() + Facing() * 3.0f;
    if (CellManager::Instance().IsPositionTouchingCellType(ahead, CellManager::CellType::Fire, true))
        DivertPath(ahead);
}

void AI::DivertAroundObjectsOnLayer(LayerMask layer)
{
    Hit hit = Physics::Ray(Position2D(), moveDir, divertingDistance, layer, &gameObject());
    if (hit && CanSeePoint(hit.Point()))
        DivertPath(hit.Point());
}

// Sends the bot around a position, but never twice in a row.
void AI::DivertPath(Vec2 avoidPosition)
{
    if (fsm.Last() == AIState::Diverting) {
        ConsiderChangingState();
        return;
    }
    Vec2 way = avoidPosition - Position2D();
    float side = Cross(Facing(), way) < 0.0f ? -1.0f : 1.0f;
    way = Rotated(way, Dice().Range(40.0f, 70.0f) * side);
    targetPosition = Position2D() + way + Normalized(way) * Dice().Range(3.0f, 6.0f);
    fsm.ChangeState(AIState::Diverting);
}

// Sends the bot aside if it is stuck: at a corner that its path cuts, against somebody who pushes back, or
// because no path leads to its target.
void AI::StepAsideWhenStuck()
{
    constexpr float timeout = 1.5f, step = 0.3f;
    const bool mayRest = Is(AIState::Idle) || actor->IsAiming() || actor->IsFrozen() || actor->IsStunned();
    stuckFor += GameClock().delta;
    if (mayRest || DistanceTo(stuckAt) > step) {
        stuckAt = Position2D();
        stuckFor = 0.0f;
    }
    if (stuckFor < timeout)
        return;
    stuckFor = 0.0f;
    targetPosition = Position2D() + FindFreeStep();
    if (Is(AIState::Diverting))
        CreatePath();
    else
        fsm.ChangeState(AIState::Diverting);
}

// Returns the longest step that isn't stopped by a wall or a fighter and doesn't end in a pit. If several are
// equally long, it is a random one of them.
Vec2 AI::FindFreeStep() const
{
    constexpr float reach = 6.0f, apart = 10.0f;
    const float first = Dice().Range(0.0f, 360.0f);
    Vec2 longest(0.0f);
    for (float turn = 0.0f; turn < 360.0f; turn += apart) {
        const Vec2 way = Rotated(Vec2(1.0f, 0.0f), first + turn);
        const Hit hit = Physics::CastCircle(Position2D(), actor->physicsColliderRadius, way, reach,
                                            actor->obstacleLayer | actor->playerLayer, &gameObject());
        const Vec2 step = way * (hit ? hit.distance : reach);
        if (LengthSquared(step) > LengthSquared(longest) + 0.01f &&
            !LevelManager::Instance().IsPointOnHazard(Position2D() + step))
            longest = step;
    }
    return longest;
}

void AI::SetRandomTargetPos()
{
    const LevelManager& levels = LevelManager::Instance();
    if (!levels.level || !levels.levelBoundary)
        return;
    const Vec2 reach = glm::max(levels.levelBoundary->size * 0.5f - 2.0f, Vec2(0.0f));
    float best = -1.0f;
    for (int i = 0; i < 3; ++i) {
        float x = Dice().Range(-reach.x, reach.x), y = Dice().Range(-reach.y, reach.y);
        Vec2 candidate = Rotated({x, y}, levels.level->gameObject().Angle());
        if (float ahead = FacingDot(candidate); ahead > best) {
            best = ahead;
            targetPosition = candidate;
        }
    }
}

void AI::SetRandomTargetPosOnMovingFloor(MovingFloor* floor)
{
    if (!floor || !floor->collider)
        return;
    Box2D area = floor->collider->Bounds();
    float x = Dice().Range(area.low.x, area.high.x), y = Dice().Range(area.low.y, area.high.y);
    targetPosition = {x, y};
}

void AI::ReactToTeleportal()
{
    if (hasPath && currentWaypoint < int(path.points.size()) && IsPositionTooFarFromCurrentWaypoint()) {
        const Vec2 ahead = Position2D() + Facing();
        for (size_t i = path.points.size(); i-- > size_t(currentWaypoint);) {
            float distance = glm::distance(WaypointPosition(i), ahead);
            if (distance < currentWaypointTooFarDistance && distance >= nextWaypointDistance) {
                currentWaypoint = int(i);
                return;
            }
        }
    }
    CreatePath();
}
