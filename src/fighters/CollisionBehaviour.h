// Base class of everything with its own contact handling: fighters, discs, debris, plants, and the trigger
// volumes of fighters.
//
// The engine reports overlaps. Objects that move by their own code also report contacts, to themselves and to
// what they hit, so the same contact may be reported twice.
#pragma once

#include "engine/physics/Physics.h"

class CollisionBehaviour : public Component {
public:
    // Called on both sides of a solid contact that a moving object has found. The moving object gets the
    // normal of the surface, which points back at it. The other one gets the direction from the moving object
    // to itself. So either normal points at its receiver.
    virtual void CollisionEnter2D(Vec2 /*normal*/, Collider&) {}
    virtual void CollisionExit2D(Vec2 /*normal*/, Collider&) {}
    virtual void CollisionStay2D(Vec2 /*point*/, Collider&) {}
};
