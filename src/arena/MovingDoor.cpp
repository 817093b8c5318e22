#include "arena/MovingDoor.h"

#include "arena/ColorFlash.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "engine/animation/Easing.h"
#include "fighters/Actor.h"

COMPONENT(MovingDoor)

void MovingDoor::OnStart()
{
    if (!doorCollider)
        doorCollider = GetInChildren<Collider>(true);
    if (!doorRenderer)
        doorRenderer = GetInChildren<Renderer>(true);
    Vec3 place = gameObject().LocalPosition();
    place.z = isClosed ? closedZ : openZ;
    gameObject().SetLocalPosition(place);
    startPos = targetPos = place;
    if (doorCollider) {
        doorBounds = doorCollider->Bounds();
        doorCollider->SetEnabled(isClosed);
    }
    if (doorRenderer)
        doorRenderer->isVisible = isClosed;
}

void MovingDoor::ToggleTargetPosition(Actor* activator)
{
    if (!isClosed && !canClose)
        return;
    startPos.z = isClosed ? closedZ : openZ;
    targetPos.z = isClosed ? openZ : closedZ;
    isClosed = !isClosed;
    movePercent = isMoving ? 1.0f - movePercent : 0.0f;
    isMoving = true;
    if (activator) {
        activatorColor = activator->CharacterColor();
        flashRoutine.Stop();
        flashRoutine = Start(FlashAndFade({&doorRenderer, 1}, activatorColor, flashDuration));
    }
}

void MovingDoor::OnStep()
{
    if (!isMoving)
        return;
    if (movePercent < 1.0f) {
        movePercent += Clock::Step / moveDur;
        gameObject().SetLocalPosition(Lerp(startPos, targetPos, Easing::EaseIn(Clamp01(movePercent))));
    } else {
        gameObject().SetLocalPosition(targetPos);
        isMoving = false;
    }
    float top = Position().z - doorHeight;
    if (doorCollider && top != 0.0f && doorCollider->IsEnabled() != (top < 0.0f))
        SetSolid(top < 0.0f);
}

void MovingDoor::SetSolid(bool solid)
{
    doorCollider->SetEnabled(solid);
    if (doorRenderer)
        doorRenderer->isVisible = solid;
    LevelManager& levels = LevelManager::Instance();
    if (levels.level)
        levels.level->UpdateObstacles();
    levels.RescanGraphArea(doorBounds, true);
}
