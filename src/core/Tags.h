// Tags that identify objects in the arena.
#pragma once

#include "engine/object/Names.h"

namespace Tags {
inline const Tag Player{"Player"};
inline const Tag Enemy{"Enemy"};
inline const Tag Disc{"Disc"};
inline const Tag Grenade{"Grenade"};
inline const Tag Powerup{"Powerup"};
inline const Tag DamageCollider{"DamageCollider"};
inline const Tag MeleeCollider{"MeleeCollider"};
inline const Tag ShieldCollider{"ShieldCollider"};
inline const Tag DisarmCollider{"DisarmCollider"};
inline const Tag PickupCollider{"PickupCollider"};
inline const Tag Explosion{"Explosion"};
inline const Tag ExplosionFire{"ExplosionFire"};
inline const Tag ExplosionFreeze{"ExplosionFreeze"};
inline const Tag InteractiveObstacle{"InteractiveObstacle"};
inline const Tag MovingObstacle{"MovingObstacle"};
inline const Tag MovingFloor{"MovingFloor"};
inline const Tag Teleportal{"Teleportal"};
inline const Tag Plant{"Plant"};
inline const Tag Switch{"Switch"};
inline const Tag OOB{"OOB"};
inline const Tag Hazard{"Hazard"};
inline const Tag Ice{"Ice"};
inline const Tag SpawnPoint{"SpawnPoint"};
} // namespace Tags
