// The powerups. Each is one bit, so that an int can hold a set of them. The values are stored and sent, so
// they must not change.
#pragma once

#include "engine/data/Fields.h"

// Levels choose a powerup by a random index into this list, so all clients must have the same order. Add a
// new powerup at the end, with the next free bit. The compiler and `./test -R content` then say what else it
// needs.
#define POWERUPS(POWERUP)                                                                                    \
    POWERUP(ExplosiveDisc, 5)                                                                                \
    POWERUP(MultiDisc, 6)                                                                                    \
    POWERUP(TeleportDisc, 7)                                                                                 \
    POWERUP(FireDisc, 8)                                                                                     \
    POWERUP(SlimeDisc, 10)                                                                                   \
    POWERUP(MoveFaster, 1)                                                                                   \
    POWERUP(DashThroughWalls, 2)                                                                             \
    POWERUP(Disguise, 11)                                                                                    \
    POWERUP(ExtraDisc, 9)                                                                                    \
    POWERUP(Shield, 4)                                                                                       \
    POWERUP(ControlledDisc, 13)                                                                              \
    POWERUP(ShrinkingBounds, 14)                                                                             \
    POWERUP(ReverseInputs, 3)                                                                                \
    POWERUP(TimeImmune, 12)

#define POWERUP_VALUE(name, number) name = 1 << number,
#define POWERUP_NAME(name, number) {#name, 1 << number},
#define POWERUP_IN_SET(name, number) | 1 << number

namespace Powerups {

enum Type : int {
    None = 0, // on a pickup: chosen at random when it is collected
    POWERUPS(POWERUP_VALUE)
};
constexpr int All = 0 POWERUPS(POWERUP_IN_SET);
constexpr int Offered = All & ~TimeImmune; // can be enabled in the match settings

inline std::span<const std::pair<std::string_view, int64_t>> NamesOf(Type)
{
    static constexpr std::pair<std::string_view, int64_t> names[] = {{"None", 0}, POWERUPS(POWERUP_NAME)};
    return names;
}

} // namespace Powerups

#undef POWERUP_VALUE
#undef POWERUP_NAME
#undef POWERUP_IN_SET

using PowerupType = Powerups::Type;
