// Removes the last point of a bot's path if it is next to a wall or a pit.
#pragma once

#include "engine/navigation/GridPaths.h"

class PathEdgeModifier : public PathModifier {
public:
    int Order() const override { return 49; }
    void Apply(Path& path) override;
};
