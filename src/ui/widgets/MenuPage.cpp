#include "ui/widgets/MenuPage.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Selection.h"

void MenuPage::Enable()
{
    gameObject().SetActive(true);
    World::Current().Get<Selection>().SelectFirst(lastSelection ? lastSelection : initialSelection);
    if (auto* group = Get<CanvasGroup>())
        Tween::Float(*group, 0.2f, 1.0f, 0.3f, [group](float alpha) { group->alpha = alpha; })
            .With(Ease::OutCubic)
            .InRealTime();
}

void MenuPage::Disable()
{
    GameObject* selected = World::Current().Get<Selection>().Selected();
    // Only controls on the page itself are remembered, not for example the menu's back button.
    lastSelection = selected && selected->IsUnder(gameObject()) ? selected : nullptr;
    gameObject().SetActive(false);
}
