// Every kind of disc, blast and pickup, and the cards, side by side.
#pragma once

#include "engine/object/World.h"

// Tells where each stands and what it shows. The world needs to run a moment before it is drawn.
void LayOutDiscs(const std::function<void(Vec3 place, std::string_view name)>& tell);
void LayOutCards(GameObject& canvas);
