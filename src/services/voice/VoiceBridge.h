// Gives the phone its voice class, "com.qorvane.voice.VoiceChatBridge", and the voice engine the system's
// microphone and speaker. The app has one; a world without it neither records nor plays voices.
#pragma once

class World;

class VoiceBridge {
public:
    explicit VoiceBridge(World& home);
    ~VoiceBridge(); // gives the devices back
    VoiceBridge(const VoiceBridge&) = delete;
    VoiceBridge& operator=(const VoiceBridge&) = delete;

    // The class alone. It answers to the object "VoiceChatMgr".
    static void Register(World& world);

private:
    World& world;
};
