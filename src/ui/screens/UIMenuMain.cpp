#include "ui/screens/UIMenuMain.h"

#include "engine/animation/Tween.h"
#include "engine/device/Screen.h"
#include "engine/ui/Selection.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

COMPONENT(UIMenuMain)

void UIMenuMain::Init()
{
    UIMenuBase::Init();
    UIManager::Instance().AssignAllPlayersToEventSystem();
    ZoomInWrapper();
    Start(Reveal());
}

void UIMenuMain::Resume()
{
    UIMenuBase::Resume();
    UIManager::Instance().AssignAllPlayersToEventSystem();
    ZoomInWrapper();
}

// Lets the items appear one after another. Keys and pads are blocked until the last one appears or the menu
// is left.
Sequence UIMenuMain::Reveal()
{
    std::vector<Ref<GameObject>> hidden;
    for (GameObject* item : delayedTransforms) {
        if (!item || !item->IsActive())
            continue;
        Tween::CompleteAll(*item);
        item->SetLocalScale(Vec3(0.0f));
        hidden.emplace_back(item);
    }
    if (hidden.empty())
        co_return;
    const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    co_await WaitReal(0.3f);
    for (GameObject* item : hidden) {
        if (item != hidden.front())
            co_await WaitReal(delayDelta);
        Tween::Scale(*item, Vec3(1.0f), 0.3f).With(Ease::OutBack).InRealTime();
    }
}

void UIMenuMain::Open(MenuType type)
{
    UIManager& ui = UIManager::Instance();
    ui.PushMenu(*ui.GetMenu(type), true);
}

void UIMenuMain::UIResponse_Start()
{
    Open(MenuType::Lobby);
    UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby)->ResetAllPlayers();
}

void UIMenuMain::UIResponse_Options()
{
    Open(MenuType::Options);
}

void UIMenuMain::UIResponse_Credits()
{
    Open(MenuType::Credits);
}

void UIMenuMain::UIResponse_Quit()
{
    World::Current().Get<Screen>().wantsToQuit = true;
}
