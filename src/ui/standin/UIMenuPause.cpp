#include "ui/standin/UIMenuPause.h"

#include "core/GameManager.h"
#include "engine/input/InputMapping.h"
#include "fighters/Player.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIMenuPause)
COMPONENT(ContinueOnTap)

void UIMenuPause::OnFrame()
{
    if (GameClock().frame <= openedIn + 1) // the press that opened it
        return;
    bool isPressed = World::Current().Get<InputMapping>().WasKeyPressed(Key::Escape) ||
                     GameManager::Instance().GetButtonDownAllPlayers("Start");
    if (isPressed)
        UIResponse_Continue();
}

void UIMenuPause::UIResponse_Continue()
{
    UIManager::Instance().PopMenu(true);
    UIManager::Instance().Unpause();
    for (Player* player : GameManager::Instance().players)
        if (player)
            player->setPlayerTeam(true); // the pause button hid who is who
}

void ContinueOnTap::OnTouchClick(const Touch&)
{
    if (auto* menu = GetInParents<UIMenuPause>())
        menu->UIResponse_Continue();
}
