#include "ui/screens/UIMenuTeach.h"

#include "arena/Camera3D.h"
#include "arena/SpawnArea.h"
#include "engine/render/Camera.h"
#include "engine/ui/UIRect.h"
#include "services/Reporter.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/InputCancasRoot.h"

COMPONENT(UIMenuTeach)

namespace {

GameOptions& Options()
{
    return SettingsManager::Instance().GameOptions;
}

} // namespace

// A tutorial that was left halfway begins again with the stick.
void UIMenuTeach::Init()
{
    Options().teachIndex = std::clamp(Options().teachIndex, 0, 1);
    UpdateMasterButtonPrompts();
}

void UIMenuTeach::setTeachStep(int teachIndex)
{
    constexpr int leadsTo[] = {0, 1, 3, 3, 6, 6, 6, 7};
    Options().teachIndex = teach_Index = leadsTo[std::clamp(teachIndex, 0, 7)];
    enteredAt = GameClock().game;
    if (teach_Index == 1)
        Reporter::Event("Guide_Trigger");
    else if (teach_Index == 3)
        Reporter::Event("Guide_Mobile");
    else if (teach_Index == 6)
        Reporter::Event("Guide_Jump");
    ShowStep();
}

// Called in each frame, because a pause, a notice or the end of the instructions may have shown other
// controls.
void UIMenuTeach::ShowStep()
{
    const bool isStick = teach_Index == 3, isDash = teach_Index == 6;
    InputCancasRoot* touch = InputCancasRoot::Instance();
    if (touch && isStick)
        touch->ShowOnly({&InputCancasRoot::Joystick, &InputCancasRoot::Finger});
    else if (touch && isDash)
        touch->ShowOnly({&InputCancasRoot::Dash, &InputCancasRoot::Jump});
    else if (touch)
        touch->ShowOnly({});
    ClipImage[0]->SetActive(isStick || isDash);
    ClipImage[1]->SetActive(isStick);
    ClipImage[2]->SetActive(isDash);
    teachStep[2]->SetActive(isDash);
    if (ClipImage[0]->IsActive())
        PutOverLevel(*ClipImage[0]);
    if (touch && isStick)
        PutOver(*ClipImage[1], *touch->Joystick);
    if (touch && isDash) {
        PutOver(*ClipImage[2], *touch->Dash);
        const bool isTurned = SpawnArea::OfFirstPlayer().number >= 4;
        teachStep[2]->Child(0).SetActive(!isTurned);
        teachStep[2]->Child(1).SetActive(isTurned);
        PutOverLevel(*teachStep[2]);
    }
}

void UIMenuTeach::OnFrame()
{
    if (teach_Index < 7)
        return ShowStep();
    if (GameClock().game - enteredAt < 0.2)
        return;
    Reporter::Event("Guide_Ok");
    FinishTutorial(true);
}

// The touch controls lie below this menu, and are shown and hidden together with it.
void UIMenuTeach::OnEnabled()
{
    if (InputCancasRoot* touch = InputCancasRoot::Instance())
        touch->gameObject().SetActive(true);
}
void UIMenuTeach::OnDisabled()
{
    if (InputCancasRoot* touch = InputCancasRoot::Instance())
        touch->gameObject().SetActive(false);
}

void UIMenuTeach::ForceEndTeach()
{
    Options().teachIndex = 7;
    Reporter::Event("Guide_Force_Ok");
    FinishTutorial(false);
}

void UIMenuTeach::FinishTutorial(bool showsArrow)
{
    GameOptions& options = SettingsManager::Instance().ChangeOptions();
    options.teachMode = false;
    options.showArrow = showsArrow;
    Camera3D::Instance().EndTeach();
    if (UIMenuBase* lesson = UIManager::Instance().FindMenu(MenuType::Teach))
        lesson->UIResponse_Close();
}

void UIMenuTeach::PutOver(GameObject& spotlight, const GameObject& control)
{
    const GameObject* ring = control.Find("Ring"); // the stick's touch area is larger than its ring
    const UIRect* over = (ring ? *ring : control).Get<UIRect>();
    UIRect* rect = spotlight.Get<UIRect>();
    const UIRect* root = Get<UIRect>();
    if (!over || !rect || !root)
        return;
    over->UpdatePosition();
    rect->position = root->ScreenToLocal(over->LocalToScreen(over->LocalArea().Middle()));
}

void UIMenuTeach::PutOverLevel(GameObject& shown)
{
    const Camera* camera = Camera::Main();
    const GameObject* center = SpawnArea::OfFirstPlayer().center;
    UIRect* rect = shown.Get<UIRect>();
    if (camera && center && rect)
        rect->position = Get<UIRect>()->ScreenToLocal(Flat(camera->WorldToScreen(center->Position())));
}
