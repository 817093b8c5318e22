// Mixes the sound for the speaker from everybody in the voice room and a clip.
//
// Packets arrive at irregular intervals, so each voice begins with a delay of 60 ms, and again after a pause.
// A packet that is even later is played at once. If too many packets wait, the oldest are skipped.
#pragma once

#include "services/voice/Speech.h"
#include "services/voice/VoiceClip.h"

#include <deque>
#include <map>
#include <mutex>

class VoiceOutput {
public:
    void Fill(VoiceFrame& sound); // called on the speaker's thread

    void AddPacket(const std::string& userId, int index, std::string_view packet);
    void RemoveVoice(const std::string& userId);
    void RemoveAllVoices();
    std::vector<std::string> Speaking() const; // user ids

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
        int64_t next = 0, newest = -1; // index of the next packet to play, and of the last received
        int missing = 0;               // number of packets missing in a row
        int speakingLeft = 0;          // packets until the user counts as silent
    };
    struct PlayedClip {
        VoiceClip clip;
        SpeechDecoder decoder;
        size_t packets = 0;
    };
    static bool DecodeNext(Voice& voice, VoiceFrame& sound);

    mutable std::mutex access;
    std::map<std::string, Voice> voices;
    std::optional<PlayedClip> played;
};
