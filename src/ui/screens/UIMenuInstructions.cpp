#include "ui/screens/UIMenuInstructions.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "core/GameManager.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Toggle.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/UIButtonStyle.h"

COMPONENT(UIMenuInstructions)

UIMenuInstructions* UIMenuInstructions::Open()
{
    UIManager* ui = UIManager::Find();
    auto* menu = ui ? ui->GetMenu<UIMenuInstructions>(MenuType::Instructions) : nullptr;
    if (menu && !menu->IsOpen()) {
        ui->PushMenu(*menu, true);
        menu->ShowInstructionPanels();
    }
    return menu;
}

void UIMenuInstructions::Init()
{
    FadeIn();
    UIMenuBase::Init();
    UIManager::Instance().ZoomFrom(0.9f, 0.15f);
    Camera3D::Instance().LerpFOVTo(17.5f, 0.15f);
    if (auto* again = GetInChildren<Toggle>())
        again->Set(SettingsManager::Instance().GameOptions.showButtonHints, false);
}

// Another menu may have covered this one while it faded out. Then it has to be shown again.
void UIMenuInstructions::Resume()
{
    if (canvasGroup->alpha < 1.0f)
        Init();
}

void UIMenuInstructions::ShowInstructionPanels()
{
    GameManager& game = GameManager::Instance();
    game.Pause();
    AudioManager::PlayOneShot("event:/ui/roundtitle_other");
    if (BTN_Continue)
        BTN_Continue->OnSelect(By::Code);
    if (tips)
        tips->SetActive(false);
    game.ShowMarkers(false);
}

void UIMenuInstructions::UIResponse_Continue()
{
    if (closing.IsRunning())
        return;
    UIManager& ui = UIManager::Instance();
    ui.AssignAllPlayersToEventSystem();
    Fade(0.0f, 0.15f);
    ui.ZoomTo(1.111f, 0.15f);
    Camera3D::Instance().ResetFOV(0.15f);
    closing = Start(DelayedClose(0.15f));
    GameManager::Instance().ShowMarkers(true);
}

Sequence UIMenuInstructions::DelayedClose(float closeDelay)
{
    const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    co_await WaitReal(closeDelay);
    UIResponse_Close(); // resumes the menu below, such as the touch controls
}

// Ends the pause here and not in DelayedClose, because the round or the match may end before that is over.
void UIMenuInstructions::Cleanup()
{
    UIMenuBase::Cleanup();
    GameManager::Instance().Unpause();
    UIManager::Instance().ZoomTo(1.0f, 0.0f);
}

void UIMenuInstructions::onClickSetTips()
{
    bool& isShown = SettingsManager::Instance().ChangeOptions().showButtonHints;
    isShown = !isShown;
    if (tips)
        tips->SetActive(!isShown);
}
