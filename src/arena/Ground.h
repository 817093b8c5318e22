// A slab of floor with holes, written in lines that say just that:
//
//     + Ground size=44,26
//     + Pit at=6,2 size=4,8
//
// When the level comes to life the ground is cut at every pit of the level that reaches it, then walked on
// and drawn. Pits lie square to their ground.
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
    // The lines at which the slab is cut, and which fields between them are floor.
    struct Fields {
        std::vector<float> x, y;
        std::vector<bool> isFloor;
        bool At(int column, int row) const;
    };
    Fields Cut() const;
    std::vector<Box2D> JoinToBoxes(const Fields& fields) const;
    void Draw(const Fields& fields, std::span<const Box2D> boxes);
};

// A hole in every ground that it reaches.
class Pit : public Component {
public:
    Vec2 size{2.0f};

    FIELDS(Pit, size)
};
