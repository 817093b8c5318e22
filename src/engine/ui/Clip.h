// Nothing below this object is seen or touched outside its rectangle. What lies wholly outside costs nothing:
// a child there is left out with all that is in it. The rectangle stands upright.
#pragma once

#include "engine/object/ComponentType.h"

class Clip : public Component {};
