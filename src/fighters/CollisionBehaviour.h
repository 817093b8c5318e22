// Whatever takes part in our own contact handling: fighters, discs, debris, plants, and a fighter's volumes.
//
// The engine tells of overlaps; those who move by hand also tell themselves and what they hit, so the same
// contact may come twice.
#pragma once

#include "engine/physics/Physics.h"

class CollisionBehaviour : public Component {
public:
    // A solid contact that a mover found. The mover gets the surface's normal, which points back at it; what
    // it hit gets the direction from the mover to itself. So either normal points at its receiver.
    virtual void CollisionEnter2D(Vec2 /*normal*/, Collider&) {}
    virtual void CollisionExit2D(Vec2 /*normal*/, Collider&) {}
    virtual void CollisionStay2D(Vec2 /*point*/, Collider&) {}
};
