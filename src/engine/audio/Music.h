// Music is written down as notes and played while the game runs, so that it can follow the match: it moves
// between sections at the bar, and lines come and go with its parameters.
//
//     sound event:/music/menu bus=music tempo=96 volume=0.5 fadeOut=1.5
//         voice Bass wave=Triangle seconds=0.4 lowpass=700
//         section 0 bars=4 then=5                # begins when "musicSection" becomes 0
//         section 5 bars=8 then=0                # and these two take turns until it changes
//         line Bass section=0 step=0.5 notes="c2 . g2 . | a1 . e2 ."   # each step half a beat
//         line Bell section=0,1 while=roundEnd notes="e5 . . . . . . ."
//
// In `notes` a "." rests, "x" strikes a drum at its own pitch, "c4+e4" sounds together, and "|" is for the
// eye. A line begins anew when it is over, and with its section. Of a section's lines with one word as their
// `turn` a single one is heard: the one that has rested longest. A number is a note of the bar's chord, of
// which a section may have one for each bar: in `chords="c3+g3+e4 a2+e3+c4"`, "3" is an e4, then a c4.
#pragma once

#include "engine/audio/Synth.h"
#include "engine/object/KeptMemory.h"

// What is struck, step by step: pitches in Hz, 0 for the voice's own; below 0 they count in the bar's chord.
struct Notes {
    std::vector<std::vector<float>> steps;
};
bool ReadValue(const Value& from, Notes& into);

struct MusicSection {
    std::string name; // the value of "musicSection" that asks for it
    int bars = 4;
    std::vector<int> then; // one of these follows; none: itself again
    Notes chords;

    FIELDS(MusicSection, name, bars, then, chords)
};

struct MusicLine {
    std::string name;         // its voice
    std::vector<int> section; // empty: all
    float step = 0.5f;        // beats
    float volume = 1.0f;
    std::string whilst, unless; // a parameter that must, or must not, be above 0; written `while`
    std::string turn;
    Notes notes;

    FIELDS(MusicLine, name, section, step, volume, whilst, unless, turn, notes)
};

struct MusicSheet {
    float tempo = 100.0f;   // beats a minute
    int beats = 4;          // in a bar
    bool madeAhead = false; // all its sounds, as it begins: no fight waits for one
    std::vector<SoundLayer> voice;
    std::vector<MusicSection> section;
    std::vector<MusicLine> line;

    FIELDS(MusicSheet, tempo, beats, madeAhead, voice, section, line)
};

// Plays one sheet, a stretch at a time.
class MusicPlayer {
public:
    using Parameter = std::function<float(std::string_view name)>;
    explicit MusicPlayer(std::shared_ptr<const MusicSheet> music);

    // Writes the next frames, left and right in turn. Parameters are asked at each bar.
    void Render(std::span<float> stereo, const Parameter& parameter);

    // Makes one of the sounds that are to be made ahead.
    void PrepareOne();

    int Section() const { return section; }

private:
    struct Note {
        const std::vector<int16_t>* sound;
        size_t next; // sample
        float left, right;
    };
    struct Line {
        const MusicLine* says;
        const SoundLayer* voice;
        float lastTurn;       // its section began in this bar; chance decides who is first
        bool isHeard = false; // in this bar
        bool Belongs(int section) const;
    };

    const MusicSection* Find(int name) const;
    void BeginSection(int name);
    void BeginBar(const Parameter& parameter);
    void StrikeGridPoint();
    void Strike(const Line& line, float pitch);
    void ListSounds(const Line& line, float pitch);
    const std::vector<int16_t>& SoundOf(const SoundLayer& voice, float pitch); // 0: the voice's own

    std::shared_ptr<const MusicSheet> sheet;
    std::vector<Line> lines;
    Notes chords;
    std::vector<std::pair<std::pair<const SoundLayer*, float>, std::unique_ptr<std::vector<int16_t>>>> sounds;
    std::vector<std::pair<const SoundLayer*, float>> unprepared; // voices and pitches
    KeptVector<Note> notes;
    int asked = 0, section = 0, bar = -1, barOfSection = 0;
    int gridPoint = 0;         // of the bar, the next at which notes are struck
    double framesToStrike = 0; // until then
};
