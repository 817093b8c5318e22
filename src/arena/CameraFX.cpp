#include "arena/CameraFX.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(CameraFX)

void CameraFX::ResetCamera()
{
    NotBuiltYet();
}
