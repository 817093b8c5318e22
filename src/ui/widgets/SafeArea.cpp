#include "ui/widgets/SafeArea.h"

#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"

COMPONENT(SafeArea)

void SafeArea::Fit()
{
    UIRect* rect = Get<UIRect>();
    const Canvas* canvas = rect ? rect->GetCanvas() : nullptr;
    if (!canvas)
        return;
    const Screen& screen = World::Current().Get<Screen>();
    Vec4 free = screen.SafeArea();
    float scale = canvas->PixelsPerUnit();
    const GameObject* parent = gameObject().Parent();
    const UIRect* around = parent ? parent->Get<UIRect>() : nullptr;
    // How far the parent extends beyond the edges of the screen.
    Vec2 beyond = around ? (around->Size() - canvas->Size()) * 0.5f : Vec2(0.0f);
    const Vec2 low = beyond + Vec2(free.x, free.y) / scale;
    const Vec2 high = (Vec2(free.z, free.w) - screen.Size()) / scale - beyond;
    const Vec4 wanted(low, high);
    if (std::exchange(fitted, wanted) != wanted)
        rect->SetOffsets(low, high);
}
