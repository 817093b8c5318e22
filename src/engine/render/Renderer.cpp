#include "engine/render/Renderer.h"

#include "engine/render/Material.h"
#include "engine/render/Painter.h"
#include "engine/render/RenderWorld.h"

COMPONENT(MeshRenderer)
COMPONENT(SpriteRenderer)
COMPONENT(LineRenderer)

Renderer::Renderer() = default;
Renderer::~Renderer() = default;

void Renderer::SetVector(std::string_view property, Vec4 value)
{
    isTouched = true;
    SetNamed(overrides, NameId(property), value);
}

void Renderer::SetColor(std::string_view property, Color colour)
{
    SetVector(property, {colour.r, colour.g, colour.b, colour.a});
}

void Renderer::SetFloat(std::string_view property, float value)
{
    SetVector(property, Vec4(value));
}

void Renderer::ClearOverrides(std::string_view property)
{
    isTouched = true;
    std::erase_if(overrides, [id = NameId(property)](auto& entry) { return entry.first == id; });
}

void Renderer::ClearOverrides()
{
    isTouched = true;
    overrides.clear();
}

const Vec4* Renderer::FindOverride(uint32_t property) const
{
    return FindNamed(overrides, property);
}

Color Renderer::GetColor(std::string_view property) const
{
    if (const Vec4* held = FindOverride(NameId(property)))
        return {held->x, held->y, held->z, held->w};
    Color colour;
    Material::VisitFields(Material::Named(material), [&](std::string_view name, auto& field) {
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(field)>, Color>)
            if (name == property)
                colour = field;
    });
    return colour;
}

void Renderer::OnEnabled()
{
    World::Current().Get<RenderWorld>().Add(*this);
}

void Renderer::OnDisabled()
{
    World::Current().Get<RenderWorld>().Remove(*this);
}

MeshData& MeshRenderer::Edit()
{
    if (!data)
        data = std::make_unique<MeshData>();
    return *data;
}
