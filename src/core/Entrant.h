// Who wants to play in a match, as he has chosen.
#pragma once

#include "fighters/PlayerType.h"

class Character;
struct UserInfo;

struct Entrant {
    int playerID = 0;
    PlayerType playerType = PlayerType::Human;
    int team = 0;                   // 0 none, 1, 2
    Character* character = nullptr; // whose body and hat he wears
    int inputPlayerID = 0;          // whose keys or pad he has
    std::shared_ptr<UserInfo> userInfo;
};
