#include "arena/CameraMagnet.h"

COMPONENT(CameraMagnet)
