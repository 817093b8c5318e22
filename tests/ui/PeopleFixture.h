// A test in which other people call and write. Afterwards nobody remembers them.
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
        people.roleData = {};
        ui.PopAllMenus();
        ui.RemoveAllOverlayMenu(false);
    }
    ~AmongPeople() override
    {
        people.mInit = false; // the next login forgets the lines
        MsgListener::SendMessage(ListenerType::G2C_SyncPlayerData, G2C_SyncPlayerData{C_PlayerData{}});
        people.ClearPlayer();
        people.unInit();
        people.roleData = {};
        people.friendFansData.clear();
        people.friendIdolsData.clear();
        people.teamList.clear();
        ServerConfig::ins = {};
    }

    PlayerManager& people = PlayerManager::Instance();
    UIManager& ui = UIManager::Instance();
};
