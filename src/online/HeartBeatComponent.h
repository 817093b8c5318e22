// Sends heartbeats to the gate server, and reports a lost connection if there is no reply.
#pragma once

#include "engine/object/Component.h"

struct R2C_HeartBeat;

class HeartBeatComponent : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Clocks;

    void OnFrame() override;

    float HeartBeatTimer = 0.0f;      // seconds since the last heartbeat
    float checkHeartBeatTimer = 0.0f; // seconds spent waiting for the reply to it
    bool HeartBeatLock = false;       // the reply to the last heartbeat hasn't arrived yet
    static inline float Ping = 0.0f;  // round-trip time in seconds

    static constexpr float interval = 3.0f;     // seconds between heartbeats
    static constexpr float replyTimeout = 5.0f; // seconds to wait for a reply

private:
    void Send();
    void OnReply(const R2C_HeartBeat* reply);
    static void ReportDisconnect();

    double sentAt = 0.0; // when the last heartbeat was sent, in real time
    static inline Ref<HeartBeatComponent> lastSender;
};
