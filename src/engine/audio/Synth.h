// Sounds are recipes that a person can tune; nothing is recorded. A sound is a few layers, each one wave with
// a glide, an envelope and a filter:
//
//     sound event:/combat/dash volume=0.6 spread=0.05
//         layer wave=Noise seconds=0.25 lowpass=500 lowpassTo=4000 fall=2
//         layer wave=Sine pitch=180 to=420 seconds=0.15 volume=0.5
//         parameter aimPower pitchFrom=0.9 pitchTo=1.2
#pragma once

#include "engine/data/Fields.h"

// The last four are things that are struck: a wooden spoon, a glass, a tin lid, a cork that pops.
enum class Wave { Sine, Triangle, Square, Saw, Noise, Rumble, Wood, Glass, Tin, Cork };
ENUM_NAMES(Wave, Sine, Triangle, Square, Saw, Noise, Rumble, Wood, Glass, Tin, Cork)

struct NotePitch {
    float hertz = 0.0f; // 0: of none
};
bool ReadValue(const Value& from, NotePitch& into);

struct SoundLayer {
    std::string name; // lines of music call their voice by it
    Wave wave = Wave::Sine;
    float pitch = 440.0f; // Hz
    float to = 0.0f;      // glides there by the end; 0: stays
    NotePitch note;       // in place of the pitch: "c4", "f#5"
    float at = 0.0f;      // seconds into the sound
    float seconds = 0.2f;
    float attack = 0.004f; // seconds to full strength
    float fall = 3.0f;     // how fast it dies away: 0 holds its strength to the end
    float release = 0.01f; // seconds to silence at the end
    float volume = 1.0f;
    float vibrato = 0.0f; // semitones
    float vibratoRate = 6.0f;
    float bend = 0.0f;      // strength of a second wave that bends the first: 0 pure, 1 bell, 4 harsh
    float bendRatio = 2.0f; // its pitch against the first
    float lowpass = 0.0f;   // Hz; 0: open
    float lowpassTo = 0.0f;
    float highpass = 0.0f;
    int repeat = 1;     // so many times,
    float every = 0.1f; // so far apart,
    float step = 0.0f;  // each so many semitones higher
    float pan = 0.0f;   // -1 left to 1 right; for music

    FIELDS(SoundLayer, name, wave, pitch, to, note, at, seconds, attack, fall, release, volume, vibrato,
           vibratoRate, bend, bendRatio, lowpass, lowpassTo, highpass, repeat, every, step, pan)
};

// What a named parameter does to a playing sound, or to a bus. Between `from` and `to` it moves evenly.
struct SoundParameter {
    std::string name;
    std::string bus; // in a snapshot: which one it changes
    float from = 0.0f, to = 1.0f;
    float volumeFrom = 1.0f, volumeTo = 1.0f;
    float pitchFrom = 1.0f, pitchTo = 1.0f;
    float lowpassFrom = 1.0f, lowpassTo = 1.0f; // share of the high tones that pass
    std::vector<float> semitones;               // up from the pitch, by the whole value counted from `from`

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

// Of "c4" or "f#5", in Hz; 0 and a log line for a name that is no note.
float PitchOf(std::string_view note);

// One layer with its repeats, added to `into` from its own place on; `pitchFactor` raises the whole.
void Add(const SoundLayer& layer, std::vector<float>& into, float pitchFactor = 1.0f);

// All layers, with a little room round them, no louder than 1. A loop meets its own start without a click.
std::vector<float> Render(std::span<const SoundLayer> layers, float room, bool loops);

} // namespace Synth
