// Lines for debugging, which are visible for some seconds.
#pragma once

#include "engine/Common.h"
#include "engine/Maths.h"

namespace DebugLines {

void Draw(Vec2 from, Vec2 to, Color colour, float seconds);
void DrawBox(Vec2 centre, Vec2 size, Color colour, float seconds);

} // namespace DebugLines
