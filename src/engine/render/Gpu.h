// A thin layer over OpenGL ES 3.0: shader programs, and streams of triangles that they draw.
#pragma once

#include "engine/object/MemoryPool.h"
#include "engine/render/Shape.h"

#include <epoxy/gl.h>

// A vertex of anything that is drawn.
struct Vertex {
    Vec3 position;
    int8_t normal[3];
    int8_t unused;
    uint32_t colour;
    uint32_t light;                   // emitted light; highest byte: snow
    uint16_t u, v;                    // in the atlas; 65535: its far edge
    uint8_t layer, gloss, rim, spare; // in flat things, `gloss` is how much of the colour is added
    int8_t away[3];                   // direction of its outline
    uint8_t outline;                  // its width; 127: half a unit
};
static_assert(sizeof(Vertex) == 36);

enum class Program : uint8_t {
    Solid,
    SolidPattern,
    Outline,
    Shadow,
    Blur,
    Waves,
    CopyShadows,
    Filter, // for the whole picture of the match
    Lit,    // with a picture, or transparent
    Flat,
    Live, // flat, with a texture of its own
    Bubble,
    Water,
    Wipe,
    Count
};

// Values of a frame for all programs. The layout is the same as in Shaders.h.
struct FrameValues {
    Mat4 view{1.0f};
    Vec4 eye{0.0f, 0.0f, -1.0f, 0.0f};
    Vec4 sun{0.0f, 0.0f, -1.0f, 0.0f};
    Vec4 sunColour{1.0f}, ambient{1.0f}, fog{0.0f}, tint{1.0f, 1.0f, 1.0f, 0.0f}, shadowPlace{0.0f},
        slant{0.0f};
};

// Triangles to be drawn, in runs with the same program.
class Stream {
public:
    struct Run {
        Program program;
        GLuint texture; // of a pattern
        Vec4 data;
        uint32_t first, count;
        Vec4 clip;      // left, bottom, right, top in pixels
        bool coversAll; // clears the depth buffer first, so that it covers everything drawn before
    };

    void Clear();
    // Triangles that are added from now on are drawn by this program.
    void Use(Program program, GLuint texture = 0, Vec4 data = Vec4(0.0f));
    // Adds two triangles with four new vertices, which the caller must fill in.
    Vertex* Quad();
    bool Has(Program program) const;
    void Triangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    PoolVector<Run> runs;
    static constexpr Vec4 Unclipped{0.0f, 0.0f, 1e6f, 1e6f};
    Vec4 clip = Unclipped;  // takes effect with the next call of Use
    bool coversAll = false; // for the next solid run
};

// Vertices and indices on the graphics card.
class Buffers {
public:
    Buffers() = default;
    ~Buffers();
    Buffers(const Buffers&) = delete;
    Buffers& operator=(const Buffers&) = delete;

    // Call FillIndices right after Fill, which only allocates memory for the indices.
    void Fill(std::span<const Vertex> vertices, size_t indexCount, bool changesOften);
    void FillIndices(size_t first, std::span<const uint32_t> indices);
    void Bind();

private:
    GLuint array = 0, buffers[2] = {};
};

class Gpu {
public:
    explicit Gpu(bool isQuick);
    ~Gpu();
    // Quick programs compute light per vertex instead of per pixel. Each program is compiled when it is first
    // used, or before that by PrepareProgram, one with each call: all at once would take a third of a second.
    void ChooseQuick(bool isQuick);
    void PrepareProgram();

    static bool IsSoftware(); // there is no graphics card

    void SetFrame(const FrameValues& values);
    void Use(Program program, GLuint texture = 0, Vec4 data = Vec4(0.0f));
    void Draw(uint32_t first, uint32_t count); // of the bound buffers
    void DrawScreen();                         // replaces the whole picture, so it can't blend

    // Sets the code of Program::Filter (see Shaders.h). Returns false if it is empty or the
    // driver can't compile it.
    bool SetFilter(const std::string& code);

    // Sets where everything is drawn from now on. Each pass must begin with this call, which also
    // ends the last one.
    void DrawInto(GLuint frame, int width, int height);
    // Ends a pass. Must also be called before its picture is read, and wherever the driver may begin to draw.
    //
    // This works around a bug in Mesa's software driver (22.3), which draws on other threads while this one
    // prepares the rest. It frees the fence of a pass while such a thread still holds its lock, unless
    // another reference to it exists.
    void EndPass();

    int calls = 0, triangles = 0; // of this frame

private:
    struct CompiledProgram {
        GLuint program = 0;
        GLint data = -1; // location of the uniform "data"; -1: none
    };
    bool Make(Program program); // false: it doesn't compile
    std::optional<Program> Missing() const;

    std::array<CompiledProgram, size_t(Program::Count)> programs{};
    GLuint frameBlock = 0, empty = 0;
    GLuint used = 0, usedTexture = 0;
    bool isQuick = false;
    std::string filter; // code of Program::Filter
    bool hasFilter = false;
    const bool isSoftware = IsSoftware();
    // The fences of the last passes. There must be enough for several frames, since each frame waits for the
    // one before, and new letters of a menu alone end hundreds of passes. Never query their state, since that
    // would release them.
    std::array<GLsync, 1024> passes{};
    size_t passesEnded = 0;
};
