// Speech as it travels: 20 ms become a packet of some 60 bytes, and nearly nothing in pauses.
#pragma once

#include "services/voice/VoiceDevice.h"

struct OpusDecoder;
struct OpusEncoder;

class SpeechEncoder {
public:
    SpeechEncoder();
    std::string Encode(const VoiceFrame& sound);
    // Such a packet says that the speaker pauses. It needn't be sent.
    static bool IsPause(std::string_view packet) { return packet.size() <= 2; }

private:
    std::unique_ptr<OpusEncoder, void (*)(OpusEncoder*)> encoder;
};

class SpeechDecoder {
public:
    SpeechDecoder();
    // Whatever the packet holds. An empty one, or nonsense, sounds as if the speaker went on for a moment.
    void Decode(std::string_view packet, VoiceFrame& sound);

private:
    std::unique_ptr<OpusDecoder, void (*)(OpusDecoder*)> decoder;
};

// 0 for silence to 100 for what is as loud as can be.
int LevelOf(const VoiceFrame& sound);
