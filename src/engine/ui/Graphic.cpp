#include "engine/ui/Graphic.h"

COMPONENT(Image)
COMPONENT(Text)

void Graphic::SetVector(std::string_view property, Vec4 value)
{
    SetNamed(overrides, NameId(property), value);
}

const Vec4* Graphic::FindOverride(std::string_view property) const
{
    return FindNamed(overrides, NameId(property));
}

UIRect& Graphic::Rect() const
{
    UIRect* rect = Get<UIRect>();
    return rect ? *rect : gameObject().Add<UIRect>();
}
