// What the speaker plays: everybody in the voice room, and a clip, mixed.
//
// Packets come unevenly, so each voice begins 60 ms late; a pause sets its pace anew. One that comes later
// still is played at once, and when too many wait, the oldest are left out.
#pragma once

#include "services/voice/Speech.h"
#include "services/voice/VoiceClip.h"

#include <deque>
#include <map>
#include <mutex>

class VoiceOutput {
public:
    void Fill(VoiceFrame& sound); // on the speaker's thread

    void Hear(const std::string& userId, int index, std::string_view packet);
    void Forget(const std::string& userId);
    void ForgetAll();
    std::vector<std::string> Speaking() const; // who is heard right now

    void Play(VoiceClip newClip);
    void StopPlaying();
    bool IsPlaying() const;

private:
    struct Packet {
        int64_t index;
        std::string sound;
    };
    struct Voice {
        SpeechDecoder decoder;
        std::deque<Packet> waiting;
        int64_t next = 0, newest = -1; // to be played; heard of
        int missing = 0;               // packets since the last one
        int loudFor = 0;               // he counts as speaking for so much longer
    };
    struct PlayedClip {
        VoiceClip clip;
        SpeechDecoder decoder;
        size_t packets = 0;
    };
    static bool Continue(Voice& voice, VoiceFrame& sound);

    mutable std::mutex access;
    std::map<std::string, Voice> voices;
    std::optional<PlayedClip> played;
};
