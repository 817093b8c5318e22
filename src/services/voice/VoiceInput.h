// Encodes the sound of the microphone into packets, for the voice room and for a clip.
#pragma once

#include "services/voice/Speech.h"
#include "services/voice/VoiceClip.h"

#include <mutex>

class VoiceInput {
public:
    struct Packet {
        int index; // counts every 20 ms, also in pauses
        std::string sound;
    };

    void AddSound(const VoiceFrame& sound); // called on the microphone's thread

    void CollectPackets(bool isOn); // whether to collect packets for the room
    std::vector<Packet> TakePackets();

    void Record();
    bool IsClipFull() const;
    std::optional<VoiceClip> TakeClip(); // ends the recording; empty if nothing was recorded

    int Level() const;

private:
    SpeechEncoder encoder; // only used on the microphone's thread
    mutable std::mutex access;
    bool isTalking = false, isRecording = false;
    int index = 0, level = 0;
    std::vector<Packet> packets;
    VoiceClip clip;
    size_t clipPackets = 0;
};
