// Music is content, written as notes and rendered while the game runs, so that it can follow the match. It
// changes to another section at the start of a bar, and parameters switch its lines on and off.
//
//     sound event:/music/menu bus=music tempo=96 volume=0.5 fadeOut=1.5
//         voice Bass wave=Triangle seconds=0.4 lowpass=700
//         section 0 bars=4 then=5                # begins when "musicSection" becomes 0
//         section 5 bars=8 then=0                # these two alternate until it changes
//         line Bass section=0 step=0.5 notes="c2 . g2 . | a1 . e2 ."   # each step is half a beat
//         line Bell section=0,1 while=roundEnd notes="e5 . . . . . . ."
//
// In `notes`, "." is a rest, "x" plays the voice at its own pitch, as for a drum, "c4+e4" plays two notes
// together, and "|" is ignored. A number is a note of the bar's chord. A section may have a chord for each
// bar: with `chords="c3+g3+e4 a2+e3+c4"`, "3" is an e4 in the first bar and a c4 in the second. A line is
// repeated until its section ends. Of the lines of a section with the same `turn`, only one is played: the
// one that has been silent for longest.
#pragma once

#include "engine/audio/Synth.h"
#include "engine/object/MemoryPool.h"

// The notes of each step, as pitches in Hz. 0 is the voice's own pitch, -1 the first note of the
// bar's chord, and so on.
struct Notes {
    std::vector<std::vector<float>> steps;
};
bool ReadValue(const Value& from, Notes& into);

struct MusicSection {
    std::string name; // value of "musicSection" that starts it
    int bars = 4;
    std::vector<int> then; // sections of which a random one follows; empty: it repeats
    Notes chords;

    FIELDS(MusicSection, name, bars, then, chords)
};

struct MusicLine {
    std::string name;         // name of its voice
    std::vector<int> section; // empty: all
    float step = 0.5f;        // beats
    float volume = 1.0f;
    std::string whilst, unless; // a parameter that must, or must not, be above 0; written `while`
    std::string turn;
    Notes notes;

    FIELDS(MusicLine, name, section, step, volume, whilst, unless, turn, notes)
};

struct MusicSheet {
    float tempo = 100.0f;   // beats per minute
    int beats = 4;          // per bar
    bool madeAhead = false; // renders its notes in advance, so that none delays a frame of a fight
    std::vector<SoundLayer> voice;
    std::vector<MusicSection> section;
    std::vector<MusicLine> line;

    FIELDS(MusicSheet, tempo, beats, madeAhead, voice, section, line)
};

// Renders one sheet, piece by piece.
class MusicPlayer {
public:
    using Parameter = std::function<float(std::string_view name)>;
    explicit MusicPlayer(std::shared_ptr<const MusicSheet> music);

    // Writes the next samples, left and right alternating. Parameters are read at the start of each bar.
    void Render(std::span<float> stereo, const Parameter& parameter);

    // Renders one of the notes that `madeAhead` asks for.
    void PrepareOne();

    int Section() const { return section; }

private:
    struct Note {
        const std::vector<int16_t>* sound;
        size_t next; // index of the next sample
        float left, right;
    };
    struct Line {
        const MusicLine* source;
        const SoundLayer* voice;
        float lastTurn; // bar in which it was last chosen among lines with its `turn`; random at first
        bool isPlaying = false; // in this bar
        bool Belongs(int section) const;
    };

    const MusicSection* Find(int name) const;
    void BeginSection(int name);
    void BeginBar(const Parameter& parameter);
    void AddNotesAtGridPoint();
    void AddNote(const Line& line, float pitch);
    void ListSounds(const Line& line, float pitch);
    const std::vector<int16_t>& SoundOf(const SoundLayer& voice, float pitch); // pitch 0: the voice's own

    std::shared_ptr<const MusicSheet> sheet;
    std::vector<Line> lines;
    Notes chords;
    std::vector<std::pair<std::pair<const SoundLayer*, float>, std::unique_ptr<std::vector<int16_t>>>> sounds;
    std::vector<std::pair<const SoundLayer*, float>> unprepared; // voices and pitches
    PoolVector<Note> notes;
    int requestedSection = 0, section = 0, bar = -1, barOfSection = 0;
    int gridPoint = 0;            // next point of the bar's grid at which notes can begin
    double framesToGridPoint = 0; // samples until that point
};
