#include "engine/audio/Synth.h"

#include "engine/data/Log.h"
#include "engine/Maths.h"

namespace {

// Noise that always begins the same, so that a sound doesn't vary.
struct Hiss {
    uint32_t state = 22222;
    float Next()
    {
        state = state * 1664525u + 1013904223u;
        return float(int32_t(state)) * 0x1p-31f;
    }
};

// A tone of an object that is hit: its pitch relative to the lowest one, its strength, and how
// much faster it decays.
struct Ring {
    float ratio, strength, fall;
};

std::span<const Ring> RingsOf(Wave wave)
{
    static constexpr Ring Wood[] = {{1.0f, 0.75f, 1.0f}, {2.76f, 0.3f, 2.2f}, {5.4f, 0.12f, 4.0f}};
    static constexpr Ring Glass[] = {
        {1.0f, 0.6f, 1.0f}, {2.32f, 0.3f, 1.4f}, {4.25f, 0.14f, 2.0f}, {6.63f, 0.05f, 3.0f}};
    static constexpr Ring Tin[] = {
        {1.0f, 0.4f, 1.0f}, {1.52f, 0.3f, 1.2f}, {2.41f, 0.22f, 1.5f}, {3.17f, 0.14f, 1.9f}};
    static constexpr Ring Cork[] = {{1.0f, 0.85f, 1.0f}, {2.0f, 0.12f, 1.5f}};
    switch (wave) {
    case Wave::Wood:
        return Wood;
    case Wave::Glass:
        return Glass;
    case Wave::Tin:
        return Tin;
    case Wave::Cork:
        return Cork;
    default:
        return {};
    }
}

// The sound of an object that is hit begins with a short noise.
constexpr float BlowStrength = 0.35f, BlowSeconds = 0.0025f;

float WaveAt(Wave wave, float phase, Hiss& hiss, float& drift)
{
    float turn = phase - std::floor(phase);
    switch (wave) {
    case Wave::Sine:
        return std::sin(turn * 2.0f * Pi);
    case Wave::Triangle:
        return 1.0f - 4.0f * std::abs(turn - 0.5f);
    case Wave::Square:
        return std::tanh(8.0f * std::sin(turn * 2.0f * Pi)); // rounded, to sound less harsh
    case Wave::Saw:
        return (2.0f * turn - 1.0f) * (1.0f - std::pow(turn, 24.0f));
    case Wave::Noise:
        return hiss.Next();
    case Wave::Rumble:
        return drift = drift * 0.98f + hiss.Next() * 0.2f;
    default:
        return 0.0f;
    }
}

// Returns the coefficient of a one-pole low-pass filter with this cutoff frequency.
float LowpassCoefficient(float hertz)
{
    return 1.0f - std::exp(-2.0f * Pi * hertz / float(Synth::Rate));
}

void AddOnce(const SoundLayer& layer, std::vector<float>& into, size_t first, float pitch, float to)
{
    size_t count = size_t(layer.seconds * float(Synth::Rate));
    if (into.size() < first + count)
        into.resize(first + count);
    Hiss hiss;
    float drift = 0.0f, phase = 0.0f, bendPhase = 0.0f, low = 0.0f, low2 = 0.0f, high = 0.0f;
    float attack = std::max(layer.attack, 0.001f),
          release = std::min(std::max(layer.release, 0.001f), layer.seconds * 0.5f);
    std::span<const Ring> rings = RingsOf(layer.wave);
    std::array<float, 4> strength{};
    double turns = 0.0;
    float cut = 1.0f, highCut = layer.highpass > 0.0f ? LowpassCoefficient(layer.highpass) : 0.0f;
    for (size_t i = 0; i < count; ++i) {
        float time = float(i) / float(Synth::Rate), share = time / layer.seconds;
        if (i % 32 == 0 && layer.lowpass > 0.0f) {
            float end = layer.lowpassTo > 0.0f ? layer.lowpassTo : layer.lowpass;
            cut = LowpassCoefficient(layer.lowpass * std::pow(end / layer.lowpass, share));
        }
        if (i % 32 == 0)
            for (size_t ring = 0; ring < rings.size(); ++ring)
                strength[ring] =
                    rings[ring].strength * std::exp(-layer.fall * share * (rings[ring].fall - 1.0f));
        float hertz = to > 0.0f ? pitch * std::pow(to / pitch, share) : pitch;
        if (layer.vibrato != 0.0f)
            hertz *= std::exp2(layer.vibrato / 12.0f * std::sin(time * layer.vibratoRate * 2.0f * Pi));
        phase += hertz / float(Synth::Rate);
        phase -= std::floor(phase);
        float bent = phase;
        if (layer.bend != 0.0f) {
            bendPhase += hertz * layer.bendRatio / float(Synth::Rate);
            bendPhase -= std::floor(bendPhase);
            bent += layer.bend * (1.0f - share) * std::sin(bendPhase * 2.0f * Pi) / (2.0f * Pi);
        }
        float sample = 0.0f;
        if (rings.empty()) {
            sample = WaveAt(layer.wave, bent, hiss, drift);
        } else {
            turns += hertz / float(Synth::Rate);
            for (size_t ring = 0; ring < rings.size(); ++ring) {
                double turn = turns * rings[ring].ratio;
                sample += strength[ring] * std::sin(float(turn - std::floor(turn)) * 2.0f * Pi);
            }
            if (time < 4.0f * BlowSeconds)
                sample += BlowStrength * hiss.Next() * std::exp(-time / BlowSeconds);
        }
        if (layer.lowpass > 0.0f) {
            low += (sample - low) * cut;
            sample = low2 += (low - low2) * cut;
        }
        if (layer.highpass > 0.0f) {
            high += (sample - high) * highCut;
            sample -= high;
        }
        float envelope = std::min(time / attack, 1.0f) * std::exp(-layer.fall * share) *
                         std::min((layer.seconds - time) / release, 1.0f);
        into[first + i] += sample * envelope * layer.volume;
    }
}

} // namespace

float Synth::PitchOf(std::string_view note)
{
    constexpr std::string_view Letters = "c d ef g a b";
    const size_t letter = note.empty() || note[0] == ' ' ? std::string_view::npos : Letters.find(note[0]);
    const size_t digit = note.find_first_not_of("#b", 1);
    if (letter == std::string_view::npos || digit != note.size() - 1 || note[digit] < '0' ||
        note[digit] > '9') {
        Log::Warning("'{0}' is not a note: write it like c4, f#5 or eb3", note);
        return 0.0f;
    }
    int semitone = int(letter);
    for (char sign : note.substr(1, digit - 1))
        semitone += sign == '#' ? 1 : -1;
    int octave = note[digit] - '0';
    return 440.0f * std::exp2(float(semitone - 9 + (octave - 4) * 12) / 12.0f);
}

bool ReadValue(const Value& from, NotePitch& into)
{
    const float pitch = from.Is(Value::Kind::Text) ? Synth::PitchOf(from.AsText()) : 0.0f;
    if (pitch > 0.0f)
        into.hertz = pitch;
    return pitch > 0.0f;
}

void Synth::Add(const SoundLayer& layer, std::vector<float>& into, float pitchFactor)
{
    float pitch = (layer.note.hertz > 0.0f ? layer.note.hertz : layer.pitch) * pitchFactor;
    for (int i = 0; i < layer.repeat; ++i) {
        float higher = std::exp2(layer.step * float(i) / 12.0f);
        size_t first = size_t((layer.at + layer.every * float(i)) * float(Rate));
        AddOnce(layer, into, first, std::max(pitch * higher, 1.0f), layer.to * pitchFactor * higher);
    }
}

std::vector<float> Synth::Render(std::span<const SoundLayer> layers, float room, bool loops)
{
    std::vector<float> sound;
    for (const SoundLayer& layer : layers)
        Add(layer, sound);

    if (room > 0.0f && !loops) {
        // The reverb of a small room: four echoes of different lengths with some feedback.
        constexpr std::array<size_t, 4> Lengths = {1617, 2053, 2617, 3251};
        size_t dry = sound.size();
        sound.resize(dry + size_t(Rate * 0.35f));
        std::vector<float> wet(sound.size());
        for (size_t length : Lengths) {
            std::vector<float> line(length);
            float soft = 0.0f;
            for (size_t i = 0; i < sound.size(); ++i) {
                float& back = line[i % length];
                wet[i] += back * 0.25f;
                soft += (back - soft) * 0.45f;
                back = sound[i] + soft * 0.55f;
            }
        }
        for (size_t i = 0; i < sound.size(); ++i) {
            float fade = std::min(float(sound.size() - i) / float(Rate) / 0.1f, 1.0f);
            sound[i] += wet[i] * room * fade;
        }
    }
    if (loops && sound.size() > 4000) {
        // Crossfades the end into the start.
        size_t overlap = std::min(sound.size() / 4, size_t(Rate / 8));
        size_t length = sound.size() - overlap;
        for (size_t i = 0; i < overlap; ++i) {
            float share = float(i) / float(overlap);
            sound[i] = sound[i] * std::sqrt(share) + sound[length + i] * std::sqrt(1.0f - share);
        }
        sound.resize(length);
    }
    float loudest = 0.0f;
    for (float sample : sound)
        loudest = std::max(loudest, std::abs(sample));
    if (loudest > 1.0f)
        for (float& sample : sound)
            sample /= loudest;
    return sound;
}
