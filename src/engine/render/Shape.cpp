#include "engine/render/Shape.h"

#include "engine/data/Library.h"
#include "engine/data/Log.h"

uint32_t Packed(Color colour)
{
    auto byte = [](float x) { return uint32_t(Clamp01(x) * 255.0f + 0.5f); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a) << 24;
}

uint32_t Mixed(uint32_t a, uint32_t b)
{
    if (b == ~0u)
        return a;
    uint32_t mixed = 0;
    for (int shift = 0; shift < 32; shift += 8)
        mixed |= ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift;
    return mixed;
}

void Shape::Add(const Shape& other, const Pose& pose, Color tint)
{
    uint32_t first = uint32_t(vertices.size()), mix = Packed(tint);
    Vec3 scale = pose.scale;
    // Normals must be scaled inversely to the surface.
    Vec3 lean(scale.y * scale.z, scale.x * scale.z, scale.x * scale.y);
    bool flips = scale.x * scale.y * scale.z < 0.0f;
    for (ShapeVertex vertex : other.vertices) {
        vertex.position = pose.Point(vertex.position);
        vertex.normal = Normalized(pose.rotation * (Vec3(vertex.normal) * (flips ? -lean : lean)));
        vertex.away = Normalized(pose.rotation * (Vec3(vertex.away) * (flips ? -lean : lean)));
        vertex.colour = Mixed(vertex.colour, mix);
        vertices.push_back(vertex);
    }
    for (size_t i = 0; i + 2 < other.triangles.size(); i += 3) {
        triangles.push_back(first + other.triangles[i]);
        triangles.push_back(first + other.triangles[i + (flips ? 2 : 1)]);
        triangles.push_back(first + other.triangles[i + (flips ? 1 : 2)]);
    }
}

void Shape::Measure()
{
    low = high = vertices.empty() ? Vec3(0.0f) : vertices.front().position;
    for (const ShapeVertex& vertex : vertices) {
        low = glm::min(low, vertex.position);
        high = glm::max(high, vertex.position);
    }
}

namespace {

const auto Nothing = std::make_shared<const Shape>();

struct Known {
    std::shared_ptr<const Shape> shape = Nothing;
    std::optional<Value> own; // recipe from Describe; empty: it is in the content
    bool isFound = false;
    uint32_t searchedVersion = ~0u;
};

std::unordered_map<std::string, Known> known;

std::shared_ptr<const Shape> MakeFineAndCoarse(const Value& recipe)
{
    auto fine = std::make_shared<Shape>(Shape::Make(recipe));
    fine->coarse = std::make_shared<Shape>(Shape::Make(recipe, false));
    return fine;
}

} // namespace

void Shape::Describe(const std::string& name, Value recipe)
{
    known[name].own = std::move(recipe);
}

void Shape::FreeUnused(bool alsoOfContent)
{
    for (auto& [name, entry] : known)
        if (entry.isFound && (entry.own || alsoOfContent) && entry.shape.use_count() == 1)
            entry = {.own = std::move(entry.own)};
}

const std::shared_ptr<const Shape>& Shape::Named(const std::string& name)
{
    Known& entry = known[name];
    if (!entry.isFound && entry.searchedVersion != Library::Changes()) {
        // Setting `searchedVersion` first also ends the recursion if shapes contain each other.
        bool isFirst = std::exchange(entry.searchedVersion, Library::Changes()) == ~0u;
        if (const Value* recipe = entry.own ? &*entry.own : Library::Find("shape", name)) {
            entry.shape = MakeFineAndCoarse(*recipe);
            entry.isFound = true;
        } else if (isFirst) {
            Log::Warning("There is no shape {0}", name);
            entry.shape = std::make_shared<Shape>(Make(*Value::FromJson(R"({"box":[{"size":[0.5]}]})")));
        }
    }
    return entry.shape;
}

void Shape::MakeOneOf(std::vector<std::string>& names)
{
    for (bool isMade = false; !isMade && !names.empty(); names.pop_back()) {
        isMade = !names.back().empty() && !known[names.back()].isFound;
        if (isMade)
            Named(names.back());
    }
}
