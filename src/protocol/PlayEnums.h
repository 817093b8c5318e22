// Numbers of play that travel inside messages.
#pragma once

#include "engine/data/Fields.h"

// How a disc moves.
NAMED_ENUM(DiscMovement, Throwing, Returning, Free, Dropped, Squished, Controlled)

// What a player has to do with the golden disc.
NAMED_ENUM(GoldenDiscState, No, IsHolding, IsThrown, IsDropped)

// Why a disc leaves play.
NAMED_ENUM(PickType, PickedUp, Burst, Vanished, GoldenReset, Exploded)

// Why a fighter lets go of its discs. Of a bump the others aren't told.
NAMED_ENUM(DropType, Bumped, Died, Disarmed)

// What a shield has stopped.
NAMED_ENUM(ShieldHit, FireCell, Disc, Melee, Explosion, Delayed)
