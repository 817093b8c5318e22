// Solid bodies, merged into one mesh in world coordinates, so that any number of them needs only
// a few draw calls.
#pragma once

#include "engine/object/MemoryPool.h"
#include "engine/render/Atlas.h"
#include "engine/render/Gpu.h"
#include "engine/render/Material.h"

// The look of a renderer: its material, combined with its own values.
struct BodyLook {
    uint32_t colour = ~0u, light = 0;
    uint32_t fade = 0; // colour into which all of it is blended, by its alpha
    uint8_t gloss = 0, rim = 0, outline = 0, layer = 0;
    bool isPatterned = false;
    bool covers = false; // also paints parts that keep their own colour
    AtlasArea spot;
    Vec4 tile{1.0f, 1.0f, 0.0f, 0.0f}; // of the picture: scale, then offset
};

// Writes the vertices of a shape in world coordinates.
void WriteShape(const Shape& shape, const Pose& pose, const BodyLook& look, Vertex* out);

// A merged mesh on the graphics card.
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
    PoolVector<Patterned> patterned;
    Buffers buffers;
};

// Builds merged meshes, one after the other.
class Bodies {
public:
    void Reserve(size_t corners); // allocates memory for this many vertices
    // In which ways a body is drawn.
    struct Kinds {
        bool castsShadow = true, isOutlined = false;
        uint32_t hidden = 0; // colour with which it shows through what covers it; 0: not at all
        GLuint pattern = 0;
        Vec4 patternPlace{1.0f, 1.0f, 0.0f, 0.0f}; // on the floor: repetitions per unit, then offset
    };
    // From where a body is seen. Faces that are visible neither from the eye nor from the sun are left out.
    struct Views {
        Vec3 eye, sun; // directions towards them
        float slack;   // how much the direction may change before the body is added again
    };
    void Add(const Shape& shape, const Pose& pose, const BodyLook& look, const Kinds& kinds,
             const Views& views);
    // Uploads everything that was added since the last upload.
    void Upload(BodyMesh& into, bool changesOften);

private:
    using Triangles = std::vector<uint32_t>;
    struct Patterned {
        GLuint pattern;
        Vec4 place;
        Triangles triangles;
    };
    Triangles& TrianglesOf(const Kinds& kinds); // with this pattern

    std::vector<Vertex> vertices;
    Triangles plain, outlined, shadows, hidden;
    std::vector<Patterned> patterned;
    size_t patternedCount = 0; // in use; the others keep their memory
};
