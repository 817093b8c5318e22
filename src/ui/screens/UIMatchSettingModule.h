// A page of the match settings. The menu shows one at a time; pages derive from this one.
#pragma once

#include "ui/widgets/MenuPage.h"

class UIMatchSettingModule : public MenuPage {
public:
    enum class MatchSetting { GameMode, Teams, BotDifficulty, Rules, Modifiers, TeamsMatch };

    MatchSetting matchSetting = MatchSetting::GameMode;

    FIELDS_AFTER(MenuPage, UIMatchSettingModule, matchSetting)
};
ENUM_NAMES(UIMatchSettingModule::MatchSetting, GameMode, Teams, BotDifficulty, Rules, Modifiers, TeamsMatch)
