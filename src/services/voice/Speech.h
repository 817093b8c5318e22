// Encodes speech for sending, and decodes it. 20 ms become a packet of about 60 bytes, or of nearly nothing
// in a pause.
#pragma once

#include "services/voice/VoiceDevice.h"

struct OpusDecoder;
struct OpusEncoder;

class SpeechEncoder {
public:
    SpeechEncoder();
    std::string Encode(const VoiceFrame& sound);
    // Whether the packet only says that the speaker pauses. It needn't be sent.
    static bool IsPause(std::string_view packet) { return packet.size() <= 2; }

private:
    std::unique_ptr<OpusEncoder, void (*)(OpusEncoder*)> encoder;
};

class SpeechDecoder {
public:
    SpeechDecoder();
    // Accepts any packet. If it is empty or invalid, the speaker's last sound goes on for a moment.
    void Decode(std::string_view packet, VoiceFrame& sound);

private:
    std::unique_ptr<OpusDecoder, void (*)(OpusDecoder*)> decoder;
};

// Returns the loudness, from 0 (silence) to 100 (as loud as possible).
int LevelOf(const VoiceFrame& sound);
