#include "services/voice/VoiceInput.h"

namespace {
constexpr size_t MaxWaiting = 10; // older packets are dropped, since they would be heard too late
}

void VoiceInput::AddSound(const VoiceFrame& sound)
{
    const std::string packet = encoder.Encode(sound);
    std::lock_guard lock(access);
    level = LevelOf(sound);
    ++index;
    if (isTalking && !SpeechEncoder::IsPause(packet)) {
        if (packets.size() == MaxWaiting)
            packets.erase(packets.begin());
        packets.push_back({index, packet});
    }
    if (isRecording && clipPackets < VoiceClip::MaxPackets) {
        clip.Add(packet);
        ++clipPackets;
    }
}

void VoiceInput::CollectPackets(bool isOn)
{
    std::lock_guard lock(access);
    isTalking = isOn;
    packets.clear();
}

std::vector<VoiceInput::Packet> VoiceInput::TakePackets()
{
    std::lock_guard lock(access);
    return std::exchange(packets, {});
}

void VoiceInput::Record()
{
    std::lock_guard lock(access);
    isRecording = true;
    clip = {};
    clipPackets = 0;
}

bool VoiceInput::IsClipFull() const
{
    std::lock_guard lock(access);
    return isRecording && clipPackets == VoiceClip::MaxPackets;
}

std::optional<VoiceClip> VoiceInput::TakeClip()
{
    std::lock_guard lock(access);
    isRecording = false;
    return clipPackets ? std::optional(std::exchange(clip, {})) : std::nullopt;
}

int VoiceInput::Level() const
{
    std::lock_guard lock(access);
    return level;
}
