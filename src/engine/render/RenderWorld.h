// Everything that can be drawn. Renderers add and remove themselves. If the app has a picture, a Painter
// reads this once a frame.
#pragma once

#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"

class Camera;
class Canvas;

// The names of sprites and shapes that objects use.
struct ResourceNames {
    std::vector<std::string> sprites, shapes;

    void Add(const GameObject& object); // with all its children, active or not
    void Add(const ResourceNames& others);
};

class RenderWorld : public Service {
public:
    explicit RenderWorld(World&) {}

    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);

    // In no particular order. Renderers below a canvas are left out, since they are drawn with it.
    PoolVector<MeshRenderer*> meshes;
    PoolVector<SpriteRenderer*> sprites;
    PoolVector<LineRenderer*> lines;
    std::vector<Camera*> cameras; // in the order in which they were enabled
    std::vector<Canvas*> canvases;
    const std::vector<Canvas*>& CanvasesInOrder(); // outermost ones, the one in front last
    PoolVector<int> meshesToRebuild;               // joined meshes that have lost a part

    std::string filter; // code that changes the picture of the match; see Shaders.h

    // Prepares the sprites and shapes of an object and its children, which will be visible soon.
    void Preload(const GameObject& object);
    void PreloadOnly(const GameObject& object); // instead of all earlier ones
    // Adds an object that any fight may show. PreloadFight prepares all of these.
    void AddToFights(const GameObject* object);
    // Called before a fight in this arena. Prepares all that it may show, since menus may have
    // taken its room in the atlas.
    void PreloadFight(const GameObject& arena);
    ResourceNames toPreload; // a frame prepares one of each kind

    bool hasPainter = false; // a Painter draws it; without one, particles aren't simulated

    // Requests the next picture, of the match alone or of the whole screen. It comes a frame or two later.
    // Without a Painter, returns false and never calls `receive`.
    using Receive = std::function<void(Picture picture)>;
    bool Capture(bool matchOnly, Vec2 size, Receive receive);
    // Like Capture, but for a picture that is only displayed. It stays on the graphics card, so that `rgba`
    // is empty. Returns null without a Painter.
    SharedPicture CaptureToShow(bool matchOnly, Vec2 size);
    struct CaptureRequest {
        bool matchOnly;
        Vec2 size;
        Receive receive;
        SharedPicture shown;
    };
    PoolVector<CaptureRequest> captureRequests;

private:
    std::vector<Canvas*> inOrder;
    ResourceNames usedInFights;
};
