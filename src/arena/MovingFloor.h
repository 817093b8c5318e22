// A platform that moves from stop to stop for the whole round and carries what is on it. It has its own grid
// for fire and ice, and its own path graph, which stays at the floor's starting position.
#pragma once

#include "arena/CellManager.h"
#include "arena/RoundPace.h"

class MovingFloor : public Component {
public:
    enum class MovementType { linear, circular, eased, supercircular, easedsoft };

    void OnStart() override;
    void OnStep() override;

    void StartMoving();
    void ToggleTargetPosition(); // starts moving to the next stop
    // Returns the current position of a point that moves with the floor. `point` is its position when the
    // floor is at its starting position. GetInverseTransformPoint does the reverse.
    Vec3 GetTransformPoint(Vec3 point) const;
    Vec3 GetInverseTransformPoint(Vec3 point) const;

    int posIndex = 0;
    std::vector<Vec3> positionRotations; // stops relative to its parent: x, y and angle in degrees
    bool useRotations = false;
    MovementType movementType = MovementType::linear;
    Vec2 startPos{0.0f}, targetPos{0.0f};
    float zPos = 0.0f;
    float startRot = 0.0f, targetRot = 0.0f;
    Vec2 lastPos{0.0f};
    Vec2 velocity{0.0f};
    Ref<Collider> collider;
    float movePercent = 0.0f;
    float moveDur = 0.0f, newMoveDur = 0.0f;
    float moveDurMin = 0.5f, moveDurMax = 0.5f; // seconds between two stops
    bool isMoving = false;
    int graphMask = 0; // mask of its path graph
    float cellGridWidth = 0.0f, cellGridHeight = 0.0f;
    CellManager::Grid cellGrid;

    FIELDS(MovingFloor, posIndex, positionRotations, useRotations, movementType, moveDurMin, moveDurMax,
           graphMask, cellGridWidth, cellGridHeight)

private:
    void Move();
    Vec2 PositionAt(float progress) const;
    RoundPace pace;
    Pose startPose; // world position and rotation at the start
};
ENUM_NAMES(MovingFloor::MovementType, linear, circular, eased, supercircular, easedsoft)
