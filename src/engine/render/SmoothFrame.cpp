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
    if (target != into || wide != width || high != height) {
        Drop();
        target = into;
        Make(width, height);
    }
    gpu.DrawInto(frame ? frame : target, wide, high);
    hasBegun = true;
}

bool SmoothFrame::End(GLuint into)
{
    if (!std::exchange(hasBegun, false) || !frame)
        return false;
    // The depth must be invalidated before the copy, which ends the pass. Otherwise the graphics chips of
    // phones and of the Raspberry Pi would write it to memory.
    constexpr GLenum unused = GL_DEPTH_ATTACHMENT, copied = GL_COLOR_ATTACHMENT0;
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &unused);
    Copy(into);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &copied);
    gpu.DrawInto(target, wide, high);
    return true;
}

void SmoothFrame::Copy(GLuint into)
{
    auto copy = [this](GLuint from, GLuint to) {
        gpu.EndPass();
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
        glBlitFramebuffer(0, 0, wide, high, 0, 0, wide, high, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    };
    const bool needsPlain = plainFrame && into == target;
    if (needsPlain)
        copy(frame, plainFrame);
    copy(needsPlain ? plainFrame : frame, into);
}

void SmoothFrame::Make(int width, int height)
{
    wide = width;
    high = height;
    glGetError(); // forgets an error of an earlier call
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    format = FormatOfBoundFrame(); // others can't be copied to it directly
    auto attach = [&](GLuint& buffer, int samples, GLenum kind, GLenum place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, kind, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    attach(colours, 4, format, GL_COLOR_ATTACHMENT0);
    attach(depth, 4, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    Copy(target);
    if (glGetError() == GL_NO_ERROR)
        return;
    // The target has a format of its own, such as 10 bits per colour. Only plain pictures can be copied to
    // it.
    glGenFramebuffers(1, &plainFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, plainFrame);
    attach(plain, 0, format, GL_COLOR_ATTACHMENT0);
    Copy(target);
    if (glGetError() != GL_NO_ERROR) // the player has forced antialiasing in the driver's settings
        Drop();
}

void SmoothFrame::Drop()
{
    for (GLuint* made : {&frame, &plainFrame})
        glDeleteFramebuffers(1, made);
    for (GLuint* made : {&colours, &depth, &plain})
        glDeleteRenderbuffers(1, made);
    frame = plainFrame = colours = depth = plain = 0;
}
