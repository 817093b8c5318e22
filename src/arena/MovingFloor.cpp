#include "arena/MovingFloor.h"

#include "engine/animation/Easing.h"
#include "engine/data/Random.h"
#include "online/ServerConfig.h"

COMPONENT(MovingFloor)

namespace {

float NotNegative(float degrees)
{
    return degrees < 0.0f ? Wrap360(degrees) : degrees;
}

// Returns how much of a rotation is done, from 0 to 1. `now` was read from the object, so it can be off by
// 360 degrees.
float ShareOfTurn(float from, float to, float now)
{
    float span = to - from;
    if (std::abs(span) < 0.001f)
        return 0.0f;
    float done = DeltaAngle(from, now);
    if (std::abs(done) > 0.1f && done * span < 0.0f)
        done += span > 0.0f ? 360.0f : -360.0f;
    return Clamp01(done / span);
}

} // namespace

void MovingFloor::OnStart()
{
    collider = Get<Collider>();
    zPos = gameObject().LocalPosition().z;
    lastPos = Position2D();
    isMoving = false;
    moveDur = moveDurMin;
    startPose = gameObject().WorldPose();
    cellGrid = CellManager::Grid(int(std::lrint(cellGridWidth / CellManager::cellSize)),
                                 int(std::lrint(cellGridHeight / CellManager::cellSize)));
}

void MovingFloor::StartMoving()
{
    if (positionRotations.size() >= 2)
        ToggleTargetPosition();
    else
        Log::Warning("The moving floor {0} stands still: it needs at least two positionRotations",
                     gameObject().Name());
}

void MovingFloor::ToggleTargetPosition()
{
    ServerConfig::ins.SeedOnline(1);
    newMoveDur = Random::Synced().Range(moveDurMin, moveDurMax);

    size_t count = positionRotations.size();
    Vec3 start = positionRotations[size_t(posIndex) % count];
    posIndex = int((size_t(posIndex) + 1) % count);
    Vec3 target = positionRotations[size_t(posIndex)];
    startPos = Flat(start);
    targetPos = Flat(target);

    if (useRotations) {
        float angle = Wrap360(gameObject().LocalEuler().z);
        startRot = NotNegative(start.z);
        targetRot = NotNegative(target.z);
        if (targetRot == 0.0f && angle > 180.0f)
            targetRot = 360.0f; // continue in the same direction
        movePercent = ShareOfTurn(startRot, targetRot, angle);
    } else {
        float distance = glm::distance(startPos, targetPos);
        Vec2 position = Flat(gameObject().LocalPosition());
        movePercent = distance > 0.001f ? Clamp01(glm::distance(position, startPos) / distance) : 0.0f;
    }
    isMoving = true;
}

void MovingFloor::OnStep()
{
    if (!isMoving)
        return;
    for (int steps = pace.StepsDue(); steps > 0; --steps)
        Move();
    velocity = (Position2D() - lastPos) / Clock::Step;
    lastPos = Position2D();
}

void MovingFloor::Move()
{
    if (movePercent < 1.0f) {
        moveDur = std::max(Lerp(moveDur, newMoveDur, Clock::Step), Clock::Step);
        movePercent += Clock::Step / moveDur;
        gameObject().SetLocalPosition(ToVec3(PositionAt(movePercent), zPos));
        if (useRotations)
            gameObject().SetLocalRotation(TurnZ(Lerp(startRot, targetRot, movePercent)));
    } else {
        gameObject().SetLocalPosition(ToVec3(targetPos, zPos));
        if (useRotations)
            gameObject().SetLocalRotation(TurnZ(targetRot));
        ToggleTargetPosition();
    }
}

Vec2 MovingFloor::PositionAt(float progress) const
{
    float p = Clamp01(progress);
    auto each = [this](float x, float y) {
        return Vec2(Lerp(startPos.x, targetPos.x, x), Lerp(startPos.y, targetPos.y, y));
    };
    float soft = Easing::EaseInOut(p);
    switch (movementType) {
    case MovementType::linear:
        return each(p, p);
    case MovementType::circular:
        return posIndex % 2 == 0 ? each(Easing::EaseIn(p), Easing::EaseOut(p))
                                 : each(Easing::EaseOut(p), Easing::EaseIn(p));
    case MovementType::eased:
        return each(Easing::CubicInOut(p), soft);
    case MovementType::easedsoft:
        return each(soft, soft);
    case MovementType::supercircular:
        return Lerp(Lerp(startPos, startPos + targetPos, soft), Lerp(startPos + targetPos, targetPos, soft),
                    Easing::SubtleOutIn(p));
    }
    return targetPos;
}

Vec3 MovingFloor::GetTransformPoint(Vec3 point) const
{
    return gameObject().WorldPose().Point(startPose.ToLocal(point));
}

Vec3 MovingFloor::GetInverseTransformPoint(Vec3 point) const
{
    return startPose.Point(gameObject().WorldPose().ToLocal(point));
}
