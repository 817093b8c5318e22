// The thin layer over OpenGL ES 3.0: programs, and streams of triangles that they draw.
#pragma once

#include "engine/object/KeptMemory.h"
#include "engine/render/Shape.h"

#include <epoxy/gl.h>

// One corner of whatever is drawn.
struct Vertex {
    Vec3 position;
    int8_t normal[3];
    int8_t unused;
    uint32_t colour;
    uint32_t light;                   // of its own; highest byte: snow
    uint16_t u, v;                    // in the atlas, 65535: its other side
    uint8_t layer, gloss, rim, spare; // flat things: `gloss` is how much its colour is added
    int8_t away[3];                   // where its outline goes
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
    Filter, // the match's whole picture
    Lit,    // with a picture, or seen through
    Flat,
    Live, // a picture of its own, flat
    Bubble,
    Water,
    Wipe,
    Count
};

// What all programs know of a frame; laid out as in Shaders.h.
struct FrameValues {
    Mat4 view{1.0f};
    Vec4 eye{0.0f, 0.0f, -1.0f, 0.0f};
    Vec4 sun{0.0f, 0.0f, -1.0f, 0.0f};
    Vec4 sunColour{1.0f}, ambient{1.0f}, fog{0.0f}, tint{1.0f, 1.0f, 1.0f, 0.0f}, shadowPlace{0.0f},
        slant{0.0f};
};

// Triangles on their way to the screen, in runs that share a program.
class Stream {
public:
    struct Run {
        Program program;
        GLuint texture; // of a pattern
        Vec4 data;
        uint32_t first, count;
        Vec4 clip;      // left, bottom, right, top in pixels
        bool coversAll; // also bodies before it that are nearer
    };

    void Clear();
    // What is added from now on is drawn by this program.
    void Use(Program program, GLuint texture = 0, Vec4 data = Vec4(0.0f));
    // Four new corners as two triangles; fill them in.
    Vertex* Quad();
    bool Has(Program program) const;
    void Triangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    KeptVector<Run> runs;
    static constexpr Vec4 Unclipped{0.0f, 0.0f, 1e6f, 1e6f};
    Vec4 clip = Unclipped;  // of what is added from the next Use on
    bool coversAll = false; // the next solid run does
};

// Memory of the graphics card for vertices and indices.
class Buffers {
public:
    Buffers() = default;
    ~Buffers();
    Buffers(const Buffers&) = delete;
    Buffers& operator=(const Buffers&) = delete;

    void Fill(std::span<const Vertex> vertices, size_t indexCount, bool isOften); // the indices follow
    void FillIndices(size_t first, std::span<const uint32_t> indices);            // right after it
    void Bind();

private:
    GLuint array = 0, buffers[2] = {};
};

class Gpu {
public:
    explicit Gpu(bool isQuick);
    ~Gpu();
    // Quick programs light corners in place of pixels. Each is made when it is first used, or before that,
    // one with each call of PrepareProgram: all at once they take a third of a second.
    void ChooseQuick(bool isQuick);
    void PrepareProgram();

    static bool IsSoftware(); // the processor draws

    void SetFrame(const FrameValues& values);
    void Use(Program program, GLuint texture = 0, Vec4 data = Vec4(0.0f));
    void Draw(uint32_t first, uint32_t count); // of the bound buffers
    void DrawScreen();                         // one triangle over everything

    // What Program::Filter does (see Shaders.h). Answers false where that is nothing, or the driver refuses
    // it.
    bool SetFilter(const std::string& code);

    // Where all that follows is drawn: the one way to begin a pass, which ends the one before.
    void DrawInto(GLuint frame, int width, int height);
    // Also before its picture is read, and wherever drawing may begin. Without a graphics card the other
    // cores draw what they have been told while this one prepares the rest. Mesa's driver for that (22.3)
    // frees the fence of a pass while the thread that drew it still holds its lock, unless somebody else
    // keeps it meanwhile.
    void EndPass();

    int calls = 0, triangles = 0; // of this frame

private:
    struct Made {
        GLuint program = 0;
        GLint data = -1;
    };
    bool Make(Program program); // false: it isn't one
    std::optional<Program> Missing() const;

    std::array<Made, size_t(Program::Count)> programs{};
    GLuint frameBlock = 0, empty = 0;
    GLuint used = 0, usedTexture = 0;
    bool isQuick = false;
    std::string filter; // its code
    bool hasFilter = false;
    const bool isSoftware = IsSoftware();
    // The last ones' fences: of several frames, and each frame waits for the one before. A menu's new letters
    // alone end hundreds. Never asked whether they are done, which would let them go.
    std::array<GLsync, 1024> passes{};
    size_t passesEnded = 0;
};
