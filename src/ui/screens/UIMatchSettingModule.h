// A page of the match settings menu, which shows one page at a time. Pages with functions of their own derive
// from this class.
#pragma once

#include "ui/widgets/MenuPage.h"

class UIMatchSettingModule : public MenuPage {
public:
    enum class MatchSetting { GameMode, Teams, BotDifficulty, Rules, Modifiers, TeamsMatch };

    MatchSetting matchSetting = MatchSetting::GameMode;

    FIELDS_AFTER(MenuPage, UIMatchSettingModule, matchSetting)
};
ENUM_NAMES(UIMatchSettingModule::MatchSetting, GameMode, Teams, BotDifficulty, Rules, Modifiers, TeamsMatch)
