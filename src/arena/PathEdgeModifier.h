// Keeps a bot from walking onto the last cell of its way when that lies beside a wall or a pit.
#pragma once

#include "engine/navigation/GridPaths.h"

class PathEdgeModifier : public PathModifier {
public:
    int Order() const override { return 49; }
    void Apply(Path& path) override;
};
