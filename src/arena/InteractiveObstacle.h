// Solid scenery that reacts when it is hit.
#pragma once

#include "engine/physics/Physics.h"
#include "fighters/DisguiseType.h"

class InteractiveObstacle : public Component {
public:
    enum class ObstacleMaterial { Stone, Wood, Bamboo, Tree };

    // Called when a disc, a melee attack, a dash or a stunned fighter hits it, but not when a fighter walks
    // into it. Dashes don't call it for a DestructableObstacle. Explosions call it only for a WobblyObstacle.
    virtual void Interact(Vec2 /*force*/) {}
    std::string_view RicochetSound() const; // the sound of a disc that bounces off it

    DisguiseType disguiseType = DisguiseType::None; // what players can disguise themselves as near it
    ObstacleMaterial obstacleMaterial = ObstacleMaterial::Stone;
    int Id = 0; // unique in its level; other clients ignore hits on it if this is 0

    FIELDS(InteractiveObstacle, disguiseType, obstacleMaterial, Id)
};
ENUM_NAMES(InteractiveObstacle::ObstacleMaterial, Stone, Wood, Bamboo, Tree)
