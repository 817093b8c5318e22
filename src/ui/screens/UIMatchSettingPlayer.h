// A player of the online room, shown in the column of their team beside the vote for a game mode.
#pragma once

#include "ui/widgets/UIPlayer.h"

class UIMatchSettingPlayer : public UIPlayer {
public:
    using UIPlayer::SetupUIPlayer;
    // `id` is the player's index in PlayerManager::players.
    void SetupUIPlayer(int id, const Template* setCharacter, int ofTeam);

    Ref<Text> playerNameTxt;

    FIELDS(UIMatchSettingPlayer, playerNameTxt)
};
