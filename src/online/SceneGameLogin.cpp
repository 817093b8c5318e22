#include "online/SceneGameLogin.h"

#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/device/Screen.h"
#include "online/Init.h"
#include "online/PlayerManager.h"
#include "online/RunForever.h"
#include "online/ServerConfig.h"
#include "services/LocationHelp.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

COMPONENT(SceneGameLogin)

namespace {

void ShowLoading(bool isShown)
{
    UIManager* ui = UIManager::Find();
    if (ui && isShown)
        ui->AddOverlayMenu(ui->GetMenu(MenuType::Loading));
    else if (ui)
        ui->RemoveOverlayMenu(ui->FindMenu(MenuType::Loading), false);
}

} // namespace

void SceneGameLogin::OnCreated()
{
    ins = this;
    gameObject().MoveToScene(World::Current().LastingScene());
}

void SceneGameLogin::OnStart()
{
    PlayerManager::Instance().Listen(); // before the menus listen: they read what it has just stored
    Init::Instance();
    if (LocationHelp* location = LocationHelp::instance) {
        location->InitLocation();
        location->BeginGetLocation();
    }
    if (!RunForever::ins)
        GameObject::Create("RunForever").Add<RunForever>();
    RunForever::ClearHasWatchAD();
    RunForever::CheckConfig();
}

void SceneGameLogin::startLogin(std::function<void()> onLoggedIn)
{
    isStartLogin = true;
    callback = std::move(onLoggedIn);
}

void SceneGameLogin::OnFrame()
{
    ServerConfig& server = ServerConfig::ins;
    if (!server.mDefaultRemoteMode)
        return;
    // The loading screen covers everything during a login, so a match in local play is finished first.
    const GameManager* match = GameManager::Find();
    const bool mayBegin = Init::m_init && (!match || match->gameState == GameState::Menu);
    if (mayBegin && isStartLogin && !server.mInit) {
        server.mInit = true;
        BeginLogin(LoginType::Login);
    } else if (mayBegin && server.mReConnect && !server.mConnecting && GameClock().real >= nextAttempt) {
        server.mReConnect = false;
        BeginLogin(LoginType::ReconnectLogin);
    }
    SendLocation();
}

void SceneGameLogin::BeginLogin(LoginType type)
{
    if (failures < 2) // later attempts stay in the background
        ShowLoading(true);
    auto onEnd = [self = Ref<SceneGameLogin>(this)](LoginResult result, LoginType ended, int code) {
        if (self)
            self->LoginOK(result, ended, code);
    };
    if (type == LoginType::Login)
        LoginHelper::OnLoginAsync(onEnd);
    else
        LoginHelper::OnReconnectLoginAsync(onEnd);
}

void SceneGameLogin::LoginOK(LoginResult result, LoginType type, int code)
{
    // After the first login the loading screen stays until the profile has arrived.
    if (type == LoginType::ReconnectLogin || result == LoginResult::ERROR)
        ShowLoading(false);
    if (result == LoginResult::ERROR) {
        ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = false;
        LoginHelper::Dispose();
        return HandleFailure(type, code);
    }
    if (auto call = std::exchange(callback, {}))
        call();
    Start(WaitForProfile());
}

// Doesn't tell the player that a reconnect has failed: they already know that the connection is lost.
void SceneGameLogin::HandleFailure(LoginType type, int code)
{
    UIManager* ui = UIManager::Find();
    if (code == -1) {
        if (ui)
            ui->ShowTips(Localization::Text("当前游戏版本与服务器版本不统一，请更新游戏继续"),
                         [] { World::Current().Get<Screen>().wantsToQuit = true; });
    } else if (++failures == 1 && type == LoginType::Login && ui) {
        ui->ShowTips(Localization::Text("网络连接中断，请重试"), [] { ServerConfig::ins.mReConnect = true; });
    } else {
        failures = std::max(failures, 2);
        // Also keeps checkNetWork from reporting the lost connection again.
        ServerConfig::ins.mReConnect = true;
        nextAttempt = GameClock().real + retryDelay;
    }
}

// After a login, the server sends the player's rank, friends and profile. The menus wait for the profile, so
// the login counts as failed without it.
Sequence SceneGameLogin::WaitForProfile()
{
    const std::shared_ptr<ServerConnection> gate = LoginHelper::gate;
    const int before = PlayerManager::Instance().profilesReceived;
    const double until = GameClock().real + profileTimeout;
    while (PlayerManager::Instance().profilesReceived == before) {
        co_await NextFrame();
        if (gate != LoginHelper::gate)
            co_return; // the connection was lost, which is reported elsewhere
        if (GameClock().real > until) {
            Log::Error("The server accepted the login, but didn't send the player's profile");
            LoginOK(LoginResult::ERROR, LoginType::Login, 0);
            co_return;
        }
    }
    failures = 0;
}

void SceneGameLogin::SendLocation()
{
    const ServerConfig& server = ServerConfig::ins;
    LocationHelp* location = LocationHelp::instance;
    if (isSendGps || !server.mConnect || !server.mLogin || !location || !location->isLocationOK ||
        !PlayerManager::Instance().mInit)
        return;
    isSendGps = true;
    location->ShowToast("LocationHelp", "开始上传经纬度");
    LoginHelper::sendLocation(location->Latitude, location->Longitude);
}
