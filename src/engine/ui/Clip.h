// Clips everything below this object to its rectangle, for drawing and for touches. Children that are
// completely outside are skipped with all that they contain. The rectangle can't be rotated.
#pragma once

#include "engine/object/ComponentType.h"

class Clip : public Component {};
