// Solid scenery that reacts when it is hit.
#pragma once

#include "engine/physics/Physics.h"
#include "fighters/Player.h"

class InteractiveObstacle : public Component {
public:
    enum class ObstacleMaterial { Stone, Wood, Bamboo, Tree };

    virtual void Interact(Vec2 /*force*/) {} // in the plane, as strong as the blow
    std::string_view RicoSound() const;      // what a disc rings like on it

    Player::DisguiseType disguiseType = Player::DisguiseType::None; // the shape it lends
    ObstacleMaterial obstacleMaterial = ObstacleMaterial::Stone;
    int Id = 0; // within its level, above 0 when other clients hear of hits

    FIELDS(InteractiveObstacle, disguiseType, obstacleMaterial, Id)
};
ENUM_NAMES(InteractiveObstacle::ObstacleMaterial, Stone, Wood, Bamboo, Tree)
