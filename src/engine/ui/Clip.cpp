#include "engine/ui/Clip.h"

COMPONENT(Clip)
