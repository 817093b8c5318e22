// Solid scenery that reacts when it is hit.
#pragma once

#include "engine/physics/Physics.h"
#include "fighters/DisguiseType.h"

class InteractiveObstacle : public Component {
public:
    enum class ObstacleMaterial { Stone, Wood, Bamboo, Tree };

    // By discs, blows and dashes; who only walks into it does nothing. The force lies in the plane.
    virtual void Interact(Vec2 /*force*/) {}
    std::string_view RicoSound() const; // what a disc rings like on it

    DisguiseType disguiseType = DisguiseType::None; // the shape it lends
    ObstacleMaterial obstacleMaterial = ObstacleMaterial::Stone;
    int Id = 0; // within its level, above 0 when other clients hear of hits

    FIELDS(InteractiveObstacle, disguiseType, obstacleMaterial, Id)
};
ENUM_NAMES(InteractiveObstacle::ObstacleMaterial, Stone, Wood, Bamboo, Tree)
