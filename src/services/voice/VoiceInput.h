// What the microphone hears, made into packets: for the voice room, and for a clip.
#pragma once

#include "services/voice/Speech.h"
#include "services/voice/VoiceClip.h"

#include <mutex>

class VoiceInput {
public:
    struct Packet {
        int index; // counts every 20 ms, pauses too
        std::string sound;
    };

    void Hear(const VoiceFrame& sound); // on the microphone's thread

    void Talk(bool isOn); // to the room
    std::vector<Packet> TakePackets();

    void Record();
    bool IsClipFull() const;
    std::optional<VoiceClip> TakeClip(); // ends the recording; none when nothing was heard

    int Level() const;

private:
    SpeechEncoder encoder; // the microphone's thread alone uses it
    mutable std::mutex access;
    bool isTalking = false, isRecording = false;
    int index = 0, level = 0;
    std::vector<Packet> packets;
    VoiceClip clip;
    size_t clipPackets = 0;
};
