// Antialiasing: what is drawn between Begin and End has four samples per pixel.
#pragma once

#include "engine/render/Gpu.h"

class SmoothFrame {
public:
    explicit SmoothFrame(Gpu& drawnBy) : gpu(drawnBy) {}
    ~SmoothFrame() { Drop(); }
    SmoothFrame(const SmoothFrame&) = delete;
    SmoothFrame& operator=(const SmoothFrame&) = delete;

    void Begin(GLuint into, int width, int height);
    // Copies the picture, but not its depth, to this framebuffer. What follows is drawn directly into the
    // framebuffer given to Begin. Returns false if the picture is already there: without antialiasing, or if
    // End has been called since Begin.
    bool End(GLuint into);
    GLenum Format() const { return format; } // must also be the format of other framebuffers given to End

private:
    void Make(int width, int height);
    void Copy(GLuint into);
    void Drop();

    Gpu& gpu;
    GLuint target = 0;
    GLuint frame = 0, colours = 0, depth = 0; // 0: everything is drawn directly into the target
    // With one sample, for targets to which `frame` can't be copied directly; 0: not needed.
    GLuint plainFrame = 0, plain = 0;
    int wide = 0, high = 0;
    GLenum format = 0;
    bool hasBegun = false;
};
