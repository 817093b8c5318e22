// A microphone or a speaker. It calls `process` every 20 ms, on a thread of its own: with the sound that a
// microphone has recorded, or to get the next sound for a speaker.
#pragma once

#include "engine/Common.h"

constexpr int VoiceRate = 16000;
constexpr int VoiceFramesPerSecond = 50;
using VoiceFrame = std::array<int16_t, VoiceRate / VoiceFramesPerSecond>;

class VoiceDevice {
public:
    virtual ~VoiceDevice() = default; // after it, `process` isn't running any more

    virtual bool IsAvailable() = 0;
    // Returns at once. `process` may be called once more after the device was switched off.
    virtual void Switch(bool isOn) = 0;
    // Whether the device exists, but couldn't be switched on.
    virtual bool HasFailed() const { return false; }

    std::function<void(VoiceFrame&)> process; // must be set before the device is first switched on
};
