// The system's microphone or speaker. Opening and closing it takes a moment, so this is done on a thread of
// its own. The device isn't requested from the system before it is needed.
#pragma once

#include "services/voice/VoiceDevice.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

class SystemVoiceDevice : public VoiceDevice {
public:
    enum class Kind { Speaker, Microphone };
    explicit SystemVoiceDevice(Kind which) : kind(which) {}
    ~SystemVoiceDevice() override;

    bool IsAvailable() override;
    void Switch(bool isOn) override;
    bool HasFailed() const override { return hasFailed; }

private:
    void Run();
    uint32_t Open();

    const Kind kind;
    bool hasAudioSystem = false;
    std::atomic<bool> hasFailed = false;
    std::mutex access; // guards isWanted and isEnding
    std::condition_variable change;
    bool isWanted = false, isEnding = false;
    std::thread thread; // started when the device is first switched on
};
