#include "arena/Block.h"

#include "engine/render/Shape.h"

COMPONENT(Block)

void ShapeRecipe::AddBox(Vec3 size, Vec3 centre, Color colour, Color bottom, float round)
{
    boxes.Add(Value::Record({{"size", WriteValue(size)},
                             {"at", WriteValue(centre)},
                             {"colour", WriteValue(colour)},
                             {"bottom", WriteValue(bottom)},
                             {"round", Value(round)}}));
}

// The recipe itself is the shape's name, so that equal recipes share one shape.
void ShapeRecipe::ShowOn(GameObject& object, std::string_view material)
{
    std::string name = "boxes " + boxes.ToJson();
    Shape::Describe(name, Value::Record({{"box", std::move(boxes)}, {"shade", Value(0.0)}}));
    auto& look = object.Add<MeshRenderer>();
    look.mesh = std::move(name);
    look.material = material;
}

void Block::OnCreated()
{
    constexpr float lid = 0.22f;
    Color foot{colour.r * 0.72f, colour.g * 0.70f, colour.b * 0.78f};
    ShapeRecipe recipe;
    recipe.AddBox(Vec3(size, height), {0.0f, 0.0f, -height * 0.5f}, colour, foot, round);
    Vec2 top = glm::max(size - 0.3f, size * 0.6f);
    recipe.AddBox(Vec3(top, lid), {0.0f, 0.0f, -height}, topColour, topColour, std::min(round, lid * 0.5f));
    recipe.ShowOn(gameObject(), material);
}
