// Draws a world once a frame: shadows, solid bodies, transparent things, and the canvases over them.
//
// Bodies that don't move are merged into a few large meshes, which are only rebuilt when one of
// them changes. Those that move are written again each frame. Flat things share one stream,
// sorted from the floor up, and one atlas.
#pragma once

#include "engine/render/Bodies.h"
#include "engine/render/RenderWorld.h"
#include "engine/render/SmoothFrame.h"
#include "engine/render/Sprites.h"

#include <deque>

class Atmosphere;
class Camera;
class Image;
class LivePicture;
class Particles;
class Text;
class UIRect;
struct Area;

using PoolString = std::basic_string<char, std::char_traits<char>, PoolAllocator<char>>;

// What the painter caches for a renderer.
struct Drawn : PoolAllocated {
    PoolString meshName, materialName;
    std::shared_ptr<const Shape> shape;
    const Material* material = nullptr;
    BodyLook look;
    Bodies::Kinds kinds;
    bool isSolid = true;
    Pose pose;
    int stillFor = 0; // frames without movement
    int joined = -1;  // index of the joined mesh that contains it; -1: none
};

class Painter {
public:
    // Needs an open Device. Both must be destroyed before the world. Without a graphics card, or at the
    // lowest quality, it draws faster and with less detail, unless `isDetailed` is set.
    explicit Painter(World& world, bool isDetailed = false);
    // For a world that temporarily covers the other painter's world. Shares textures and programs with it.
    Painter(World& world, const Painter& other);
    ~Painter();

    // Draws into the bound framebuffer, in the size of the Screen.
    void Draw();

    struct Statistics {
        int calls = 0, triangles = 0, moving = 0; // moving: vertices written in this frame
        int decoded = 0;                          // pictures that weren't prepared
    };
    Statistics LastFrame() const { return statistics; }

private:
    struct Joined : BodyMesh, PoolAllocated {
        size_t vertexCount = 0; // of all bodies that have joined, also since the last rebuild
        bool isGround = false;
        bool mustRebuild = true;
    };
    // Something flat or transparent. These are drawn from the floor up.
    struct Flat {
        float depth;
        int order;
        enum Kind { Mesh, Sprite, Line, Effect } kind;
        void* what;
    };
    struct Letter {
        AtlasArea spot;
        Vec2 corner, size;
        bool isEmpty;
    };

    // What the painters of all worlds share.
    struct Tools {
        explicit Tools(bool quick) : isQuick(quick) {}

        bool isQuick;
        Gpu gpu{isQuick};
        SmoothFrame smooth{gpu};
        Atlas atlas{gpu};
        Sprites sprites{atlas};
        PoolMap<uint64_t, Letter> letters;
        bool lettersFull = false, lettersDropped = false, haveDrawn = false;
    };
    Painter(World& world, bool isDetailed, std::shared_ptr<Tools> tools);

    // The steps of a frame, in this order.
    void Prepare();
    void FindLight();
    void LookThrough(const Camera& camera, Vec2 size);
    void BeginPicture(Color background);
    void DrawMatch(Vec2 size);
    void DrawCanvases(const Camera* camera, Vec2 size);
    bool MakeRoomForLetters();

    void CheckJoined(float pixelsForUnit);
    void CollectBodies();
    const Shape& ShapeFor(const Drawn& drawn) const; // coarse if it is small on the screen
    // Returns the number of pixels per unit from which coarse shapes look angular.
    float NearUnit() const { return isQuick ? 48.0f : 26.0f; }
    void Refresh(MeshRenderer& renderer, Drawn& drawn);
    void Join(MeshRenderer& renderer, Drawn& drawn);
    void RebuildJoined();

    void CollectFlats();
    void AddMesh(MeshRenderer& renderer, const Pose& pose, bool isSmall = false);
    void AddSprite(SpriteRenderer& renderer, const Pose& pose);
    void AddLine(LineRenderer& renderer);
    void AddBeads(const LineRenderer& renderer, const Material& material);
    void AddParticles(Particles& system);

    void CollectCanvas(const GameObject& at, const Mat4& toCanvas, float alpha);
    Area OnScreen(const UIRect& rect, const Mat4& place) const;
    void AddImage(const Image& image, const UIRect& rect, const Mat4& place, float alpha);
    void AddOutline(size_t firstCorner, size_t firstIndex, float unit);
    void AddLive(const LivePicture& image, const UIRect& rect, const Mat4& place, float alpha);
    void AddText(const Text& text, const UIRect& rect, const Mat4& place, float alpha);
    const Letter& LetterOf(uint32_t code, class Font& font, int pixels, int outline);

    void DrawStillShadows();
    void DrawShadows();
    void DrawWaves();
    void DrawStream(Stream& stream, bool isWorld);
    void DrawFilter(glm::ivec2 size);
    void CapturePictures(bool matchOnly);
    void DeliverCaptures();

    static constexpr Vec3 menuSun{-0.348f, 0.497f, -0.795f}; // direction towards it

    World& world;
    RenderWorld& scene;
    bool WantsQuick() const;
    const bool isDetailed, isSoftware = Gpu::IsSoftware();
    const std::shared_ptr<Tools> tools;
    bool& isQuick = tools->isQuick;
    Gpu& gpu = tools->gpu;
    SmoothFrame& smooth = tools->smooth;
    Atlas& atlas = tools->atlas;
    Sprites& sprites = tools->sprites;
    FrameValues frame;
    Vec3 eyeAt{0.0f}, viewRight{1, 0, 0}, viewUp{0, 1, 0};
    Vec3 canvasRight{1, 0, 0}, canvasUp{0, 1, 0};
    float pixelsPerUnit = 1.0f; // of the current canvas

    Bodies bodies;
    BodyMesh moving;
    std::vector<std::unique_ptr<Joined>> joined;
    PoolVector<Flat> flats;
    Stream stream;
    Buffers streamBuffers;
    Statistics statistics;
    uint32_t contentVersion = 0;

    glm::ivec2 shadowSize{1};
    int stillShadowSize = 1; // width and height of `stillShadows`, in pixels
    GLuint shadowFrames[2] = {}, shadowPictures[2] = {}, softShadows = 0;
    GLuint stillFrame = 0, stillShadows = 0;
    Vec4 stillPlace{0.0f}; // from the floor to `stillShadows`: scale, then offset
    bool areStillShadowsOld = true;
    Bodies::Views bakedFor{Vec3(0.0f), Vec3(0.0f), 0.0f};
    bool isNear = false; // coarse shapes would look angular
    GLuint wavesFrame = 0, waves = 0;
    GLuint filteredFrame = 0, filtered = 0; // the match's picture, which the filter reads
    glm::ivec3 filteredKind{0};             // its width, height and format

    struct PendingCapture {
        GLsync isDrawn;
        GLuint buffer;
        int width, height;
        RenderWorld::Receive receive;
    };
    std::deque<PendingCapture> pendingCaptures; // captured pictures that the graphics card hasn't finished
};
