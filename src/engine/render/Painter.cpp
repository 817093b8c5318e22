#include "engine/render/Painter.h"

#include "engine/data/Library.h"
#include "engine/device/Display.h"
#include "engine/device/Screen.h"
#include "engine/render/Atmosphere.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"

namespace {

constexpr int WavesSide = 256;
constexpr size_t MostMoving = 1 << 15; // vertices; enough for any usual fight

GLuint MakePicture(GLuint& frame, GLenum format, int width, int height, GLint wrap)
{
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    return texture;
}

Vec4 ToVector(Color colour)
{
    return {colour.r, colour.g, colour.b, colour.a};
}

} // namespace

bool Painter::WantsQuick() const
{
    return !isDetailed && (isSoftware || world.Get<Display>().quality == 0);
}

Painter::Painter(World& home, bool detailed) : Painter(home, detailed, nullptr) {}

Painter::Painter(World& home, const Painter& other) : Painter(home, other.isDetailed, other.tools) {}

Painter::Painter(World& home, bool detailed, std::shared_ptr<Tools> shared)
    : world(home), scene(home.Get<RenderWorld>()), isDetailed(detailed),
      tools(shared ? std::move(shared) : std::make_shared<Tools>(WantsQuick()))
{
    scene.hasPainter = true;
    bodies.Reserve(MostMoving);
    stream.vertices.reserve(MostMoving / 2);
    stream.indices.reserve(MostMoving);
    shadowSize = isQuick ? glm::ivec2(448, 252) : glm::ivec2(768, 432); // shadows are soft anyway
    stillShadowSize = isQuick ? 640 : 1024;
    glActiveTexture(GL_TEXTURE0);
    for (int i = 0; i < 2; ++i)
        shadowPictures[i] =
            MakePicture(shadowFrames[i], GL_RGBA8, shadowSize.x, shadowSize.y, GL_CLAMP_TO_EDGE);
    stillShadows = MakePicture(stillFrame, GL_RGBA8, stillShadowSize, stillShadowSize, GL_CLAMP_TO_EDGE);
    waves = MakePicture(wavesFrame, GL_RGBA8, WavesSide, WavesSide, GL_REPEAT);
}

Painter::~Painter()
{
    scene.hasPainter = false;
    for (PendingCapture& read : pendingCaptures) {
        glDeleteBuffers(1, &read.buffer);
        glDeleteSync(read.isDrawn);
    }
    glDeleteFramebuffers(2, shadowFrames);
    glDeleteFramebuffers(1, &wavesFrame);
    glDeleteTextures(2, shadowPictures);
    glDeleteTextures(1, &waves);
    glDeleteFramebuffers(1, &filteredFrame);
    glDeleteTextures(1, &filtered);
    glDeleteFramebuffers(1, &stillFrame);
    glDeleteTextures(1, &stillShadows);
}

void Painter::FindLight()
{
    const Atmosphere& air = world.Get<Atmosphere>();
    Color sunColour = air.sunColor;
    Vec3 falls = air.sunDirection;
    if (!air.lights.empty()) {
        const Light& light = *air.lights.front();
        falls = light.gameObject().WorldPose().Direction({0.0f, 0.0f, 1.0f});
        sunColour = light.colour;
        for (float* part : {&sunColour.r, &sunColour.g, &sunColour.b})
            *part *= light.strength;
    }
    falls = Normalized(falls);
    falls.z = std::max(falls.z, 0.2f); // the sun is always above the floor
    bool isTinted = air.HasKeyword("GLOBAL_TINT_ON") || air.HasKeyword("GlobalTint_ON");
    frame.sun = Vec4(-Normalized(falls), 0.62f);
    frame.sunColour = ToVector(sunColour);
    frame.ambient = ToVector(air.ambientLight) / 0.77f;
    frame.fog = Vec4(Vec3(ToVector(air.fogColor)), 1.0f / std::max(air.fogEnd - air.fogStart, 0.01f));
    frame.tint =
        isTinted ? Vec4(Vec3(ToVector(air.globalTint)), air.fogStart) : Vec4(1.0f, 1.0f, 1.0f, air.fogStart);
    frame.slant = Vec4(falls.x / falls.z, falls.y / falls.z, world.Get<Screen>().Size());
}

void Painter::Draw()
{
    DeliverCaptures();
    Prepare();
    Vec2 size = world.Get<Screen>().Size();
    GLint target = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);

    Camera* camera = Camera::Main();
    FindLight();
    stream.Clear();
    if (camera) {
        LookThrough(*camera, size);
        CollectBodies();
        CollectFlats();
        DrawShadows();
        DrawWaves();
    }

    if (camera && !isQuick)
        smooth.Begin(GLuint(target), int(size.x), int(size.y));
    else
        gpu.DrawInto(GLuint(target), int(size.x), int(size.y));
    BeginPicture(camera ? camera->background : Color{0.0f, 0.0f, 0.0f});
    if (camera)
        DrawMatch(size);
    // Antialiasing usually includes the menus, since some show figures. It ends before them if the match has
    // a filter, or if a picture of the match alone was requested.
    if (camera && std::any_of(scene.captureRequests.begin(), scene.captureRequests.end(),
                              [](const RenderWorld::CaptureRequest& request) { return request.matchOnly; })) {
        smooth.End(GLuint(target));
        CapturePictures(true);
    }
    DrawCanvases(camera, size);
    smooth.End(GLuint(target));
    gpu.EndPass();
    if (MakeRoomForLetters())
        return Draw(); // this frame hasn't been shown
    tools->lettersDropped = false;
    CapturePictures(false);
    statistics.calls = gpu.calls;
    statistics.triangles = gpu.triangles;
    statistics.decoded = sprites.TakeDecoded();
    statistics.moving = camera ? int(moving.Size()) : 0;
}

// Takes over changes since the last frame, and prepares what the next ones will show.
void Painter::Prepare()
{
    // New content may have what was missing before.
    if (contentVersion != Library::Changes()) {
        contentVersion = Library::Changes();
        for (MeshRenderer* mesh : scene.meshes)
            mesh->drawn.reset();
        joined.clear();
        areStillShadowsOld = true;
    }
    if (WantsQuick() != isQuick)
        gpu.ChooseQuick(isQuick = !isQuick);
    gpu.PrepareProgram();
    sprites.BeginFrame();
    sprites.PrepareOne(scene.toPreload.sprites);
    if (tools->haveDrawn) {
        atlas.Prepare();
        Shape::MakeOneOf(scene.toPreload.shapes);
    }
    // A software driver compiles a program for the first picture that is captured. Captures one here, so that
    // this doesn't delay a fight.
    if (!std::exchange(tools->haveDrawn, true) && isSoftware)
        scene.Capture(false, Vec2(8.0f), [](const Picture&) {});
    gpu.calls = gpu.triangles = 0;
}

void Painter::LookThrough(const Camera& camera, Vec2 size)
{
    const Pose& eye = camera.gameObject().WorldPose();
    frame.view = camera.Matrix();
    frame.eye = Vec4(-camera.Forward(), std::fmod(float(std::fmod(world.clock.game, 10000.0)), 10000.0f));
    eyeAt = eye.position;
    viewRight = eye.Direction({1.0f, 0.0f, 0.0f});
    viewUp = eye.Direction({0.0f, 1.0f, 0.0f});

    // The part of the floor that is visible, and a little more.
    Vec2 low(1e9f), high(-1e9f);
    for (Vec2 corner : {Vec2(0.0f), Vec2(size.x, 0.0f), Vec2(0.0f, size.y), size}) {
        Vec2 ground = ::Flat(camera.ScreenToWorld(corner));
        low = glm::min(low, ground);
        high = glm::max(high, ground);
    }
    Vec2 room = glm::max(high - low, Vec2(1.0f)) * 1.06f, middle = (low + high) * 0.5f;
    frame.shadowPlace =
        Vec4(1.0f / room.x, 1.0f / room.y, 0.5f - middle.x / room.x, 0.5f - middle.y / room.y);

    float away = std::max(glm::distance(eye.position, camera.ScreenToWorld(size * 0.5f)), 1.0f);
    CheckJoined(size.y / (2.0f * away * std::tan(camera.fieldOfView * 0.5f * DegreesToRadians)));
}

void Painter::BeginPicture(Color background)
{
    glClearColor(background.r, background.g, background.b, 1.0f);
    glDepthMask(true);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, softShadows);
    atlas.Bind();
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LESS);
    glFrontFace(GL_CW); // the world's z axis points away from the eye
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    glDisable(GL_BLEND);
}

void Painter::DrawMatch(Vec2 size)
{
    // Draws from the top down, since covered pixels cost nothing.
    moving.Draw(gpu);
    for (bool isGround : {false, true})
        for (auto& mesh : joined)
            if (mesh->isGround == isGround)
                mesh->Draw(gpu);
    gpu.EndPass();
    glCullFace(GL_FRONT);
    moving.DrawOutlines(gpu);
    for (auto& mesh : joined)
        mesh->DrawOutlines(gpu);
    glCullFace(GL_BACK);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthMask(false);
    glDepthFunc(GL_GREATER);
    moving.DrawHidden(gpu);
    // If the atlas is large, Mesa's driver may end the pass here by itself, without a reference to its fence.
    gpu.EndPass();
    glDepthFunc(GL_LESS);
    DrawStream(stream, true);
    gpu.EndPass();
    if (!isQuick && gpu.SetFilter(scene.filter))
        DrawFilter(size);
}

void Painter::DrawCanvases(const Camera* camera, Vec2 size)
{
    // Canvases have their own units and light.
    frame.tint = Vec4(1.0f, 1.0f, 1.0f, 1e9f);
    frame.sun = Vec4(menuSun, 0.0f);
    frame.sunColour = frame.ambient = Vec4(1.0f);
    frame.eye = Vec4(0.0f, 0.0f, -1.0f, float(std::fmod(world.clock.real, 10000.0)));
    for (Canvas* canvas : scene.CanvasesInOrder()) {
        if (!canvas->IsActiveAndEnabled())
            continue;
        pixelsPerUnit = canvas->PixelsPerUnit();
        Mat4 toCanvas(1.0f);
        if (canvas->isInWorld) {
            if (!camera)
                continue;
            // Its parent is drawn at an interpolated position.
            const Vec3 drawn = canvas->gameObject().DrawnPose().position;
            toCanvas[3] += Vec4(drawn - canvas->Position(), 0.0f);
            frame.view = camera->Matrix();
            float away = std::max(camera->WorldToViewport(drawn).z, 1.0f);
            pixelsPerUnit = size.y / (2.0f * away * std::tan(camera->fieldOfView * 0.5f * DegreesToRadians));
        } else {
            Vec2 whole = canvas->Size();
            frame.view = Mat4(0.0f);
            frame.view[0][0] = 2.0f / whole.x;
            frame.view[1][1] = 2.0f / whole.y;
            frame.view[2][2] = 1.0f / 2000.0f;
            frame.view[3][3] = 1.0f;
            toCanvas = glm::inverse(canvas->gameObject().WorldPose().Matrix());
        }
        stream.Clear();
        CollectCanvas(canvas->gameObject(), toCanvas, 1.0f);
        if (stream.indices.empty())
            continue;
        gpu.SetFrame(frame);
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (stream.Has(Program::Solid)) {
            glDepthMask(true);
            glClear(GL_DEPTH_BUFFER_BIT); // figures on it only cover each other
        }
        DrawStream(stream, false);
    }
}

// Returns whether some letters didn't fit into the atlas. There is room for them now, and the frame must be
// drawn again.
bool Painter::MakeRoomForLetters()
{
    if (!std::exchange(tools->lettersFull, false))
        return false;
    if (std::exchange(tools->lettersDropped, true)) // a single frame shows more than fits
        atlas.WidenLetters();
    atlas.DropLetters();
    tools->letters.clear();
    return true;
}

void Painter::DrawStillShadows()
{
    if (!std::exchange(areStillShadowsOld, false))
        return;
    Vec2 low(1e9f), high(-1e9f);
    for (MeshRenderer* mesh : scene.meshes) {
        if (mesh->drawn->joined < 0 || !mesh->castsShadow)
            continue;
        const Shape& shape = *mesh->drawn->shape;
        const Pose& pose = mesh->drawn->pose;
        float reach =
            glm::length(glm::max(glm::abs(shape.low), glm::abs(shape.high)) * glm::abs(pose.scale)) * 2.0f;
        low = glm::min(low, ::Flat(pose.position) - reach);
        high = glm::max(high, ::Flat(pose.position) + reach);
    }
    if (low.x > high.x)
        low = high = Vec2(0.0f);
    Vec2 room = glm::max(high - low, Vec2(1.0f)), middle = (low + high) * 0.5f;
    stillPlace = Vec4(1.0f / room.x, 1.0f / room.y, 0.5f - middle.x / room.x, 0.5f - middle.y / room.y);
    FrameValues still = frame;
    still.shadowPlace = stillPlace;
    gpu.SetFrame(still);
    gpu.DrawInto(stillFrame, stillShadowSize, stillShadowSize);
    glClear(GL_COLOR_BUFFER_BIT);
    for (auto& mesh : joined)
        mesh->DrawShadows(gpu);
}

void Painter::DrawShadows()
{
    // The highest object that covers the sun counts, whatever the order of drawing.
    glClearColor(0.0f, 0.0f, 0.0f, 0.0f);
    glDisable(GL_DEPTH_TEST);
    glFrontFace(GL_CW);
    glEnable(GL_CULL_FACE); // the faces towards the sun are enough
    glCullFace(GL_BACK);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    glBlendEquation(GL_MAX);
    DrawStillShadows();

    gpu.SetFrame(frame);
    gpu.DrawInto(shadowFrames[0], shadowSize.x, shadowSize.y);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, stillShadows);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    Vec2 scale = Vec2(stillPlace) / Vec2(frame.shadowPlace);
    Vec2 offset = Vec2(stillPlace.z, stillPlace.w) - Vec2(frame.shadowPlace.z, frame.shadowPlace.w) * scale;
    gpu.Use(Program::CopyShadows, 0, Vec4(scale, offset));
    gpu.DrawScreen();
    glEnable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    moving.DrawShadows(gpu);
    glBlendEquation(GL_FUNC_ADD);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);

    Vec2 step = 1.0f / Vec2(shadowSize);
    auto soften = [&](int from, Vec2 way) {
        gpu.DrawInto(shadowFrames[1 - from], shadowSize.x, shadowSize.y);
        glBindTexture(GL_TEXTURE_2D, shadowPictures[from]);
        gpu.Use(Program::Blur, 0, Vec4(way, 0.0f, 0.0f));
        gpu.DrawScreen();
    };
    if (isQuick) {
        soften(0, step);
        softShadows = shadowPictures[1];
    } else {
        soften(0, {step.x, 0.0f});
        soften(1, {0.0f, step.y});
        softShadows = shadowPictures[0];
    }
}

void Painter::DrawWaves()
{
    if (!stream.Has(Program::Water))
        return;
    gpu.DrawInto(wavesFrame, WavesSide, WavesSide);
    gpu.Use(Program::Waves, 0, Vec4(frame.eye.w));
    gpu.DrawScreen();
}

void Painter::DrawStream(Stream& from, bool isWorld)
{
    from.Use(Program::Count); // closes the last run
    streamBuffers.Fill(from.vertices, from.indices.size(), true);
    streamBuffers.FillIndices(0, from.indices);
    glDisable(GL_CULL_FACE);
    bool hasDepth = isWorld;
    hasDepth ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glDepthMask(false);
    for (const Stream::Run& run : from.runs) {
        if (run.count == 0)
            continue;
        // Figures in a menu need a depth buffer, like bodies in the world.
        bool isSolid = run.program == Program::Solid;
        if (isSolid) {
            glEnable(GL_DEPTH_TEST);
            glDepthMask(true);
        }
        bool isClipped = run.clip != Stream::Unclipped;
        if (isClipped) {
            Vec2 low = glm::round(Vec2(run.clip)), high = glm::round(Vec2(run.clip.z, run.clip.w));
            glEnable(GL_SCISSOR_TEST);
            glScissor(GLint(low.x), GLint(low.y), GLsizei(std::max(high.x - low.x, 0.0f)),
                      GLsizei(std::max(high.y - low.y, 0.0f)));
        }
        if (run.coversAll)
            glClear(GL_DEPTH_BUFFER_BIT);
        gpu.Use(run.program, run.texture, run.data);
        gpu.Draw(run.first, run.count);
        if (isClipped)
            glDisable(GL_SCISSOR_TEST);
        if (isSolid) {
            glDepthMask(false);
            if (!hasDepth)
                glDisable(GL_DEPTH_TEST);
        }
    }
    glDepthMask(true);
}

void Painter::DrawFilter(glm::ivec2 size)
{
    glActiveTexture(GL_TEXTURE2);
    if (const glm::ivec3 wanted(size, smooth.Format()); filteredKind != wanted) {
        filteredKind = wanted;
        glDeleteTextures(1, &filtered);
        glDeleteFramebuffers(1, &filteredFrame);
        filtered = MakePicture(filteredFrame, smooth.Format(), size.x, size.y, GL_CLAMP_TO_EDGE);
    }
    if (!smooth.End(filteredFrame)) {
        glBindTexture(GL_TEXTURE_2D, filtered);
        glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, size.x, size.y);
        gpu.EndPass();
    }
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    gpu.Use(Program::Filter, filtered);
    gpu.DrawScreen();
}

void Painter::CapturePictures(bool matchOnly)
{
    if (scene.captureRequests.empty())
        return;
    PoolVector<RenderWorld::CaptureRequest> due, later;
    for (auto& request : scene.captureRequests)
        (request.matchOnly == matchOnly ? due : later).push_back(std::move(request));
    scene.captureRequests = std::move(later);
    if (due.empty())
        return;
    Vec2 whole = world.Get<Screen>().Size();
    GLint target = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &target);
    for (auto& request : due) {
        // Scaled down by the graphics card, so that less must be copied.
        int width = std::max(int(request.size.x), 1), height = std::max(int(request.size.y), 1);
        GLuint frameNow = 0;
        glActiveTexture(GL_TEXTURE2);
        GLuint picture = MakePicture(frameNow, GL_RGBA8, width, height, GL_CLAMP_TO_EDGE);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(target));
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frameNow);
        glBlitFramebuffer(0, 0, int(whole.x), int(whole.y), 0, height, width, 0, GL_COLOR_BUFFER_BIT,
                          GL_LINEAR);
        if (request.shown) {
            sprites.AddLive(request.shown, picture);
        } else {
            glBindFramebuffer(GL_FRAMEBUFFER, frameNow);
            PendingCapture read{0, 0, width, height, std::move(request.receive)};
            glGenBuffers(1, &read.buffer);
            glBindBuffer(GL_PIXEL_PACK_BUFFER, read.buffer);
            glBufferData(GL_PIXEL_PACK_BUFFER, GLsizeiptr(width) * height * 4, nullptr, GL_STREAM_READ);
            glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
            glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
            read.isDrawn = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
            pendingCaptures.push_back(std::move(read));
            glDeleteTextures(1, &picture);
        }
        gpu.EndPass();
        glDeleteFramebuffers(1, &frameNow);
        glBindFramebuffer(GL_FRAMEBUFFER, GLuint(target));
    }
}

// Passes on the captured pictures that the graphics card has finished. Waiting for the others would take
// longer than drawing a frame.
void Painter::DeliverCaptures()
{
    while (!pendingCaptures.empty() &&
           glClientWaitSync(pendingCaptures.front().isDrawn, 0, 0) != GL_TIMEOUT_EXPIRED) {
        PendingCapture read = std::move(pendingCaptures.front());
        pendingCaptures.pop_front();
        Picture picture(read.width, read.height);
        glBindBuffer(GL_PIXEL_PACK_BUFFER, read.buffer);
        if (const void* bytes =
                glMapBufferRange(GL_PIXEL_PACK_BUFFER, 0, GLsizeiptr(picture.rgba.size()), GL_MAP_READ_BIT)) {
            std::memcpy(picture.rgba.data(), bytes, picture.rgba.size());
            glUnmapBuffer(GL_PIXEL_PACK_BUFFER);
        }
        glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
        glDeleteBuffers(1, &read.buffer);
        glDeleteSync(read.isDrawn);
        for (size_t i = 3; i < picture.rgba.size(); i += 4)
            picture.rgba[i] = 255;
        read.receive(std::move(picture));
    }
}
