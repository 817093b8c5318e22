#include "services/voice/Speech.h"

#include "protocol/Limits.h"

#include <opus/opus.h>

namespace {
constexpr int BitsPerSecond = 24000;
constexpr float QuietestLevel = -60.0f; // dB

const unsigned char* BytesOf(std::string_view packet)
{
    return packet.empty() ? nullptr : reinterpret_cast<const unsigned char*>(packet.data());
}
} // namespace

SpeechEncoder::SpeechEncoder()
    : encoder(opus_encoder_create(VoiceRate, 1, OPUS_APPLICATION_VOIP, nullptr), opus_encoder_destroy)
{
    opus_encoder_ctl(encoder.get(), OPUS_SET_BITRATE(BitsPerSecond));
    opus_encoder_ctl(encoder.get(), OPUS_SET_SIGNAL(OPUS_SIGNAL_VOICE));
    opus_encoder_ctl(encoder.get(), OPUS_SET_DTX(1));
}

std::string SpeechEncoder::Encode(const VoiceFrame& sound)
{
    std::array<unsigned char, Limits::SoundPacket> packet;
    const int size =
        opus_encode(encoder.get(), sound.data(), int(sound.size()), packet.data(), int(packet.size()));
    return std::string(packet.begin(), packet.begin() + std::max(size, 0));
}

SpeechDecoder::SpeechDecoder() : decoder(opus_decoder_create(VoiceRate, 1, nullptr), opus_decoder_destroy) {}

void SpeechDecoder::Decode(std::string_view packet, VoiceFrame& sound)
{
    const int wanted = int(sound.size());
    int count = opus_decode(decoder.get(), BytesOf(packet), int(packet.size()), sound.data(), wanted, 0);
    if (count < 0 && !packet.empty())
        count = opus_decode(decoder.get(), nullptr, 0, sound.data(), wanted, 0);
    std::fill(sound.begin() + std::max(count, 0), sound.end(), int16_t(0));
}

int LevelOf(const VoiceFrame& sound)
{
    float power = 1e-9f;
    for (int16_t sample : sound)
        power += float(sample) * float(sample) / (32768.0f * 32768.0f * float(sound.size()));
    return std::clamp(int((1.0f - 10.0f * std::log10(power) / QuietestLevel) * 100.0f), 0, 100);
}
