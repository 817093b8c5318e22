#include "engine/ui/Canvas.h"

#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderWorld.h"

COMPONENT(UIRect)
COMPONENT(CanvasGroup)
COMPONENT(Canvas)

const UIRect* UIRect::ParentRect() const
{
    const GameObject* parent = gameObject().Parent();
    return parent ? parent->Get<UIRect>() : nullptr;
}

void UIRect::SetOffsets(Vec2 low, Vec2 high)
{
    size = high - low;
    position = low + size * pivot;
}

Vec2 UIRect::Size() const
{
    // The rectangle of a canvas has the size of the canvas.
    if (const Canvas* canvas = Get<Canvas>(); canvas && !canvas->isInWorld && !ParentRect())
        return canvas->Size();
    Vec2 stretch = anchorMax - anchorMin;
    if (stretch == Vec2(0.0f))
        return size;
    const UIRect* parent = ParentRect();
    return size + stretch * (parent ? parent->Size() : Vec2(0.0f));
}

Area UIRect::LocalArea() const
{
    Vec2 whole = Size();
    return {-pivot * whole, (Vec2(1.0f) - pivot) * whole};
}

void UIRect::UpdateOwnPosition() const
{
    const UIRect* parent = ParentRect();
    if (!parent)
        return;
    GameObject& object = gameObject();
    Vec3 local = object.LocalPosition();
    Area around = parent->LocalArea();
    Vec2 anchor = around.low + glm::mix(anchorMin, anchorMax, pivot) * around.Size();
    if (placedUnder && Flat(local) != placed) // it was moved, or has kept its place under a new parent
        const_cast<UIRect*>(this)->position =
            Flat(local) - (placedUnder == parent ? placed - position : anchor);
    Vec2 place = anchor + position;
    if (place != Flat(local))
        object.SetLocalPosition(ToVec3(place, local.z));
    placed = place;
    placedUnder = parent;
}

void UIRect::UpdatePosition() const
{
    if (const UIRect* parent = ParentRect())
        parent->UpdatePosition();
    UpdateOwnPosition();
}

Canvas* UIRect::GetCanvas() const
{
    Canvas* found = nullptr;
    for (const GameObject* at = &gameObject(); at; at = at->Parent())
        if (Canvas* canvas = at->Get<Canvas>())
            found = canvas;
    return found;
}

Vec2 UIRect::ScreenToLocal(Vec2 pixel) const
{
    UpdatePosition();
    const Canvas* canvas = GetCanvas();
    if (!canvas || canvas->isInWorld) {
        const Camera* camera = Camera::Main();
        const Pose& pose = gameObject().WorldPose();
        return camera ? Flat(pose.ToLocal(camera->ScreenToWorld(pixel, pose.position.z))) : pixel;
    }
    Vec3 world = canvas->gameObject().WorldPose().Point(ToVec3(canvas->ScreenToCanvas(pixel)));
    return Flat(gameObject().WorldPose().ToLocal(world));
}

Vec2 UIRect::LocalToScreen(Vec2 point) const
{
    UpdatePosition();
    const Canvas* canvas = GetCanvas();
    Vec3 world = gameObject().WorldPose().Point(ToVec3(point));
    if (!canvas || canvas->isInWorld) {
        const Camera* camera = Camera::Main();
        return camera ? Flat(camera->WorldToScreen(world)) : point;
    }
    return canvas->CanvasToScreen(Flat(canvas->gameObject().WorldPose().ToLocal(world)));
}

bool UIRect::ContainsScreenPoint(Vec2 pixel) const
{
    return LocalArea().Contains(ScreenToLocal(pixel));
}

float Canvas::PixelsPerUnit() const
{
    Vec2 fit = World::Current().Get<Screen>().Size() / glm::max(designSize, Vec2(1.0f));
    return std::min(fit.x, fit.y);
}

Vec2 Canvas::Size() const
{
    if (isInWorld) {
        const UIRect* rect = Get<UIRect>();
        return rect ? rect->Size() : designSize;
    }
    return World::Current().Get<Screen>().Size() / PixelsPerUnit();
}

Vec2 Canvas::ScreenToCanvas(Vec2 pixel) const
{
    return (pixel - World::Current().Get<Screen>().Size() * 0.5f) / PixelsPerUnit();
}

Vec2 Canvas::CanvasToScreen(Vec2 point) const
{
    return point * PixelsPerUnit() + World::Current().Get<Screen>().Size() * 0.5f;
}

Vec2 Canvas::WorldToCanvas(Vec3 world) const
{
    const Camera* camera = Camera::Main();
    return camera ? ScreenToCanvas(Flat(camera->WorldToScreen(world))) : Vec2(0.0f);
}

void Canvas::OnEnabled()
{
    World::Current().Get<RenderWorld>().canvases.push_back(this);
}

void Canvas::OnDisabled()
{
    std::erase(World::Current().Get<RenderWorld>().canvases, this);
}
