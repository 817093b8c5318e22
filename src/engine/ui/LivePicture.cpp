#include "engine/ui/LivePicture.h"

COMPONENT(LivePicture)
