// The physics layers of the arena. content/layers.txt says which of them report overlaps with each other.
#pragma once

#include "engine/object/Names.h"

namespace Layers {
inline const Layer Default{"Default"};
inline const Layer UI{"UI"};
inline const Layer Player{"Player"};
inline const Layer PlayerVolume{"PlayerVolume"}; // triggers for hits, shields and pickups; not the body
inline const Layer PlayerInsides{"PlayerInsides"};
inline const Layer PlayerDeath{"PlayerDeath"};
inline const Layer Projectile{"Projectile"};
inline const Layer Collectables{"Collectables"};
inline const Layer Debris{"Debris"};
inline const Layer Teleportal{"Teleportal"};
inline const Layer Obstacle{"Obstacle"};
inline const Layer Floor{"Floor"};
inline const Layer MovingFloor{"MovingFloor"};
inline const Layer WetFloor{"WetFloor"};
inline const Layer Water{"Water"};
inline const Layer Hazard{"Hazard"};
inline const Layer Switch{"Switch"};
inline const Layer Trap{"Trap"};
inline const Layer Plant{"Plant"};
inline const Layer Fire{"Fire"};
} // namespace Layers
