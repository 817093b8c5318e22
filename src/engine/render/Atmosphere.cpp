#include "engine/render/Atmosphere.h"

COMPONENT(Light)

void Atmosphere::SetKeyword(std::string_view name, bool on)
{
    std::erase(keywords, name);
    if (on)
        keywords.emplace_back(name);
}

bool Atmosphere::HasKeyword(std::string_view name) const
{
    return std::find(keywords.begin(), keywords.end(), name) != keywords.end();
}

void Light::OnEnabled()
{
    World::Current().Get<Atmosphere>().lights.push_back(this);
}

void Light::OnDisabled()
{
    std::erase(World::Current().Get<Atmosphere>().lights, this);
}
