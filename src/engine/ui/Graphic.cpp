#include "engine/ui/Graphic.h"

#include "engine/render/Material.h"

COMPONENT(Image)
COMPONENT(Text)

void Graphic::SetVector(std::string_view property, Vec4 value)
{
    uint32_t id = NameId(property);
    for (auto& [known, held] : overrides) {
        if (known == id) {
            held = value;
            return;
        }
    }
    overrides.emplace_back(id, value);
}

const Vec4* Graphic::FindOverride(std::string_view property) const
{
    uint32_t id = NameId(property);
    for (auto& [known, held] : overrides)
        if (known == id)
            return &held;
    return nullptr;
}

UIRect& Graphic::Rect() const
{
    UIRect* rect = Get<UIRect>();
    return rect ? *rect : gameObject().Add<UIRect>();
}
