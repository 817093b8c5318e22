// Fighters in every state that a player must tell apart, side by side.
#pragma once

#include "engine/object/World.h"

// Tells where each stands and what it shows. The world needs to run a moment before it is drawn.
void PoseFighters(const std::function<void(Vec3 place, std::string_view name)>& tell);
