// Draws a wall or tile: a box with rounded edges and a lighter top, which stands on the object's position. It
// has no collider of its own.
#pragma once

#include "engine/render/Renderer.h"

class Block : public Component {
public:
    void OnCreated() override;

    Vec2 size{1.0f};
    float height = 1.6f;
    Color colour{0.80f, 0.60f, 0.42f}, topColour{0.95f, 0.78f, 0.56f};
    float round = 0.14f;
    EntryName<"material"> material = "Scenery";

    FIELDS(Block, size, height, colour, topColour, round, material)
};

// Builds a shape out of boxes in code, instead of in content.
class ShapeRecipe {
public:
    void AddBox(Vec3 size, Vec3 centre, Color colour, Color bottom, float round);
    void ShowOn(GameObject& object, std::string_view material); // adds a renderer with the shape; call last

private:
    Value boxes = Value::List();
};
