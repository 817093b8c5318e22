#include "engine/animation/Animator.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "ui/standin/AlertBar.h"
#include "ui/standin/HintBar.h"
#include "ui/standin/UICircleWipe.h"
#include "ui/standin/UIManager.h"
#include "ui/standin/UIMenuLobby.h"
#include "ui/standin/UIMenuMatchEnd.h"
#include "ui/standin/UIMenuRoundEnd.h"

void UIMenuBase::UIResponse_Close()
{
    NotBuiltYet();
}
void UIManager::OnStart()
{
    NotBuiltYet();
}
void UIManager::SetupAllMenus()
{
    NotBuiltYet();
}
void UIManager::Init()
{
    NotBuiltYet();
}
UIMenuBase* UIManager::GetMenu(MenuType)
{
    NotBuiltYet();
    return {};
}
UIMenuBase* UIManager::GetCurrentMenu() const
{
    NotBuiltYet();
    return {};
}
bool UIManager::IsCurrent(MenuType) const
{
    NotBuiltYet();
    return {};
}
void UIManager::PushMenu(UIMenuBase&, bool)
{
    NotBuiltYet();
}
void UIManager::PopMenu(bool)
{
    NotBuiltYet();
}
void UIManager::PopAllMenus()
{
    NotBuiltYet();
}
void UIManager::AddOverlayMenu(UIMenuBase*)
{
    NotBuiltYet();
}
void UIManager::RemoveOverlayMenu(UIMenuBase*, bool)
{
    NotBuiltYet();
}
void UIManager::RemoveAllOverlayMenu(bool)
{
    NotBuiltYet();
}
bool UIManager::IsOverlayMenu(const UIMenuBase*) const
{
    NotBuiltYet();
    return {};
}
bool UIManager::IsMenu(const UIMenuBase*) const
{
    NotBuiltYet();
    return {};
}
Sequence UIManager::WaitForMatchStartThenClose(GameObject*, bool)
{
    NotBuiltYet();
    co_return;
}
void UIManager::QuitMatch(bool, int)
{
    NotBuiltYet();
}
void UIManager::Pause(InputPlayer*)
{
    NotBuiltYet();
}
void UIManager::Unpause()
{
    NotBuiltYet();
}
void UIManager::ExitShowcase()
{
    NotBuiltYet();
}
void UIManager::EnableGameplayCanvas()
{
    NotBuiltYet();
}
void UIManager::DisableGameplayCanvas()
{
    NotBuiltYet();
}
void UIManager::EnableScreenTransitionCanvas()
{
    NotBuiltYet();
}
void UIManager::DisableScreenTransitionCanvas()
{
    NotBuiltYet();
}
Sequence UICircleWipe::TransitionIn(Ref<GameObject>)
{
    NotBuiltYet();
    co_return;
}
Sequence UICircleWipe::TransitionOut()
{
    NotBuiltYet();
    co_return;
}
void UICircleWipe::Reset()
{
    NotBuiltYet();
}
void UICircleWipe::SetProgress(float)
{
    NotBuiltYet();
}
void UICircleWipe::SetFocusPosition(Vec2)
{
    NotBuiltYet();
}
void UICircleWipe::Focus(GameObject*)
{
    NotBuiltYet();
}
void UICircleWipe::UpdateShader()
{
    NotBuiltYet();
}
void AlertBar::OnStart()
{
    NotBuiltYet();
}
void AlertBar::OnFrame()
{
    NotBuiltYet();
}
void AlertBar::Init(Player&)
{
    NotBuiltYet();
}
void AlertBar::ShowAlert(AlertType, float, float)
{
    NotBuiltYet();
}
void AlertBar::ShowPowerup(PowerupType, float)
{
    NotBuiltYet();
}
void AlertBar::HideAlert(float)
{
    NotBuiltYet();
}
Color AlertBar::GetPowerupColor(PowerupType) const
{
    NotBuiltYet();
    return {};
}
std::string AlertBar::GetPowerupSprite(PowerupType) const
{
    NotBuiltYet();
    return {};
}
bool AlertBar::CanShow() const
{
    NotBuiltYet();
    return {};
}
void AlertBar::Show(Color)
{
    NotBuiltYet();
}
void AlertBar::FollowPlayer()
{
    NotBuiltYet();
}
Color AlertBar::PlayerColor() const
{
    NotBuiltYet();
    return {};
}
Sequence AlertBar::ShowLater(AlertType, float, float)
{
    NotBuiltYet();
    co_return;
}
Sequence AlertBar::Hide(float)
{
    NotBuiltYet();
    co_return;
}
void HintBar::Init(Player&)
{
    NotBuiltYet();
}
void HintBar::HideHint(float)
{
    NotBuiltYet();
}
Sequence HintBar::Hide(float)
{
    NotBuiltYet();
    co_return;
}
UILobbyPlayer* UIMenuLobby::AddPlayer(PlayerType, CharacterType, int, HatType)
{
    NotBuiltYet();
    return {};
}
void UIMenuLobby::ResetAllPlayers()
{
    NotBuiltYet();
}
void UIMenuRoundEnd::Init()
{
    NotBuiltYet();
}
void UIMenuRoundEnd::UIResponse_Continue()
{
    NotBuiltYet();
}
Sequence UIMenuRoundEnd::ShowScores()
{
    NotBuiltYet();
    co_return;
}
Sequence UIMenuRoundEnd::GoToNextRound()
{
    NotBuiltYet();
    co_return;
}
void UIMenuMatchEnd::Init()
{
    NotBuiltYet();
}
COMPONENT(UIManager)
COMPONENT(UICircleWipe)
COMPONENT(AlertBar)
COMPONENT(HintBar)
COMPONENT(UIMenuLobby)
COMPONENT(UIMenuRoundEnd)
COMPONENT(UIMenuMatchEnd)
