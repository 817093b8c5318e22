#include "arena/Ground.h"

#include "arena/Block.h"

COMPONENT(Ground)
COMPONENT(Pit)

namespace {

void Sort(std::vector<float>& lines)
{
    std::sort(lines.begin(), lines.end());
    lines.erase(std::unique(lines.begin(), lines.end(), [](float a, float b) { return b - a < 0.001f; }),
                lines.end());
}

} // namespace

bool Ground::TileMap::At(int column, int row) const
{
    int columns = int(x.size()) - 1, rows = int(y.size()) - 1;
    return column >= 0 && row >= 0 && column < columns && row < rows &&
           isFloor[size_t(row * columns + column)];
}

void Ground::OnCreated()
{
    TileMap tiles = MakeTileMap();
    std::vector<Box2D> boxes = JoinToBoxes(tiles);
    for (const Box2D& box : boxes) {
        auto& collider = gameObject().Add<BoxCollider>();
        collider.isTrigger = true;
        collider.size = box.Size();
        collider.offset = box.Centre();
        collider.Reshape();
    }
    Draw(tiles, boxes);
}

Ground::TileMap Ground::MakeTileMap() const
{
    Vec2 half = size * 0.5f;
    std::vector<Box2D> holes;
    for (const Pit* pit : gameObject().Root().GetAllInChildren<Pit>(true)) {
        Vec2 centre = Flat(gameObject().WorldPose().ToLocal(pit->Position()));
        Box2D hole{glm::max(centre - pit->size * 0.5f, -half), glm::min(centre + pit->size * 0.5f, half)};
        if (hole.low.x < hole.high.x && hole.low.y < hole.high.y)
            holes.push_back(hole);
    }
    TileMap tiles;
    tiles.x = {-half.x, half.x};
    tiles.y = {-half.y, half.y};
    for (const Box2D& hole : holes) {
        tiles.x.insert(tiles.x.end(), {hole.low.x, hole.high.x});
        tiles.y.insert(tiles.y.end(), {hole.low.y, hole.high.y});
    }
    Sort(tiles.x);
    Sort(tiles.y);
    for (size_t row = 0; row + 1 < tiles.y.size(); ++row) {
        for (size_t column = 0; column + 1 < tiles.x.size(); ++column) {
            Vec2 middle(tiles.x[column] + tiles.x[column + 1], tiles.y[row] + tiles.y[row + 1]);
            tiles.isFloor.push_back(std::none_of(
                holes.begin(), holes.end(), [&](const Box2D& hole) { return hole.Contains(middle * 0.5f); }));
        }
    }
    return tiles;
}

// Joins the floor's rectangles into few large boxes: each takes a run of rectangles in one row, and the same
// columns in the rows above as long as they are free.
std::vector<Box2D> Ground::JoinToBoxes(const TileMap& tiles) const
{
    int columns = int(tiles.x.size()) - 1, rows = int(tiles.y.size()) - 1;
    std::vector<Box2D> boxes;
    std::vector<bool> isDone(tiles.isFloor.size());
    auto isFree = [&](int column, int row) {
        return tiles.At(column, row) && !isDone[size_t(row * columns + column)];
    };
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            if (!isFree(column, row))
                continue;
            int right = column, top = row;
            while (isFree(right + 1, row))
                ++right;
            auto isRowFree = [&](int candidate) {
                for (int x = column; x <= right; ++x)
                    if (!isFree(x, candidate))
                        return false;
                return true;
            };
            while (isRowFree(top + 1))
                ++top;
            for (int y = row; y <= top; ++y)
                for (int x = column; x <= right; ++x)
                    isDone[size_t(y * columns + x)] = true;
            boxes.push_back({{tiles.x[size_t(column)], tiles.y[size_t(row)]},
                             {tiles.x[size_t(right) + 1], tiles.y[size_t(top) + 1]}});
        }
    }
    return boxes;
}

// Creates the mesh, with a lighter rim along all edges of the floor.
void Ground::Draw(const TileMap& tiles, std::span<const Box2D> boxes)
{
    ShapeRecipe recipe;
    Color deep{sideColor.r * 0.6f, sideColor.g * 0.6f, sideColor.b * 0.7f};
    constexpr float crust = 0.25f; // the top layer's thickness
    for (const Box2D& box : boxes) {
        recipe.AddBox(Vec3(box.Size(), crust), ToVec3(box.Centre(), crust * 0.5f), topColor, topColor, 0.0f);
        recipe.AddBox(Vec3(box.Size(), depth), ToVec3(box.Centre(), crust + depth * 0.5f), sideColor, deep,
                      0.0f);
    }
    constexpr float rimHeight = 0.08f;
    int columns = int(tiles.x.size()) - 1, rows = int(tiles.y.size()) - 1;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            if (!tiles.At(column, row))
                continue;
            Vec2 low(tiles.x[size_t(column)], tiles.y[size_t(row)]);
            Vec2 high(tiles.x[size_t(column) + 1], tiles.y[size_t(row) + 1]);
            Vec2 centre = (low + high) * 0.5f, half = (high - low) * 0.5f;
            for (Vec2 out : {Vec2(1.0f, 0.0f), Vec2(-1.0f, 0.0f), Vec2(0.0f, 1.0f), Vec2(0.0f, -1.0f)}) {
                if (tiles.At(column + int(out.x), row + int(out.y)))
                    continue;
                Vec2 across = glm::abs(out), along = 1.0f - across;
                Vec2 place = centre + out * (half - rimWidth * 0.5f);
                recipe.AddBox(Vec3(across * rimWidth + along * half * 2.0f, rimHeight), ToVec3(place, 0.0f),
                              rimColor, rimColor, rimHeight * 0.3f);
            }
        }
    }
    recipe.ShowOn(gameObject(), material);
}
