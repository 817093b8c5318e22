// A block that a switch sinks into the floor or raises out of it. It blocks while any of it stands above the
// floor, and hurts nobody.
#pragma once

#include "engine/physics/Physics.h"

class Actor;
class Renderer;

class MovingDoor : public Component {
public:
    void OnStart() override;
    void OnStep() override;

    void ToggleTargetPosition(Actor* activator);

    Ref<Renderer> doorRenderer; // the first of each on it, unless the template names them
    Ref<Collider> doorCollider;
    float movePercent = 0.0f;
    float moveDur = 0.25f;
    bool isMoving = false;
    bool isClosed = true;
    bool canClose = true; // once open
    float closedZ = 0.0f, openZ = 2.0f;
    Vec3 startPos{0.0f}, targetPos{0.0f};
    Box2D doorBounds;
    float doorHeight = 0.75f; // half of it
    Color activatorColor;
    float flashDuration = 0.6f;
    SequenceHandle flashRoutine;

    FIELDS(MovingDoor, doorRenderer, doorCollider, moveDur, isClosed, canClose, closedZ, openZ, doorHeight,
           flashDuration)

private:
    void BecomeSolid(bool solid);
};
