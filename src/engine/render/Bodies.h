// Solid things, joined into one mesh in the world's own places: however many there are, they cost few draw
// calls.
#pragma once

#include "engine/object/KeptMemory.h"
#include "engine/render/Atlas.h"
#include "engine/render/Gpu.h"
#include "engine/render/Material.h"

// What a renderer's material and its own values come to.
struct BodyLook {
    uint32_t colour = ~0u, light = 0;
    uint32_t fade = 0; // what all of it blends into, by its alpha
    uint8_t gloss = 0, rim = 0, outline = 0, layer = 0;
    bool isPatterned = false;
    bool covers = false; // also what keeps its own colour
    Spot spot;
    Vec4 tile{1.0f, 1.0f, 0.0f, 0.0f}; // of the picture: scale, then offset
};

// Writes a shape's corners as they stand in the world.
void WriteShape(const Shape& shape, const Pose& pose, const BodyLook& look, Vertex* out);

// One mesh of them, as the graphics card has it.
class BodyMesh {
public:
    void DrawShadows(Gpu& gpu);
    void Draw(Gpu& gpu);
    void DrawOutlines(Gpu& gpu);
    void DrawHidden(Gpu& gpu);

    size_t Size() const { return corners; }

private:
    friend class Bodies;
    struct Triangles {
        uint32_t first = 0, count = 0;
    };
    struct Patterned {
        GLuint pattern;
        Vec4 place;
        Triangles triangles;
    };

    size_t corners = 0;
    Triangles plain, outlined, shadows, hidden;
    KeptVector<Patterned> patterned;
    Buffers buffers;
};

// Writes one mesh after the other.
class Bodies {
public:
    void Reserve(size_t corners); // so that many ask for no more memory
    struct Kinds {
        bool castsShadow = true, isOutlined = false;
        uint32_t hidden = 0; // colour with which it shows through what covers it; 0: not at all
        GLuint pattern = 0;
        Vec4 patternPlace{1.0f, 1.0f, 0.0f, 0.0f}; // on the floor: repeats a unit, then offset
    };
    // From where it is looked at; sides that neither the eye nor the sun sees are left out.
    struct Views {
        Vec3 eye, sun; // towards them
        float slack;   // how far the eye may move until it is added again
    };
    void Add(const Shape& shape, const Pose& pose, const BodyLook& look, const Kinds& kinds,
             const Views& views);
    // What was added since the last one.
    void Upload(BodyMesh& into, bool isOften);

private:
    using Triangles = std::vector<uint32_t>;
    struct Patterned {
        GLuint pattern;
        Vec4 place;
        Triangles triangles;
    };
    Triangles& TrianglesOf(const Kinds& kinds); // of their pattern

    std::vector<Vertex> vertices;
    Triangles plain, outlined, shadows, hidden;
    std::vector<Patterned> patterned;
    size_t patternedCount = 0; // in use; the others keep their memory
};
