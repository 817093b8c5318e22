// Shows fighters side by side, in every state that players must be able to tell apart.
#pragma once

#include "engine/object/World.h"

// Calls `onPlaced` with the place and the name of each state, and runs the world until all states are well
// visible.
void PoseFighters(const std::function<void(Vec3 place, std::string_view name)>& onPlaced);
