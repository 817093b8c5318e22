// A page of the match settings. The menu shows one at a time; pages derive from this one.
#pragma once

#include "engine/object/Template.h"

class UIMatchSettingModule : public Component {
public:
    enum class MatchSetting { GameMode, Teams, BotDifficulty, Rules, Modifiers, TeamsMatch };

    virtual void Enable();
    virtual void Disable();

    MatchSetting matchSetting = MatchSetting::GameMode;
    Ref<GameObject> initialSelection, lastSelection;

    FIELDS(UIMatchSettingModule, matchSetting, initialSelection)
};
ENUM_NAMES(UIMatchSettingModule::MatchSetting, GameMode, Teams, BotDifficulty, Rules, Modifiers, TeamsMatch)
