#include "ui/screens/UIMenuTeach.h"

#include "arena/Camera3D.h"
#include "arena/SpawnArea.h"
#include "engine/render/Camera.h"
#include "engine/ui/UIRect.h"
#include "input/InputCancasRoot.h"
#include "services/Reporter.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIMenuTeach)

namespace {

GameOptions& Options()
{
    return SettingsManager::Instance().GameOptions;
}

// Those of the touch controls that are listed, and no others.
void ShowControls(std::initializer_list<Ref<GameObject> InputCancasRoot::*> shown)
{
    InputCancasRoot* touch = InputCancasRoot::Instance();
    if (!touch)
        return;
    for (auto control : {&InputCancasRoot::Joystick, &InputCancasRoot::Dash, &InputCancasRoot::Attack,
                         &InputCancasRoot::Throw, &InputCancasRoot::btnPause, &InputCancasRoot::emoji,
                         &InputCancasRoot::Finger, &InputCancasRoot::Jump})
        if (touch->*control)
            (touch->*control)->SetActive(std::find(shown.begin(), shown.end(), control) != shown.end());
    touch->gameObject().SetActive(shown.size() > 0);
}

} // namespace

// A lesson that was left in the middle begins again at its first deed.
void UIMenuTeach::Init()
{
    Options().teachIndex = std::min(Options().teachIndex, 1);
}

void UIMenuTeach::setTeachStep(int teachIndex)
{
    for (auto* hidden : {&ClipImage, &teachStep})
        for (GameObject* each : *hidden)
            each->SetActive(false);
    Options().teachIndex = teach_Index = teachIndex;
    InputCancasRoot* touch = InputCancasRoot::Instance();
    switch (teachIndex) {
    case 1:
        Reporter::Event("Guide_Trigger");
        break;
    case 2:
        setTeachStep(3);
        break;
    case 3:
        Reporter::Event("Guide_Mobile");
        ShowControls({&InputCancasRoot::Joystick, &InputCancasRoot::Finger});
        if (touch && touch->Joystick)
            PutOver(*ClipImage[1], *touch->Joystick);
        break;
    case 4:
        ShowControls({});
        Start(EnterDashLesson());
        break;
    case 5:
        setTeachStep(6);
        break;
    case 6:
        Reporter::Event("Guide_Jump");
        ShowControls({&InputCancasRoot::Dash, &InputCancasRoot::Jump});
        if (touch && touch->Dash)
            PutOver(*ClipImage[2], *touch->Dash);
        teachStep[2]->SetActive(true);
        if (SpawnArea::OfFirstPlayer().number >= 4) {
            teachStep[2]->Child(0).SetActive(false);
            teachStep[2]->Child(1).SetActive(true);
        }
        PutOverLevel(*teachStep[2]);
        break;
    case 7:
        if (touch && touch->Jump)
            touch->Jump->SetActive(false);
        Start(FinishLesson());
        break;
    default:
        break;
    }
}

Sequence UIMenuTeach::EnterDashLesson()
{
    setTeachStep(5);
    co_await NextFrame();
}

Sequence UIMenuTeach::FinishLesson()
{
    co_await Wait(0.2f);
    ShowControls({&InputCancasRoot::Joystick, &InputCancasRoot::Dash, &InputCancasRoot::Attack,
                  &InputCancasRoot::Throw, &InputCancasRoot::btnPause, &InputCancasRoot::emoji});
    Reporter::Event("Guide_Ok");
    ForgetLesson(true);
}

void UIMenuTeach::ForceEndTeach()
{
    Options().teachIndex = 7;
    Reporter::Event("Guide_Force_Ok");
    ForgetLesson(false);
}

void UIMenuTeach::ForgetLesson(bool showsArrow)
{
    Options().teachMode = false;
    Options().showArrow = showsArrow;
    Camera3D::Instance().EndTeach();
    SettingsManager::Instance().SaveOptions();
    UIResponse_Close();
}

void UIMenuTeach::PutOver(GameObject& spotlight, const GameObject& control)
{
    const GameObject* ring = control.Find("Ring"); // the stick answers in a wide field around it
    const UIRect* over = (ring ? *ring : control).Get<UIRect>();
    UIRect* rect = spotlight.Get<UIRect>();
    const UIRect* root = Get<UIRect>();
    if (!over || !rect || !root)
        return;
    over->Settle();
    rect->position = root->ScreenToLocal(over->LocalToScreen(over->Inside().Middle()));
    spotlight.SetActive(true);
}

void UIMenuTeach::PutOverLevel(GameObject& shown)
{
    const Camera* camera = Camera::Main();
    const GameObject* center = SpawnArea::OfFirstPlayer().center;
    UIRect* rect = shown.Get<UIRect>();
    if (camera && center && rect)
        rect->position = Get<UIRect>()->ScreenToLocal(Flat(camera->WorldToScreen(center->Position())));
}

void UIMenuTeach::OnFrame()
{
    const bool isPointing = teach_Index == 1 || teach_Index == 3 || teach_Index == 4 || teach_Index == 6;
    ClipImage[0]->SetActive(isPointing);
    if (!isPointing)
        return;
    PutOverLevel(*ClipImage[0]);
    if (teach_Index == 6)
        PutOverLevel(*teachStep[2]);
}
