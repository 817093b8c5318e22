#include "ui/framework/UIMenuArrow.h"

#include "arena/SpawnArea.h"
#include "engine/render/Camera.h"
#include "engine/ui/UIRect.h"
#include "services/Reporter.h"

COMPONENT(UIMenuArrow)

void UIMenuArrow::Init()
{
    Reporter::Event("Guide_Open");
    index = SpawnArea::OfFirstPlayer().number;
    wrapper->gameObject().SetActive(index <= 3);
    wrapper1->SetActive(index > 3);
}

void UIMenuArrow::OnLateFrame()
{
    const Camera* camera = Camera::Main();
    const GameObject* center = SpawnArea::OfFirstPlayer().center;
    UIRect* pointer = index > 3 ? arrow1 : arrow;
    const UIRect* root = Get<UIRect>();
    if (camera && center && pointer && root)
        pointer->position = root->ScreenToLocal(Flat(camera->WorldToScreen(center->Position())));
}
