// A test in which other people call and write.
#pragma once

#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/AccountMessages.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/UIManager.h"

struct AmongPeople : MatchTest {
    AmongPeople()
    {
        people.Listen();
        ui.PopAllMenus();
        ui.RemoveAllOverlayMenu(false);
    }

    PlayerManager& people = PlayerManager::Instance();
    UIManager& ui = UIManager::Instance();
};
