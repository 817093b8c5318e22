#include "engine/render/Gpu.h"

#include "engine/data/Log.h"
#include "engine/render/Shaders.h"

#include <cstring>

void Stream::Clear()
{
    vertices.clear();
    indices.clear();
    runs.clear();
    coversAll = false;
}

void Stream::Use(Program program, GLuint texture, Vec4 data)
{
    const bool covers = program == Program::Solid && std::exchange(coversAll, false);
    if (!runs.empty()) {
        Run& last = runs.back();
        last.count = uint32_t(indices.size()) - last.first;
        if (last.program == program && last.texture == texture && last.data == data && last.clip == clip &&
            !covers)
            return;
        if (last.count == 0)
            runs.pop_back();
    }
    runs.push_back({program, texture, data, uint32_t(indices.size()), 0, clip, covers});
}

bool Stream::Has(Program program) const
{
    return std::any_of(runs.begin(), runs.end(),
                       [program](const Run& run) { return run.program == program; });
}

Vertex* Stream::Quad()
{
    uint32_t first = uint32_t(vertices.size());
    vertices.resize(first + 4);
    indices.insert(indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    return &vertices[first];
}

Buffers::~Buffers()
{
    if (array) {
        glDeleteVertexArrays(1, &array);
        glDeleteBuffers(2, buffers);
    }
}

void Buffers::Bind()
{
    glBindVertexArray(array);
}

void Buffers::FillIndices(size_t first, std::span<const uint32_t> indices)
{
    if (!indices.empty())
        glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, GLintptr(first * sizeof(uint32_t)),
                        GLsizeiptr(indices.size_bytes()), indices.data());
}

void Buffers::Fill(std::span<const Vertex> vertices, size_t indexCount, bool changesOften)
{
    bool isNew = !array;
    if (isNew) {
        glGenVertexArrays(1, &array);
        glGenBuffers(2, buffers);
    }
    glBindVertexArray(array);
    GLenum use = changesOften ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), use);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indexCount * sizeof(uint32_t)), nullptr, use);
    if (!isNew)
        return;
    auto field = [](GLuint index, GLint count, GLenum type, bool isShare, size_t at) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, count, type, isShare, sizeof(Vertex), reinterpret_cast<const void*>(at));
    };
    field(0, 3, GL_FLOAT, false, offsetof(Vertex, position));
    field(1, 4, GL_BYTE, true, offsetof(Vertex, normal));
    field(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, colour));
    field(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, light));
    field(4, 2, GL_UNSIGNED_SHORT, true, offsetof(Vertex, u));
    field(5, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, layer));
    field(6, 4, GL_BYTE, true, offsetof(Vertex, away));
}

namespace {

constexpr const char* Head = "#version 300 es\nprecision highp float;\nprecision highp int;\n"
                             "precision lowp sampler2DArray;\n";

struct Source {
    Program program;
    const char* switches;
    const char* fragment = Shaders::Fragment;
};

constexpr Source Sources[] = {
    {Program::Solid, "#define LIT\n#define SOLID\n"},
    {Program::SolidPattern, "#define LIT\n#define SOLID\n#define PATTERN\n"},
    {Program::Outline, "#define OUTLINE\n#define SOLID\n"},
    {Program::Shadow, "#define SHADOW\n"},
    {Program::Blur, "", Shaders::BlurFragment},
    {Program::Waves, "", Shaders::WavesFragment},
    {Program::CopyShadows, "", Shaders::CopyFragment},
    {Program::Filter, "", Shaders::FilterFragment},
    {Program::Lit, "#define LIT\n#define PICTURE\n"},
    {Program::Flat, "#define PICTURE\n"},
    {Program::Live, "#define PICTURE\n#define LIVE\n"},
    {Program::Bubble, "#define BUBBLE\n"},
    {Program::Water, "#define WATER\n"},
    {Program::Wipe, "#define WIPE\n"},
};
static_assert(std::size(Sources) == size_t(Program::Count));

GLuint Compile(GLenum kind, std::initializer_list<const char*> parts)
{
    GLuint shader = glCreateShader(kind);
    std::vector<const char*> texts(parts);
    glShaderSource(shader, GLsizei(texts.size()), texts.data(), nullptr);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char text[2000] = {};
        glGetShaderInfoLog(shader, sizeof text, nullptr, text);
        Log::Error("A shader does not compile: {0}", text);
    }
    return shader;
}

} // namespace

bool Gpu::IsSoftware()
{
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    std::string_view renderer = name ? name : "";
    return renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos ||
           renderer.find("SwiftShader") != renderer.npos;
}

Gpu::Gpu(bool quick) : isQuick(quick)
{
    glGenBuffers(1, &frameBlock);
    glGenVertexArrays(1, &empty);
}

void Gpu::ChooseQuick(bool quick)
{
    isQuick = quick;
    for (CompiledProgram& compiled : programs)
        glDeleteProgram(std::exchange(compiled.program, 0));
    used = 0;
}

// Returns a program that isn't compiled yet. Quick drawing has no filter.
std::optional<Program> Gpu::Missing() const
{
    for (size_t i = 0; i < programs.size(); ++i)
        if (!programs[i].program && !(isQuick && Program(i) == Program::Filter))
            return Program(i);
    return std::nullopt;
}

void Gpu::PrepareProgram()
{
    if (const std::optional<Program> missing = Missing())
        Make(*missing);
}

bool Gpu::Make(Program wanted)
{
    const Source& source = *std::ranges::find(Sources, wanted, &Source::program);
    const char* quick = isQuick ? "#define QUICK\n" : "";
    const bool fillsScreen = source.fragment != Shaders::Fragment;
    const char* frame = fillsScreen ? "" : Shaders::Frame;
    const char* corners = fillsScreen ? Shaders::ScreenVertex : Shaders::Vertex;
    GLuint vertex = Compile(GL_VERTEX_SHADER, {Head, quick, source.switches, frame, corners});
    const std::string own = "#define FILTER " + filter + "\n";
    GLuint fragment =
        Compile(GL_FRAGMENT_SHADER, {Head, quick, source.switches, own.c_str(), frame, source.fragment});
    CompiledProgram& compiled = programs[size_t(wanted)];
    GLuint program = compiled.program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    for (GLuint shader : {vertex, fragment}) {
        glDetachShader(program, shader); // otherwise it would stay in memory with the program
        glDeleteShader(shader);
    }
    if (!Missing())
        glReleaseShaderCompiler(); // frees several megabytes
    GLint isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked)
        return false;
    glUseProgram(used = program);
    if (GLuint block = glGetUniformBlockIndex(program, "Frame"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(program, block, 0);
    glUniform1i(glGetUniformLocation(program, "shadows"), 0);
    glUniform1i(glGetUniformLocation(program, "atlas"), 1);
    glUniform1i(glGetUniformLocation(program, "pattern"), 2);
    compiled.data = glGetUniformLocation(program, "data");
    return true;
}

bool Gpu::SetFilter(const std::string& code)
{
    if (code.empty() || filter == code)
        return hasFilter && !code.empty();
    filter = code;
    glDeleteProgram(programs[size_t(Program::Filter)].program);
    return hasFilter = Make(Program::Filter);
}

Gpu::~Gpu()
{
    for (GLsync pass : passes)
        glDeleteSync(pass);
    for (const CompiledProgram& compiled : programs)
        glDeleteProgram(compiled.program);
    glDeleteBuffers(1, &frameBlock);
    glDeleteVertexArrays(1, &empty);
}

void Gpu::SetFrame(const FrameValues& values)
{
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, frameBlock);
    glBufferData(GL_UNIFORM_BUFFER, sizeof values, &values, GL_STREAM_DRAW);
    used = usedTexture = 0; // other code may have bound its own
}

void Gpu::Use(Program program, GLuint texture, Vec4 data)
{
    const CompiledProgram& compiled = programs[size_t(program)];
    if (!compiled.program)
        Make(program);
    if (used != compiled.program)
        glUseProgram(used = compiled.program);
    if (texture && texture != usedTexture) {
        glActiveTexture(GL_TEXTURE2);
        glBindTexture(GL_TEXTURE_2D, usedTexture = texture);
    }
    if (compiled.data >= 0)
        glUniform4f(compiled.data, data.x, data.y, data.z, data.w);
}

void Gpu::Draw(uint32_t first, uint32_t count)
{
    if (count == 0)
        return;
    glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(size_t(first) * sizeof(uint32_t)));
    ++calls;
    triangles += int(count / 3);
}

void Gpu::DrawScreen()
{
    // Otherwise the graphics chips of phones and of the Raspberry Pi would first load the old picture.
    glClear(GL_COLOR_BUFFER_BIT);
    glBindVertexArray(empty);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++calls;
}

void Gpu::DrawInto(GLuint frame, int width, int height)
{
    EndPass();
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, width, height);
}

void Gpu::EndPass()
{
    if (!isSoftware)
        return;
    GLsync& oldest = passes[passesEnded++ % passes.size()];
    glDeleteSync(std::exchange(oldest, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)));
}
