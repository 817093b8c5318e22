#include "ui/screens/MenuTitleMatchSettings.h"

#include "engine/ui/Graphic.h"
#include "settings/SettingsManager.h"

COMPONENT(MenuTitleMatchSettings)

void MenuTitleMatchSettings::UpdateTitle()
{
    const SettingsManager& settings = SettingsManager::Instance();
    if (!text)
        return;
    if (settings.matchType == MatchType::KingOfTheHill)
        text->text = "KING OF THE HILL";
    else if (settings.teamMatch)
        text->text = "TEAM MATCH";
    else if (settings.matchType == MatchType::DeathMatch)
        text->text = "DEATH MATCH";
    else if (settings.matchType == MatchType::GoldenDisc)
        text->text = "GOLDEN SKIMMEREL";
}
