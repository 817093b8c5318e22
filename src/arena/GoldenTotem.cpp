#include "arena/GoldenTotem.h"

#include "settings/SettingsManager.h"

COMPONENT(GoldenTotem)

void GoldenTotem::OnStart()
{
    if (SettingsManager::Instance().matchType != MatchType::GoldenDisc)
        gameObject().Destroy();
}
