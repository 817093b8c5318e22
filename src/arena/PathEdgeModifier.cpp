#include "arena/PathEdgeModifier.h"

COMPONENT(PathEdgeModifier)

void PathEdgeModifier::Apply(Path& path)
{
    if (path.error || path.points.size() <= 2 || path.nodes.empty())
        return;
    if (!World::Current().Get<GridPaths>().HasAllNeighbours(path.nodes.back()))
        path.points.pop_back();
}
