// A rectangular floor with holes. In content:
//
//     + Ground size=44,26
//     + Pit at=6,2 size=4,8
//
// When the level is created, all pits that overlap the ground are cut out of it. The rest becomes colliders
// and a mesh. The sides of a pit are always parallel to those of the ground.
#pragma once

#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"

class Ground : public Component {
public:
    void OnCreated() override;

    Vec2 size{10.0f};
    Color topColor{0.95f, 0.86f, 0.66f}, rimColor{1.0f, 0.94f, 0.78f}, sideColor{0.72f, 0.52f, 0.38f};
    EntryName<"material"> material = "Floor";
    float depth = 3.0f;
    float rimWidth = 0.35f;

    FIELDS(Ground, size, topColor, rimColor, sideColor, material, depth, rimWidth)

private:
    // The ground, divided into rectangles along the sides of its pits: the coordinates of the dividing lines,
    // and which rectangles are floor, row by row.
    struct TileMap {
        std::vector<float> x, y;
        std::vector<bool> isFloor;
        bool At(int column, int row) const;
    };
    TileMap MakeTileMap() const;
    std::vector<Box2D> JoinToBoxes(const TileMap& tiles) const;
    void Draw(const TileMap& tiles, std::span<const Box2D> boxes);
};

// A hole in every Ground that it overlaps.
class Pit : public Component {
public:
    Vec2 size{2.0f};

    FIELDS(Pit, size)
};
