#include "core/ColorManager.h"

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "protocol/Teams.h"

COMPONENT(ColorManager)

void ColorManager::SetDiscColor(Renderer& renderer, Color targetColor, bool isMiniDisc, bool isGoldenDisc)
{
    if (isMiniDisc) {
        renderer.material = discMaterialMinidisc;
        targetColor.a -= 0.5f;
    } else {
        renderer.material = isGoldenDisc ? discMaterialGolden : discMaterial;
    }
    renderer.SetColor("_Color", targetColor);
    renderer.SetColor("_OccludedColor", targetColor.WithAlpha(0.33f)); // where something covers the disc
}

Color ColorManager::GetDustColorAtPosition(Vec2 position) const
{
    const LevelManager& levels = LevelManager::Instance();
    const Level* level = levels.level;
    if (!level)
        return {0.5f, 0.5f, 0.5f};

    Color colour;
    if (Physics::AtPoint(position, Layers::WetFloor))
        colour = level->waterColor;
    else if (const Collider* floor = Physics::InCircle(position, 1.0f, levels.floorLayers))
        colour = floor->gameObject().Is(Tags::MovingFloor) ? level->movingPlatformColor : level->dustColor;
    else
        colour = level->isCloudLevel ? level->fogColor : level->waterColor;

    constexpr float night = 0.75f;
    if (level->isDarkLevel)
        colour = {colour.r * night, colour.g * night, colour.b * night, colour.a * night};
    return colour;
}

void ColorManager::BlendIntoFloor(GameObject& body, float share) const
{
    Color floor = GetDustColorAtPosition(body.Position2D()).WithAlpha(0.5f * share);
    body.ForAllInChildren<Renderer>(true, [&](Renderer& part) {
        if (share > 0.0f)
            part.SetColor("_FadeColor", floor);
        else
            part.ClearOverrides("_FadeColor");
    });
}

Color ColorManager::GetTeamBackgroundColor(int team) const
{
    return team == Teams::One   ? teamOneBackgroundColor
           : team == Teams::Two ? teamTwoBackgroundColor
                                : neutralBackgroundColor;
}
