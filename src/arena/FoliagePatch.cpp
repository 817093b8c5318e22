#include "arena/FoliagePatch.h"
#include "engine/data/NotBuiltYet.h"
#include "engine/render/Renderer.h"

COMPONENT(FoliagePatch)

void FoliagePatch::OnCreated()
{
    NotBuiltYet();
}

void FoliagePatch::OnFrame()
{
    NotBuiltYet();
}

void FoliagePatch::SetInfluencers(std::span<GameObject* const>)
{
    NotBuiltYet();
}

void FoliagePatch::GeneratePatch()
{
    NotBuiltYet();
}

void FoliagePatch::BendTile(FoliageCell&)
{
    NotBuiltYet();
}

void FoliagePatch::SetTileColor(FoliageCell&, Vec3)
{
    NotBuiltYet();
}
