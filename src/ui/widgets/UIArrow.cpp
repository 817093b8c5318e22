#include "ui/widgets/UIArrow.h"

#include "engine/animation/Tween.h"

COMPONENT(UIArrow)

Image* UIArrow::FindImage()
{
    if (!image)
        image = GetInChildren<Image>(true);
    return image;
}

void UIArrow::OnStart()
{
    if (FindImage()) {
        image->Rect().UpdatePosition();
        startPos = image->gameObject().LocalPosition();
    }
}

void UIArrow::SetEnabled(bool enabled)
{
    if (FindImage())
        image->color.a = enabled ? 1.0f : 0.25f;
}

const UIRect* UIArrow::GetRect() const
{
    return image ? &image->Rect() : nullptr;
}

void UIArrow::Nudge(float from)
{
    if (!FindImage())
        return;
    GameObject& arrow = image->gameObject();
    Tween::KillAll(arrow);
    Tween::LocalMove(arrow, startPos, 0.2f).From(startPos + Vec3(from, 0.0f, 0.0f)).InRealTime();
}
