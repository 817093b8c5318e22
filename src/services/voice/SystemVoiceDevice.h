// The system's own microphone and speaker. Opening and closing one takes a moment, in which the game plays
// on. Nothing is touched before somebody wants to talk.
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

    bool IsThere() override;
    void Switch(bool isOn) override;
    bool HasFailed() const override { return hasFailed; }

private:
    void Run();
    uint32_t Open();

    const Kind kind;
    bool hasSystem = false;
    std::atomic<bool> hasFailed = false;
    std::mutex access; // to the wishes
    std::condition_variable change;
    bool isWanted = false, isEnding = false;
    std::thread thread; // from the first time that the device is wanted
};
