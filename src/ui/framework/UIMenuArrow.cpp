#include "ui/framework/UIMenuArrow.h"

#include "core/GameManager.h"
#include "engine/render/Camera.h"
#include "engine/ui/UIRect.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "services/Reporter.h"

#include <charconv>

COMPONENT(UIMenuArrow)

void UIMenuArrow::Init()
{
    Reporter::Event("Guide_Open");
    // Areas are named with three letters and their number.
    const GameObject* area = SpawnArea();
    std::string_view number = area ? std::string_view(area->Name()) : std::string_view();
    number.remove_prefix(std::min<size_t>(number.size(), 3));
    index = 0;
    std::from_chars(number.data(), number.data() + number.size(), index);
    wrapper->gameObject().SetActive(index <= 3);
    wrapper1->SetActive(index > 3);
}

GameObject* UIMenuArrow::SpawnArea() const
{
    const auto& players = GameManager::Instance().players;
    const GameObject* point = players.empty() || !players[0] ? nullptr : players[0]->playerSpawnPoint.Get();
    return point ? point->Parent() : nullptr;
}

void UIMenuArrow::OnLateFrame()
{
    const Camera* camera = Camera::Main();
    const GameObject* area = SpawnArea();
    const GameObject* center = area ? area->Find("Center") : nullptr;
    UIRect* pointer = index > 3 ? arrow1 : arrow;
    const UIRect* root = Get<UIRect>();
    if (camera && center && pointer && root)
        pointer->position = root->ScreenToLocal(Flat(camera->WorldToScreen(center->Position())));
}
