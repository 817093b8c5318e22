// Edges without steps: what is drawn between Begin and End has four samples a pixel.
#pragma once

#include "engine/render/Gpu.h"

class SmoothFrame {
public:
    explicit SmoothFrame(Gpu& drawnBy) : gpu(drawnBy) {}
    ~SmoothFrame() { Drop(); }
    SmoothFrame(const SmoothFrame&) = delete;
    SmoothFrame& operator=(const SmoothFrame&) = delete;

    void Begin(GLuint into, int width, int height);
    void End(); // what was drawn is in the frame that was named; its depth is not

private:
    void Make(int width, int height);
    void Drop();

    Gpu& gpu;
    GLuint target = 0, frame = 0, colours = 0, depth = 0;
    GLenum format = 0; // the target's own: others can't be carried over
    int wide = 0, high = 0;
};
