#include "engine/render/RenderWorld.h"

#include "engine/render/Effect.h"
#include "engine/render/Material.h"
#include "engine/render/Painter.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace {

template <class T, class Index>
void Enter(PoolVector<T*>& list, T& renderer, Index&& index)
{
    index(renderer) = int(list.size());
    list.push_back(&renderer);
}

template <class T, class Index>
void Leave(PoolVector<T*>& list, T& renderer, Index&& index)
{
    int place = index(renderer);
    index(*list.back()) = place;
    list[size_t(place)] = list.back();
    list.pop_back();
    index(renderer) = -1;
}

} // namespace

void RenderWorld::Add(Renderer& renderer)
{
    renderer.isOnCanvas = renderer.GetInParents<Canvas>() != nullptr;
    if (renderer.isOnCanvas || renderer.drawIndex >= 0)
        return;
    auto index = [](Renderer& r) -> int& { return r.drawIndex; };
    if (auto* mesh = As<MeshRenderer>(&renderer))
        Enter(meshes, *mesh, index);
    else if (auto* sprite = As<SpriteRenderer>(&renderer))
        Enter(sprites, *sprite, index);
    else if (auto* line = As<LineRenderer>(&renderer))
        Enter(lines, *line, index);
}

void RenderWorld::Remove(Renderer& renderer)
{
    if (renderer.drawIndex < 0)
        return;
    if (renderer.drawn && renderer.drawn->joined >= 0)
        meshesToRebuild.push_back(std::exchange(renderer.drawn->joined, -1));
    auto index = [](Renderer& r) -> int& { return r.drawIndex; };
    if (auto* mesh = As<MeshRenderer>(&renderer))
        Leave(meshes, *mesh, index);
    else if (auto* sprite = As<SpriteRenderer>(&renderer))
        Leave(sprites, *sprite, index);
    else if (auto* line = As<LineRenderer>(&renderer))
        Leave(lines, *line, index);
}

void ResourceNames::Add(const GameObject& object)
{
    object.ForAllInChildren<Renderer>(true, [this](Renderer& part) {
        sprites.push_back(Material::Named(part.material).picture);
        if (auto* mesh = As<MeshRenderer>(&part))
            shapes.push_back(mesh->mesh);
        else if (auto* sprite = As<SpriteRenderer>(&part))
            sprites.push_back(sprite->sprite);
    });
    object.ForAllInChildren<Image>(true, [this](const Image& image) { sprites.push_back(image.sprite); });
    object.ForAllInChildren<Particles>(
        true, [this](const Particles& system) { sprites.push_back(Effect::Named(system.recipe).sprite); });
}

void ResourceNames::Add(const ResourceNames& others)
{
    sprites.insert(sprites.end(), others.sprites.begin(), others.sprites.end());
    shapes.insert(shapes.end(), others.shapes.begin(), others.shapes.end());
}

void RenderWorld::Preload(const GameObject& object)
{
    if (!hasPainter)
        return;
    const auto before = std::ptrdiff_t(toPreload.sprites.size());
    toPreload.Add(object);
    // The last ones are prepared first. A menu lists the view that opens first at its beginning.
    std::reverse(toPreload.sprites.begin() + before, toPreload.sprites.end());
}

void RenderWorld::PreloadOnly(const GameObject& object)
{
    toPreload = {};
    Preload(object);
}

void RenderWorld::AddToFights(const GameObject* object)
{
    if (hasPainter && object)
        usedInFights.Add(*object);
}

void RenderWorld::PreloadFight(const GameObject& arena)
{
    PreloadOnly(arena); // parts of it may only be visible later
    toPreload.Add(usedInFights);
}

bool RenderWorld::Capture(bool matchOnly, Vec2 size, Receive receive)
{
    if (hasPainter)
        captureRequests.push_back({matchOnly, size, std::move(receive), nullptr});
    return hasPainter;
}

SharedPicture RenderWorld::CaptureToShow(bool matchOnly, Vec2 size)
{
    if (!hasPainter)
        return nullptr;
    auto shown = std::allocate_shared<Picture>(PoolAllocator<Picture>());
    shown->width = std::max(int(size.x), 1);
    shown->height = std::max(int(size.y), 1);
    captureRequests.push_back({matchOnly, size, nullptr, shown});
    return shown;
}

const std::vector<Canvas*>& RenderWorld::CanvasesInOrder()
{
    inOrder.clear();
    for (Canvas* canvas : canvases) {
        const GameObject* parent = canvas->gameObject().Parent();
        if (parent && parent->GetInParents<Canvas>())
            continue;
        auto behind = std::upper_bound(inOrder.begin(), inOrder.end(), canvas,
                                       [](Canvas* a, Canvas* b) { return a->order < b->order; });
        inOrder.insert(behind, canvas);
    }
    return inOrder;
}
