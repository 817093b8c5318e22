// A platform that travels from stop to stop for the whole round. It carries what stands on it, has fire and
// ice of its own, and a path graph that stays in its starting place.
#pragma once

#include "arena/CellManager.h"
#include "arena/RoundPace.h"

class MovingFloor : public Component {
public:
    enum class MovementType { linear, circular, eased, supercircular, easedsoft };

    void OnStart() override;
    void OnStep() override;

    void StartMoving();
    void ToggleTargetPosition();                     // the next leg
    Vec3 GetTransformPoint(Vec3 point) const;        // from the starting place to where it is now
    Vec3 GetInverseTransformPoint(Vec3 point) const; // and back

    int posIndex = 0;
    std::vector<Vec3> positionRotations; // stops under its parent: x, y, and degrees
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
    float moveDurMin = 0.5f, moveDurMax = 0.5f; // seconds a leg
    bool isMoving = false;
    int graphMask = 0; // its path graph
    float cellGridWidth = 0.0f, cellGridHeight = 0.0f;
    CellManager::Grid cellGrid;

    FIELDS(MovingFloor, posIndex, positionRotations, useRotations, movementType, moveDurMin, moveDurMax,
           graphMask, cellGridWidth, cellGridHeight)

private:
    void Move();
    Vec2 PlaceAt(float progress) const;
    RoundPace pace;
    Pose startPose; // in the world
};
ENUM_NAMES(MovingFloor::MovementType, linear, circular, eased, supercircular, easedsoft)
