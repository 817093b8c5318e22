// Enums of gameplay that are sent in messages, as numbers.
#pragma once

#include "engine/data/Fields.h"

// How a disc moves.
NAMED_ENUM(DiscMovement, Throwing, Returning, Free, Dropped, Squished, Controlled)

// Whether a fighter holds the golden disc, or has thrown or dropped it.
NAMED_ENUM(GoldenDiscState, No, IsHolding, IsThrown, IsDropped)

// Why a disc leaves play.
NAMED_ENUM(PickType, PickedUp, Burst, Vanished, GoldenReset, Exploded)

// Why a fighter drops its discs. For Bumped, no message is sent to the other clients.
NAMED_ENUM(DropType, Bumped, Died, Disarmed)

// What a player does for the others to see. A dead one can ask to be revived. DropIn: a human takes over a
// bot during the match, which pushes everybody nearby away.
NAMED_ENUM(GestureType, Wave, HeroPose, AskForRevival, DropIn)

// What a shield has stopped.
NAMED_ENUM(ShieldHit, FireCell, Disc, Melee, Explosion, Delayed)
