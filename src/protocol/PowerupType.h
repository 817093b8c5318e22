// The powerups. Each is one bit, so that a set of them is an int. The numbers are stored and sent.
#pragma once

#include "engine/data/Fields.h"

namespace Powerups {

enum Type : int {
    None = 0, // on a pickup: drawn when it is collected
    MoveFaster = 1 << 1,
    DashThroughWalls = 1 << 2,
    ReverseInputs = 1 << 3,
    Shield = 1 << 4,
    ExplosiveDisc = 1 << 5,
    MultiDisc = 1 << 6,
    TeleportDisc = 1 << 7,
    FireDisc = 1 << 8,
    ExtraDisc = 1 << 9,
    SlimeDisc = 1 << 10,
    Disguise = 1 << 11,
    TimeImmune = 1 << 12,
    ControlledDisc = 1 << 13,
    ShrinkingBounds = 1 << 14,
};
ENUM_NAMES(Type, None, MoveFaster, DashThroughWalls, ReverseInputs, Shield, ExplosiveDisc, MultiDisc,
           TeleportDisc, FireDisc, ExtraDisc, SlimeDisc, Disguise, TimeImmune, ControlledDisc,
           ShrinkingBounds)

} // namespace Powerups

using PowerupType = Powerups::Type;
