#include "ui/screens/UIMenuPause.h"

#include "arena/Camera3D.h"
#include "core/GameManager.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

COMPONENT(UIMenuPause)

void UIMenuPause::Init()
{
    Reporter::ModeEvent("UI_Open", "Time_Out");
    FadeIn();
    UIManager::Instance().ZoomFrom(1.111f, 0.15f);
    Camera3D::Instance().LerpFOVTo(17.5f, 0.15f);
    UIMenuBase::Init();
    GameManager::Instance().ShowMarkers(false);
}

void UIMenuPause::UIResponse_Continue()
{
    UIManager::Instance().PopMenu(true);
    UIManager::Instance().Unpause();
    Camera3D::Instance().ResetFOV(0.15f);
    GameManager::Instance().ShowMarkers(true);
}

void UIMenuPause::UIResponse_Options()
{
    UIManager& ui = UIManager::Instance();
    ui.PushMenu(*ui.GetMenu(MenuType::Options), true);
}

void UIMenuPause::UIResponse_Quit()
{
    ServerConfig& server = ServerConfig::ins;
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    if (server.mTeachLevel)
        server.mAgainMatchGame = true;
    if (server.mRemoteMode) {
        LoginHelper::LeaveGame();
        if (auto* lobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby)))
            lobby->LeaveRoom();
        AdMgrHelper::ShowAD(config.EnableADPauseExit);
    } else if (!server.mTeachLevel) {
        AdMgrHelper::ShowAD(config.EnableADPauseExitS);
    }
    UIManager::Instance().QuitMatch(true, 1);
}
