// 3D shapes that are generated from content. A shape consists of parts, any number of each kind:
//
//     shape Dumpling shade=0.3
//         lathe profile=0,0,0.8,0.1,1,0.45,0.7,0.9,0.15,1.2 colour=#fff3dc bottom=#e8c9a0 rounds=true
//         sphere at=0.3,0.7,-0.7 size=0.2 colour=#3b2a33 mirror=true
//         capsule from=-0.2,0.8,-0.45 to=0.2,0.8,-0.45 radius=0.05 colour=#b0555a
//         box size=1,0.2,0.1 round=0.05 at=0,0,-1
//         extrude outline=0,1,0.3,0,-0.3,0 height=0.2 colour=#6fae5c copies=5   # round the middle
//         tube points=(0,0,-1),(0.3,0,-1.4),(0.6,0,-1.3) radius=0.06
//         ring radius=0.8 radius2=0.1
//         plate size=1.2 bulge=0.3 at=0,0.9,-0.6 turn=0,70,0   # for a picture of a face
//         part Leaf at=0,0,-1.2 turn=20 scale=0.5 colour=#88cc66   # another shape
//
// Axes are those of the world: x is right, y is forward, up is -z. Lengths are in units, angles in degrees. A
// profile consists of pairs of radius and height above `at`.
#pragma once

#include "engine/data/Fields.h"
#include "engine/object/Pose.h"

// A part of a shape. Each kind only reads the fields that it needs.
struct ShapePart {
    EntryName<"shape"> name; // of the other shape, for `part`

    // For all kinds.
    Vec3 at{0.0f};
    std::vector<float> turn;  // about z, or x,y,z
    std::vector<float> scale; // one number, or x,y,z
    Color colour;
    std::optional<Color> bottom; // colour of its lowest point; blends up into `colour`
    // Colour of every second stripe round a lathe or a ring, or along a tube. A stripe is `stripes` sections
    // of the body wide; 0: no stripes.
    Color stripe;
    int stripes = 0;
    bool mirror = false; // adds a mirrored copy on the other side of x = 0
    int copies = 1;      // number of copies round the z axis
    int seeds = 0;       // number of copies on the upper half of a ball with `strewn` radius (or x,y,z)
    std::vector<float> strewn;
    float glow = 0.0f;   // shines by itself, 0 to 1
    float gloss = -1.0f; // replaces that of the material; -1: doesn't
    float line = -1.0f;  // factor for its outline; -1: depends on its size, and small parts have none
    bool own = false;    // keeps its colour whatever its body is painted in
    float wobble = 0.0f; // dents, so that it looks hand-made
    float detail = 1.0f; // above 1: more triangles than usual; below 1: fewer

    // Only for the kinds that are named beside them.
    std::vector<float> size;                // sphere, box, plate: whole lengths; one number for all
    float round = 0.08f;                    // box, extrude: radius of its edges
    std::vector<float> profile;             // lathe
    bool rounds = true;                     // lathe: a smooth line through the profile's corners
    float squash = 1.0f;                    // lathe: y over x
    Vec3 from{0.0f}, to{0.0f, 0.0f, -1.0f}; // capsule
    // Capsule, tube: the radii at the start and the end. Ring: its own radius, and that of its body.
    float radius = 0.25f, radius2 = -1.0f;
    std::vector<float> outline; // extrude: x,y of its corners
    bool curved = false;        // extrude: a smooth line through the corners
    float height = 0.2f;
    std::vector<Vec3> points;          // tube
    float bulge = 0.0f;                // plate: how far its middle sticks out
    std::optional<float> below, above; // part: cut off at this height; keeps what is below, or above
    Color filling;                     // of the cut

    FIELDS(ShapePart, name, at, turn, scale, colour, bottom, stripe, stripes, mirror, copies, seeds, strewn,
           glow, gloss, line, own, wobble, detail, size, round, profile, rounds, squash, from, to, radius,
           radius2, outline, curved, height, points, bulge, below, above, filling)
};

// A direction in half the memory of a Vec3.
struct PackedDirection {
    static constexpr float One = 32767.0f;

    PackedDirection() = default;
    PackedDirection(Vec3 v) : x(int16_t(v.x * One)), y(int16_t(v.y * One)), z(int16_t(v.z * One)) {}
    operator Vec3() const { return Vec3(float(x), float(y), float(z)) / One; }

    int16_t x = 0, y = 0, z = 0;
};

// Kept small, since there are about a hundred thousand of them.
struct ShapeVertex {
    Vec3 position;
    PackedDirection normal;
    uint8_t glow = 0, gloss = 255; // 255: as the material has it
    uint32_t colour = ~0u;         // rgba, red in the lowest byte
    Vec2 uv{0.0f};
    PackedDirection away;     // direction of its outline: the same for all vertices in one place
    uint8_t line = 255;       // fraction of the material's outline
    bool keepsColour = false; // when the body is painted, unless the material covers everything
};
static_assert(sizeof(ShapeVertex) == 40);

struct Shape {
    std::vector<ShapeVertex> vertices;
    // Indices. Seen from outside, corners are in counterclockwise order in a right-handed world.
    std::vector<uint32_t> triangles;
    Vec3 low{0.0f}, high{0.0f};
    std::shared_ptr<const Shape> coarse; // with fewer triangles, for the size that it has in a match

    // Returns the shape of that name. For an unknown name, logs it once and returns a small cube.
    static const std::shared_ptr<const Shape>& Named(const std::string& name);
    // Generates one of these shapes, unless all exist already. Removes the names that are done.
    static void MakeOneOf(std::vector<std::string>& names);
    // Adds a recipe under a name that content doesn't use. The shape is generated when it is first needed.
    static void Describe(const std::string& name, Value recipe);
    // Frees shapes that nothing uses: those that Describe has added, or all. They are generated
    // again when needed.
    static void FreeUnused(bool alsoOfContent);
    static Shape Make(const Value& recipe, bool isFine = true);

    // Adds a copy of another shape. The scale may be mirrored or uneven.
    void Add(const Shape& other, const Pose& pose, Color tint = Color());
    // Returns the part above a height, or below it. The cut is closed.
    Shape Cut(float height, bool keepsUpper, Color filling) const;
    void Measure();
};

uint32_t Packed(Color colour);
uint32_t Mixed(uint32_t a, uint32_t b); // multiplies the colours, channel by channel

template <class T>
bool ReadValue(const Value& from, std::optional<T>& into)
{
    T value{};
    if (!ReadValue(from, value))
        return false;
    into = value;
    return true;
}
template <class T>
Value WriteValue(const std::optional<T>& from)
{
    return from ? WriteValue(*from) : Value();
}
