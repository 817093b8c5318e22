// One participant of a match, as chosen in the lobby.
#pragma once

#include "fighters/PlayerType.h"
#include "protocol/Teams.h"

class Character;
struct UserInfo;

struct Entrant {
    int playerID = 0;
    PlayerType playerType = PlayerType::Human;
    int team = Teams::None;
    Character* character = nullptr; // chosen in the lobby; the player gets a body and hat like it
    int inputPlayerID = 0;          // id of the InputPlayer whose keys or pad they use
    std::shared_ptr<UserInfo> userInfo;
};
