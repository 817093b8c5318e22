#include "services/voice/VoiceOutput.h"

namespace {

constexpr size_t StartDelay = 3;       // packets that wait before a voice begins
constexpr size_t MaxWaiting = 10;      // packets; limits the delay
constexpr int LongestGap = 40;         // packets; after that the speaker has finished, not just paused
constexpr int SpeechLevel = 25;        // loudness from which a packet counts as speech
constexpr int SpeakingAfterSound = 25; // packets: half a second, so that a breath doesn't count as the end

void Mix(const VoiceFrame& from, std::array<int, VoiceFrame().size()>& into)
{
    for (size_t i = 0; i < from.size(); ++i)
        into[i] += from[i];
}

} // namespace

void VoiceOutput::Fill(VoiceFrame& sound)
{
    std::lock_guard lock(access);
    std::array<int, VoiceFrame().size()> sum{};
    for (auto& [userId, voice] : voices)
        if (DecodeNext(voice, sound))
            Mix(sound, sum);
    if (played) {
        // Limits the length, because a forged clip may be far longer than a real one, and would block all
        // others.
        const auto packet = played->packets++ < VoiceClip::MaxPackets ? played->clip.Next() : std::nullopt;
        if (packet) {
            played->decoder.Decode(*packet, sound);
            Mix(sound, sum);
        } else {
            played.reset();
        }
    }
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] = int16_t(std::clamp(sum[i], -32768, 32767));
}

// Decodes the next 20 ms of a voice. Returns false while its speaker is silent.
bool VoiceOutput::DecodeNext(Voice& voice, VoiceFrame& sound)
{
    if (voice.waiting.empty() && voice.missing > LongestGap) {
        voice.speakingLeft = 0;
        return false;
    }
    const bool isDue =
        !voice.waiting.empty() && (voice.waiting.front().index <= voice.next || voice.missing > LongestGap);
    if (isDue) {
        // If packets have piled up after a delay, skips those in which the speaker is quiet.
        do {
            voice.next = voice.waiting.front().index;
            voice.decoder.Decode(voice.waiting.front().sound, sound);
            voice.waiting.pop_front();
        } while (voice.waiting.size() > StartDelay && LevelOf(sound) < SpeechLevel);
        voice.missing = 0;
    } else {
        voice.decoder.Decode({}, sound);
        ++voice.missing;
    }
    ++voice.next;
    voice.speakingLeft =
        isDue && LevelOf(sound) >= SpeechLevel ? SpeakingAfterSound : std::max(voice.speakingLeft - 1, 0);
    return true;
}

void VoiceOutput::AddPacket(const std::string& userId, int index, std::string_view packet)
{
    std::lock_guard lock(access);
    Voice& voice = voices[userId];
    if (voice.waiting.empty() && index != voice.newest + 1)
        voice.next = index - int64_t(StartDelay);
    voice.newest = index;
    voice.waiting.push_back({index, std::string(packet)});
    if (voice.waiting.size() > MaxWaiting) {
        voice.waiting.erase(voice.waiting.begin(), voice.waiting.end() - long(StartDelay));
        voice.next = voice.waiting.front().index;
    }
}

void VoiceOutput::RemoveVoice(const std::string& userId)
{
    std::lock_guard lock(access);
    voices.erase(userId);
}

void VoiceOutput::RemoveAllVoices()
{
    std::lock_guard lock(access);
    voices.clear();
}

std::vector<std::string> VoiceOutput::Speaking() const
{
    std::lock_guard lock(access);
    std::vector<std::string> speaking;
    for (auto& [userId, voice] : voices)
        if (voice.speakingLeft > 0)
            speaking.push_back(userId);
    return speaking;
}

void VoiceOutput::Play(VoiceClip newClip)
{
    std::lock_guard lock(access);
    played.emplace(PlayedClip{std::move(newClip), {}, 0});
}

void VoiceOutput::StopPlaying()
{
    std::lock_guard lock(access);
    played.reset();
}

bool VoiceOutput::IsPlaying() const
{
    std::lock_guard lock(access);
    return played.has_value();
}
