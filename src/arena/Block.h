// What a wall or a tile looks like: a box of exactly the size that its line says, with soft edges and a
// lighter top. It stands on its object's place; the collider beside it does the rest.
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

// Shapes that code writes in place of a designer. Each is made once and stays.
class ShapeRecipe {
public:
    void AddBox(Vec3 size, Vec3 centre, Color colour, Color bottom, float round);
    void ShowOn(GameObject& object, std::string_view material); // answers with a renderer on it

private:
    Value boxes = Value::List();
};
