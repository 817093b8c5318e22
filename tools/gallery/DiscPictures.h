// Shows every kind of disc, explosion and pickup side by side, and the cards for powerups.
#pragma once

#include "engine/object/World.h"

// Calls `onPlaced` with the place and the name of each object. The world must run for a moment before it is
// drawn.
void LayOutDiscs(const std::function<void(Vec3 place, std::string_view name)>& onPlaced);
void LayOutCards(GameObject& canvas);
