// Solid scenery that reacts when it is hit.
#pragma once

#include "engine/physics/Physics.h"
#include "fighters/DisguiseType.h"

class InteractiveObstacle : public Component {
public:
    enum class ObstacleMaterial { Stone, Wood, Bamboo, Tree };

    // Called when a disc, a melee attack, a dash or a stunned fighter hits it, but not when a fighter walks
    // into it. Explosions call it only for a WobblyObstacle.
    virtual void Interact(Vec2 /*force*/) {}
    std::string_view RicochetSound() const; // the sound of a disc that bounces off it

    DisguiseType disguiseType = DisguiseType::None; // what players can disguise themselves as near it
    ObstacleMaterial obstacleMaterial = ObstacleMaterial::Stone;
    int Id = 0; // unique in its level; above 0 if hits are sent to the other clients

    FIELDS(InteractiveObstacle, disguiseType, obstacleMaterial, Id)
};
ENUM_NAMES(InteractiveObstacle::ObstacleMaterial, Stone, Wood, Bamboo, Tree)
