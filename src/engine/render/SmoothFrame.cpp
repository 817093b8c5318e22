#include "engine/render/SmoothFrame.h"

namespace {

GLenum FormatOfBoundFrame()
{
    GLint red = 0, alpha = 0;
    glGetIntegerv(GL_RED_BITS, &red);
    glGetIntegerv(GL_ALPHA_BITS, &alpha);
    return red < 8 ? GL_RGB565 : alpha > 0 ? GL_RGBA8 : GL_RGB8;
}

} // namespace

void SmoothFrame::Begin(GLuint into, int width, int height)
{
    target = into;
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    if (GLenum needed = FormatOfBoundFrame(); wide != width || high != height || format != needed) {
        Drop();
        format = needed;
        Make(width, height);
    }
    gpu.DrawInto(frame, wide, high);
}

void SmoothFrame::End()
{
    gpu.EndPass();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    glBlitFramebuffer(0, 0, wide, high, 0, 0, wide, high, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    // Tells a phone's graphics chip that it needn't write the samples back to memory.
    constexpr GLenum done[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, done);
    gpu.DrawInto(target, wide, high);
}

void SmoothFrame::Make(int width, int height)
{
    wide = width;
    high = height;
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    auto attach = [&](GLuint& buffer, GLenum kind, GLenum place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, kind, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    attach(colours, format, GL_COLOR_ATTACHMENT0);
    attach(depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
}

void SmoothFrame::Drop()
{
    glDeleteFramebuffers(1, &frame);
    glDeleteRenderbuffers(1, &colours);
    glDeleteRenderbuffers(1, &depth);
    frame = colours = depth = 0;
}
