// A microphone or a speaker. It brings 20 ms of sound at a time, or asks for them, on a thread of its own.
#pragma once

#include "engine/Common.h"

constexpr int VoiceRate = 16000;
constexpr int VoiceFramesPerSecond = 50;
using VoiceFrame = std::array<int16_t, VoiceRate / VoiceFramesPerSecond>;

class VoiceDevice {
public:
    virtual ~VoiceDevice() = default; // no work is under way when this returns

    virtual bool IsThere() = 0;
    // Returns at once; a last frame may still follow when it is switched off.
    virtual void Switch(bool isOn) = 0;
    // It was there, but could not be switched on.
    virtual bool HasFailed() const { return false; }

    std::function<void(VoiceFrame&)> work; // set before it is first switched on
};
