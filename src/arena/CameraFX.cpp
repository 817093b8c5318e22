#include "arena/CameraFX.h"

#include "arena/Camera3D.h"

COMPONENT(CameraFX)

void CameraFX::ResetCamera()
{
    Camera3D::Instance().Reset();
}
