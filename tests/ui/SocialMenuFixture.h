// Test fixture for menus that show other players: friends, chat and invitations.
#pragma once

#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/AccountMessages.h"
#include "tests/core/MatchFixture.h"
#include "ui/framework/UIManager.h"

struct SocialMenuTest : MatchTest {
    SocialMenuTest()
    {
        people.Listen();
        ui.PopAllMenus();
        ui.RemoveAllOverlayMenu(false);
    }

    PlayerManager& people = PlayerManager::Instance();
    UIManager& ui = UIManager::Instance();
};
