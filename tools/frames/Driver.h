// Measures the time spent in the graphics driver, separately for drawing and for creating objects such as
// shader programs and textures. Only drawing is subtracted from the game's own time: objects are created at
// the game's request, and the frame waits for them.
#pragma once

#include "tools/frames/Memory.h"

#include <ctime>
#include <epoxy/gl.h>
#include <SDL.h>

// Returns this thread's CPU time in milliseconds. Unlike real time, it hardly depends on other programs.
inline double CpuTime()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

namespace Driver {

inline double drawing = 0.0, making = 0.0; // milliseconds so far

template <auto* entry, class Function = std::remove_pointer_t<decltype(entry)>>
struct Watched;
template <auto* entry, class Answer, class... Words>
struct Watched<entry, Answer (*)(Words...)> {
    static inline Answer (*call)(Words...) = nullptr;
    static inline double* spent = nullptr;

    static Answer Call(Words... words)
    {
        struct Span {
            double begun = CpuTime();
            Span() { ++Memory::ignored; }
            ~Span()
            {
                *spent += CpuTime() - begun;
                --Memory::ignored;
            }
        } span;
        return call(words...);
    }
    static void Watch(const char* name, double& as)
    {
        call = reinterpret_cast<Answer (*)(Words...)>(SDL_GL_GetProcAddress(name));
        spent = &as;
        *entry = Call;
    }
};

// Starts the measurement. A device must be open.
inline void Watch()
{
#define WATCH(name, as) Watched<&epoxy_##name>::Watch(#name, as)
    WATCH(glBindFramebuffer, drawing);
    WATCH(glClear, drawing);
    WATCH(glDrawArrays, drawing);
    WATCH(glDrawElements, drawing);
    WATCH(glFenceSync, drawing);
    WATCH(glBufferData, drawing);
    WATCH(glBufferSubData, drawing);
    WATCH(glBlitFramebuffer, making);
    WATCH(glCompileShader, making);
    WATCH(glCopyTexSubImage3D, making);
    WATCH(glFramebufferTexture2D, making);
    WATCH(glGenFramebuffers, making);
    WATCH(glGenTextures, making);
    WATCH(glLinkProgram, making);
    WATCH(glTexImage2D, making);
    WATCH(glTexStorage2D, making);
    WATCH(glTexStorage3D, making);
    WATCH(glTexSubImage3D, making);
#undef WATCH
}

} // namespace Driver
