// Fighters in every state that a player must tell apart, side by side.
#pragma once

#include "engine/object/World.h"

// Tells where each stands and what it shows, and runs the world until all are in the midst of it.
void PoseFighters(const std::function<void(Vec3 place, std::string_view name)>& tell);
