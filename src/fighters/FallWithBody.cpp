#include "fighters/FallWithBody.h"

#include "fighters/Actor.h"
#include "fighters/characters/Character.h"

COMPONENT(FallWithBody)

void FallWithBody::OnStart()
{
    rest = gameObject().LocalPosition();
}

void FallWithBody::OnFrame()
{
    const auto* fighter = GetInParents<Actor>();
    const GameObject* hip = fighter && fighter->character ? fighter->character->hipJoint.Get() : nullptr;
    // After the fall it stays below, where it fades out.
    if (!hip || (!fighter->IsAlive() && !fighter->isFalling))
        return;
    gameObject().SetLocalPosition(rest);
    if (fighter->isFalling)
        SetPosition(Position() + hip->Position() -
                    ToVec3(fighter->Position2D(), fighter->character->hipJointPosZ));
}
