#include "ui/rank/UIMenuRankLobby.h"

#include "arena/AudioManager.h"
#include "engine/animation/Tween.h"
#include "online/ClientMsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuCard.h"
#include "ui/people/UIMenuChat.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIRankLevel.h"

COMPONENT(UIMenuRankLobby)

void UIMenuRankLobby::Init()
{
    Reporter::ModeEvent("UI_Open", "RankLobby");
    UIMenuBase::Init();
    const RoleData& own = PlayerManager::Instance().roleData;
    ChangeName(own.Name);
    ChangeHead(own.headIndex);
    AudioManager::PlayOneShot("event:/ui/begin");
    setRankLevel(own.rankScore);
    setProtectScore(own.protectScore);
    opening.Stop();
    opening = Start(StartUI());
}

void UIMenuRankLobby::OnEnabled()
{
    ClientMsgListener::AddListener(ClientListenerType::ChangeName, this, &UIMenuRankLobby::ChangeName);
    ClientMsgListener::AddListener(ClientListenerType::ChangeHead, this, &UIMenuRankLobby::ChangeHead);
}

void UIMenuRankLobby::OnDisabled()
{
    StopListening(*this);
}

void UIMenuRankLobby::ChangeName(const std::string& name)
{
    PlayerLooks::ShowName(playerName, name);
}

void UIMenuRankLobby::ChangeHead(int head)
{
    PlayerLooks::ShowHead(playerIcon, head);
}

Sequence UIMenuRankLobby::StartUI()
{
    Tween::CompleteAll(bottomCanvas->gameObject());
    bottomCanvas->alpha = 0.0f;
    Pop::In(imgLevel->gameObject());
    co_await WaitReal(Pop::seconds);
    Tween::Float(*bottomCanvas, 0.0f, 1.0f, 0.5f, [group = bottomCanvas.Get()](float alpha) {
        group->alpha = alpha;
    }).InRealTime();
}

void UIMenuRankLobby::UIResponse_Close()
{
    UIMenuBase::UIResponse_Close();
    UIMenuChat::ShowAt(250.0f, UIMenuChat::Lobby);
}

void UIMenuRankLobby::UIResponse_Continue()
{
    UIManager& ui = UIManager::Instance();
    auto* lobby = ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (ui.IsMenu(lobby)) {
        UIResponse_Close(); // the lobby is the menu below this one
    } else {
        ServerConfig::ins.mAgainMatchGame = true; // the lobby opens without its advert
        ui.PushMenu(*lobby, true);
    }
    lobby->BeginStartMatch(MatchmakingType::Ranked, false);
}

void UIMenuRankLobby::UIResponse_RankList()
{
    UIManager& ui = UIManager::Instance();
    ui.AddOverlayMenu(ui.GetMenu(MenuType::RankList));
}

void UIMenuRankLobby::OnClickToShowPlayerCard()
{
    UIManager& ui = UIManager::Instance();
    ui.AddOverlayMenu(ui.GetMenu(MenuType::MyPlayerCard));
}
