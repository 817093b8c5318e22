// Numbers of play that travel inside messages.
#pragma once

#include "engine/data/Fields.h"

// How a disc moves.
enum class DiscMovement : int { Throwing, Returning, Free, Dropped, Squished, Controlled };
ENUM_NAMES(DiscMovement, Throwing, Returning, Free, Dropped, Squished, Controlled)

// What a player has to do with the golden disc.
enum class GoldenDiscState : int { No, IsHolding, IsThrown, IsDropped };
ENUM_NAMES(GoldenDiscState, No, IsHolding, IsThrown, IsDropped)

// Why a disc leaves play.
enum class PickType : int { PickedUp, Burst, Vanished, GoldenReset, Exploded };
ENUM_NAMES(PickType, PickedUp, Burst, Vanished, GoldenReset, Exploded)

// Why a fighter lets go of its discs. Of a bump the others aren't told.
enum class DropType : int { Bumped, Died, Disarmed };
ENUM_NAMES(DropType, Bumped, Died, Disarmed)

// What a shield has stopped.
enum class ShieldHit : int { FireCell, Disc, Melee, Explosion, Delayed };
ENUM_NAMES(ShieldHit, FireCell, Disc, Melee, Explosion, Delayed)
