// Measures the loudness of a sound's strongest tenth of a second: of the whole sound, and of what a phone's
// speaker plays of it, which is next to nothing below 250 Hz. Both are mean squares of the samples.
#pragma once

#include "engine/audio/Synth.h"
#include "engine/Maths.h"

struct Loudness {
    float all = 0.0f, phone = 0.0f;

    void Hear(float sample)
    {
        const float share = 1.0f - std::exp(-2.0f * Pi * 250.0f / float(Synth::Rate));
        constexpr float Forget = 10.0f / float(Synth::Rate);
        low += (sample - low) * share;
        lower += (sample - low - lower) * share;
        const float high = sample - low - lower;
        allNow += (sample * sample - allNow) * Forget;
        phoneNow += (high * high - phoneNow) * Forget;
        all = std::max(all, allNow);
        phone = std::max(phone, phoneNow);
    }

private:
    float low = 0.0f, lower = 0.0f, allNow = 0.0f, phoneNow = 0.0f;
};
