// What there is to draw. Renderers enter and leave it by themselves; a Painter, if the app has a picture,
// reads it once a frame. Without one nothing here costs anything.
#pragma once

#include "engine/render/Renderer.h"

class Camera;
class Canvas;

class RenderWorld : public Service {
public:
    explicit RenderWorld(World&) {}

    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);

    std::vector<Renderer*> renderers; // in no order
    std::vector<Camera*> cameras;     // in the order in which they were switched on
    std::vector<Canvas*> canvases;
    const std::vector<Canvas*>& CanvasesInOrder(); // outermost ones, the foremost last
    bool isSeen = false;                           // somebody draws it: only then do particles fly

private:
    std::vector<Canvas*> inOrder;
};
