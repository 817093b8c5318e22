// A player of the room in his team's column, beside the vote for a mode.
#pragma once

#include "ui/widgets/UIPlayer.h"

class UIMatchSettingPlayer : public UIPlayer {
public:
    using UIPlayer::SetupUIPlayer;
    // id: his place among the room's players.
    void SetupUIPlayer(int id, const Template* setCharacter, int ofTeam);

    Ref<Text> playerNameTxt;

    FIELDS(UIMatchSettingPlayer, playerNameTxt)
};
