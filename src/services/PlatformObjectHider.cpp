#include "services/PlatformObjectHider.h"

COMPONENT(PlatformObjectHider)

void PlatformObjectHider::OnCreated()
{
    bool isListed = std::find(platforms.begin(), platforms.end(), current) != platforms.end();
    gameObject().SetActive(isListed == showOnlyOnPlatforms);
}
