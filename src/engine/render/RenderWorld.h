// What there is to draw. Renderers enter and leave it by themselves; a Painter, if the app has a picture,
// reads it once a frame. Without one nothing here costs anything.
#pragma once

#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"

class Camera;
class Canvas;

// What objects look like.
struct LookNames {
    std::vector<std::string> sprites, shapes;

    void Add(const GameObject& object); // and all below it, hidden or not
    void Add(const LookNames& others);
};

class RenderWorld : public Service {
public:
    explicit RenderWorld(World&) {}

    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);

    // In no order. Those below a canvas are not here: it draws them itself.
    KeptVector<MeshRenderer*> meshes;
    KeptVector<SpriteRenderer*> sprites;
    KeptVector<LineRenderer*> lines;
    std::vector<Camera*> cameras; // in the order in which they were switched on
    std::vector<Canvas*> canvases;
    const std::vector<Canvas*>& CanvasesInOrder(); // outermost ones, the foremost last
    KeptVector<int> broken;                        // joined meshes that lost a part

    std::string filter; // the match's picture passes through it; see Shaders.h

    // The object and all below it is seen soon: its looks are made ready meanwhile.
    void ShowSoon(const GameObject& object);
    void ShowNext(const GameObject& object); // and no longer what was to be seen before
    // Any fight may show it.
    void ShowInFights(const GameObject* object);
    // One begins there: its looks are made ready again, for menus may have taken their room.
    void ExpectFight(const GameObject& arena);
    LookNames seenSoon; // one of each kind in a frame

    bool isSeen = false; // somebody draws it: only then do particles fly

    // Asks for the next picture, of the match alone or of all that the screen shows; it comes a frame or two
    // later. Answers false, and never calls back, when nobody draws.
    using Receive = std::function<void(Picture picture)>;
    bool Capture(bool matchOnly, Vec2 size, Receive receive);
    // The same for those who only show it. It stays with the graphics card and has no pixels here. None when
    // nobody draws.
    SharedPicture CaptureToShow(bool matchOnly, Vec2 size);
    struct Wish {
        bool matchOnly;
        Vec2 size;
        Receive receive;
        SharedPicture shown;
    };
    KeptVector<Wish> wishes;

private:
    std::vector<Canvas*> inOrder;
    LookNames seenInFights;
};
