// Synthesizes sounds from content; there are no recordings. A sound has some layers, each of which is a wave
// with a gliding pitch, an envelope and a filter:
//
//     sound event:/combat/dash volume=0.6 spread=0.05
//         layer wave=Noise seconds=0.25 lowpass=500 lowpassTo=4000 fall=2
//         layer wave=Sine pitch=180 to=420 seconds=0.15 volume=0.5
//         parameter aimPower pitchFrom=0.9 pitchTo=1.2
#pragma once

#include "engine/data/Fields.h"

// The last four imitate objects that are hit: a wooden spoon, a glass, a tin lid, a cork that pops.
enum class Wave { Sine, Triangle, Square, Saw, Noise, Rumble, Wood, Glass, Tin, Cork };
ENUM_NAMES(Wave, Sine, Triangle, Square, Saw, Noise, Rumble, Wood, Glass, Tin, Cork)

struct NotePitch {
    float hertz = 0.0f; // 0: no note
};
bool ReadValue(const Value& from, NotePitch& into);

struct SoundLayer {
    std::string name; // by which lines of music refer to it
    Wave wave = Wave::Sine;
    float pitch = 440.0f; // Hz
    float to = 0.0f;      // pitch at the end, in Hz; 0: unchanged
    NotePitch note;       // in place of the pitch: "c4", "f#5"
    float at = 0.0f;      // seconds into the sound
    float seconds = 0.2f;
    float attack = 0.004f; // seconds to full strength
    float fall = 3.0f;     // how fast it decays; 0: keeps its volume
    float release = 0.01f; // seconds to silence at the end
    float volume = 1.0f;
    float vibrato = 0.0f; // semitones
    float vibratoRate = 6.0f;
    float bend = 0.0f;      // frequency modulation by a second wave: 0 none, 1 like a bell, 4 harsh
    float bendRatio = 2.0f; // pitch of the second wave relative to the first
    float lowpass = 0.0f;   // Hz; 0: off
    float lowpassTo = 0.0f;
    float highpass = 0.0f;
    int repeat = 1;     // how often it is played
    float every = 0.1f; // seconds from one repeat to the next
    float step = 0.0f;  // semitones from one repeat to the next
    float pan = 0.0f;   // -1 left to 1 right; for music

    FIELDS(SoundLayer, name, wave, pitch, to, note, at, seconds, attack, fall, release, volume, vibrato,
           vibratoRate, bend, bendRatio, lowpass, lowpassTo, highpass, repeat, every, step, pan)
};

// The effect of a named parameter on a sound, or on a bus. It is interpolated linearly between
// `from` and `to`.
struct SoundParameter {
    std::string name;
    std::string bus; // in a snapshot: the bus that it changes
    float from = 0.0f, to = 1.0f;
    float volumeFrom = 1.0f, volumeTo = 1.0f;
    float pitchFrom = 1.0f, pitchTo = 1.0f;
    float lowpassFrom = 1.0f, lowpassTo = 1.0f; // volume of high frequencies
    std::vector<float> semitones;               // added to the pitch; the index is the value minus `from`

    float Semitones(float value) const
    {
        return semitones.empty()
                   ? 0.0f
                   : semitones[size_t(std::clamp(value - from, 0.0f, float(semitones.size() - 1)))];
    }
    float Share(float value) const
    {
        return to != from ? std::clamp((value - from) / (to - from), 0.0f, 1.0f) : 0.0f;
    }

    FIELDS(SoundParameter, name, bus, from, to, volumeFrom, volumeTo, pitchFrom, pitchTo, lowpassFrom,
           lowpassTo, semitones)
};

namespace Synth {

constexpr int Rate = 44100;

// Returns the pitch of a note such as "c4" or "f#5" in Hz. For an invalid name, logs a warning and returns 0.
float PitchOf(std::string_view note);

// Adds a layer with its repeats to `into`, at the layer's own time. `pitchFactor` is applied to all pitches.
void Add(const SoundLayer& layer, std::vector<float>& into, float pitchFactor = 1.0f);

// Renders all layers, with reverb (`room`) and a maximum volume of 1. A loop repeats without a click.
std::vector<float> Render(std::span<const SoundLayer> layers, float room, bool loops);

} // namespace Synth
