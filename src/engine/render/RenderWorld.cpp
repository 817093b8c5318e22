#include "engine/render/RenderWorld.h"

#include "engine/ui/Canvas.h"

void RenderWorld::Add(Renderer& renderer)
{
    if (renderer.drawIndex >= 0)
        return;
    renderer.drawIndex = int(renderers.size());
    renderers.push_back(&renderer);
}

void RenderWorld::Remove(Renderer& renderer)
{
    if (renderer.drawIndex < 0)
        return;
    renderers.back()->drawIndex = renderer.drawIndex;
    renderers[size_t(renderer.drawIndex)] = renderers.back();
    renderers.pop_back();
    renderer.drawIndex = -1;
}

const std::vector<Canvas*>& RenderWorld::CanvasesInOrder()
{
    inOrder.clear();
    for (Canvas* canvas : canvases) {
        const GameObject* parent = canvas->gameObject().Parent();
        if (!parent || !parent->GetInParents<Canvas>())
            inOrder.push_back(canvas);
    }
    std::stable_sort(inOrder.begin(), inOrder.end(),
                     [](Canvas* a, Canvas* b) { return a->order < b->order; });
    return inOrder;
}
