// Keeps the connection to the gate alive, and finds out when it isn't.
#pragma once

#include "engine/object/Component.h"

struct R2C_HeartBeat;

class HeartBeatComponent : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Clocks;

    void OnFrame() override;

    float HeartBeatTimer = 0.0f;      // seconds since the last one left
    float checkHeartBeatTimer = 0.0f; // ... for which its answer is awaited
    bool HeartBeatLock = false;       // it isn't answered yet
    static inline float Ping = 0.0f;  // seconds there and back

    static constexpr float interval = 3.0f;
    static constexpr float patience = 5.0f;

private:
    void Send();
    void OnAnswer(const R2C_HeartBeat* answer, double sentAt);
    static void TellDisconnect();
};
