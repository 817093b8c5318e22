// A door that a switch lowers into the floor or raises again. It is solid while any part of it is above the
// floor, and doesn't hurt anybody.
#pragma once

#include "engine/physics/Physics.h"

class Actor;
class Renderer;

class MovingDoor : public Component {
public:
    void OnStart() override;
    void OnStep() override;

    void ToggleTargetPosition(Actor* activator);

    // Renderer and collider: by default the first ones on this object and its children.
    Ref<Renderer> doorRenderer;
    Ref<Collider> doorCollider;
    float movePercent = 0.0f;
    float moveDur = 0.25f;
    bool isMoving = false;
    bool isClosed = true;
    bool canClose = true; // whether it can close again after it has opened
    float closedZ = 0.0f, openZ = 2.0f;
    Vec3 startPos{0.0f}, targetPos{0.0f};
    Box2D doorBounds;
    float doorHeight = 0.75f; // half its height
    Color activatorColor;
    float flashDuration = 0.6f;
    SequenceHandle flashRoutine;

    FIELDS(MovingDoor, doorRenderer, doorCollider, moveDur, isClosed, canClose, closedZ, openZ, doorHeight,
           flashDuration)

private:
    void SetSolid(bool solid);
};
