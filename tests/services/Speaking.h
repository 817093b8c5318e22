// Synthetic speech, a fake audio device, and a comparison between what was said and what arrives.
#pragma once

#include "services/voice/VoiceDevice.h"

#include <numbers>

using Sound = std::vector<int16_t>;

// A device without a thread of its own: the test calls `process`.
class FakeDevice : public VoiceDevice {
public:
    bool IsAvailable() override { return true; }
    void Switch(bool newIsOn) override { isOn = newIsOn; }
    bool HasFailed() const override { return hasFailed; }

    bool isOn = false, hasFailed = false;
};

// Returns synthetic speech: three syllables in two seconds, with a gliding pitch. Each `voice` sounds
// different. `start` is the number of samples to skip, to get a later part of a long speech.
inline Sound Speak(double seconds, int voice = 0, size_t start = 0)
{
    constexpr float Turn = 2.0f * std::numbers::pi_v<float>;
    const double mean = 110.0 + 45.0 * voice, glide = 25.0, pace = double(Turn) * (0.6 + 0.2 * voice);
    Sound sound(size_t(seconds * VoiceRate));
    for (size_t i = 0; i < sound.size(); ++i) {
        const double now = double(start + i) / VoiceRate;
        const double turns = mean * now + glide * (1.0 - std::cos(pace * now)) / pace;
        const float time = float(now), phase = float(turns - std::floor(turns));
        const float pitch = float(mean + glide * std::sin(pace * now));
        const float syllable = std::max(std::sin(Turn * 1.5f * time + float(voice)), 0.0f);
        float sum = 0.0f;
        for (int harmonic = 1; harmonic <= 12; ++harmonic) {
            const float distance =
                (float(harmonic) * pitch - 600.0f - 200.0f * std::sin(Turn * time)) / 300.0f;
            sum += std::sin(Turn * phase * float(harmonic)) * std::exp(-distance * distance);
        }
        sound[i] = int16_t(6000.0f * syllable * sum);
    }
    return sound;
}

// How similar two sounds are, from 0 to 1, and the delay of the second one at which they are most similar.
struct Likeness {
    float likeness = 0.0f;
    float delay = 0.0f; // ms
};
inline Likeness Compare(const Sound& said, const Sound& heard)
{
    Likeness best;
    for (size_t delay = 0; delay < size_t(VoiceRate) / 5; ++delay) {
        float both = 0.0f, first = 1.0f, second = 1.0f;
        for (size_t i = 0; i < said.size() && i + delay < heard.size(); ++i) {
            const float a = said[i], b = heard[i + delay];
            both += a * b;
            first += a * a;
            second += b * b;
        }
        if (const float likeness = both / std::sqrt(first * second); likeness > best.likeness)
            best = {likeness, float(delay) * 1000.0f / float(VoiceRate)};
    }
    return best;
}

inline bool IsLoud(const Sound& sound)
{
    return std::any_of(sound.begin(), sound.end(), [](int sample) { return std::abs(sample) > 1000; });
}
