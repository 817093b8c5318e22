// Registers the phone's voice class, "com.qorvane.voice.VoiceChatBridge", and gives the voice engine the
// system's microphone and speaker. The app has one of these; a world without it neither records nor plays
// voices.
#pragma once

class World;

class VoiceBridge {
public:
    explicit VoiceBridge(World& home);
    ~VoiceBridge(); // takes the devices away from the engine
    VoiceBridge(const VoiceBridge&) = delete;
    VoiceBridge& operator=(const VoiceBridge&) = delete;

    // Registers only the class. Its messages go to the object "VoiceChatMgr".
    static void Register(World& world);

private:
    World& world;
};
