#include "engine/audio/Music.h"

#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/Maths.h"

#include <map>

namespace {

// A generator of its own, so that other random numbers are the same with and without sound.
Random& Chance()
{
    static Random chance = Random::Effects();
    return chance;
}
// Notes are stored in 16 bits, for samples from -Loudest to Loudest.
constexpr float Loudest = 4.0f, Full = 32767.0f / Loudest;
constexpr double GridStep = 0.25; // the finest step of a line, in beats
} // namespace

bool ReadValue(const Value& from, Notes& into)
{
    if (!from.Is(Value::Kind::Text))
        return false;
    Notes read;
    std::string_view notes = from.AsText();
    while (!notes.empty()) {
        size_t end = std::min(notes.find(' '), notes.size());
        std::string_view word = notes.substr(0, end);
        notes.remove_prefix(std::min(end + 1, notes.size()));
        if (word.empty() || word == "|")
            continue;
        auto& pitches = read.steps.emplace_back();
        while (!word.empty() && word != ".") {
            size_t plus = std::min(word.find('+'), word.size());
            std::string_view note = word.substr(0, plus);
            if (note == "x")
                pitches.push_back(0.0f);
            else if (note.size() == 1 && note[0] >= '1' && note[0] <= '9')
                pitches.push_back(float('0' - note[0]));
            else if (float pitch = Synth::PitchOf(note); pitch > 0.0f)
                pitches.push_back(pitch);
            else
                return false;
            word.remove_prefix(std::min(plus + 1, word.size()));
        }
    }
    into = std::move(read);
    return true;
}

MusicPlayer::MusicPlayer(std::shared_ptr<const MusicSheet> music) : sheet(std::move(music))
{
    for (const MusicLine& source : sheet->line) {
        auto voice = std::find_if(sheet->voice.begin(), sheet->voice.end(),
                                  [&](const SoundLayer& one) { return one.name == source.name; });
        if (voice == sheet->voice.end())
            Log::Warning("A line of music is left out, since there is no voice {0} to play it", source.name);
        else
            lines.push_back({&source, &*voice, -1.0f - Chance().Unit()});
    }
    if (!sheet->madeAhead)
        return;
    for (const Line& line : lines)
        for (const std::vector<float>& step : line.source->notes.steps)
            for (float pitch : step)
                ListSounds(line, pitch);
}

void MusicPlayer::ListSounds(const Line& line, float pitch)
{
    if (pitch >= 0.0f)
        unprepared.emplace_back(line.voice, pitch);
    else
        for (const MusicSection& one : sheet->section)
            if (line.Belongs(std::atoi(one.name.c_str())))
                for (const std::vector<float>& chord : one.chords.steps)
                    if (size_t number = size_t(-pitch); number <= chord.size())
                        unprepared.emplace_back(line.voice, chord[number - 1]);
}

void MusicPlayer::PrepareOne()
{
    for (const size_t known = sounds.size(); !unprepared.empty() && sounds.size() == known;
         unprepared.pop_back())
        SoundOf(*unprepared.back().first, unprepared.back().second);
}

bool MusicPlayer::Line::Belongs(int section) const
{
    return source->section.empty() ||
           std::find(source->section.begin(), source->section.end(), section) != source->section.end();
}

const MusicSection* MusicPlayer::Find(int name) const
{
    for (const MusicSection& one : sheet->section)
        if (one.name == std::to_string(name))
            return &one;
    return nullptr;
}

void MusicPlayer::BeginSection(int name)
{
    section = name;
    barOfSection = 0;
    const MusicSection* found = Find(section);
    chords = found ? found->chords : Notes();
    std::map<std::string_view, Line*> next;
    for (Line& line : lines) {
        if (line.source->turn.empty() || !line.Belongs(section))
            continue;
        Line*& first = next.try_emplace(line.source->turn, &line).first->second;
        if (line.lastTurn < first->lastTurn)
            first = &line;
    }
    for (auto& [turn, line] : next)
        line->lastTurn = float(bar);
}

void MusicPlayer::BeginBar(const Parameter& parameter)
{
    int wanted = int(std::lround(parameter("musicSection")));
    const MusicSection* current = Find(section);
    ++barOfSection;
    if (++bar == 0 || wanted != requestedSection)
        BeginSection(requestedSection = wanted);
    else if (!current || barOfSection >= current->bars)
        BeginSection(current && !current->then.empty()
                         ? current->then[size_t(Chance().Range(0, int(current->then.size())))]
                         : section);
    const float began = float(bar - barOfSection);
    for (Line& line : lines) {
        const MusicLine& source = *line.source;
        line.isPlaying = line.Belongs(section) && (source.turn.empty() || line.lastTurn == began) &&
                         (source.whilst.empty() || parameter(source.whilst) > 0.0f) &&
                         (source.unless.empty() || parameter(source.unless) <= 0.0f);
    }
}

const std::vector<int16_t>& MusicPlayer::SoundOf(const SoundLayer& voice, float pitch)
{
    if (pitch <= 0.0f)
        pitch = voice.pitch;
    std::pair<const SoundLayer*, float> key(&voice, pitch);
    for (auto& [known, sound] : sounds)
        if (known == key)
            return *sound;
    std::vector<float> samples;
    Synth::Add(voice, samples, pitch / voice.pitch);
    auto sound = std::make_unique<std::vector<int16_t>>(samples.size());
    std::ranges::transform(samples, sound->begin(), [](float sample) {
        return int16_t(std::clamp(sample, -Loudest, Loudest) * Full);
    });
    return *sounds.emplace_back(key, std::move(sound)).second;
}

void MusicPlayer::AddNote(const Line& line, float pitch)
{
    float volume = line.source->volume * 0.5f / Full;
    float angle = (std::clamp(line.voice->pan, -1.0f, 1.0f) + 1.0f) * Pi / 4.0f;
    const std::vector<int16_t>& sound = SoundOf(*line.voice, pitch);
    notes.push_back({&sound, 0, volume * std::cos(angle) * 1.414f, volume * std::sin(angle) * 1.414f});
}

void MusicPlayer::AddNotesAtGridPoint()
{
    double beat = double(barOfSection) * sheet->beats + gridPoint * GridStep;
    for (const Line& line : lines) {
        const auto& steps = line.source->notes.steps;
        if (!line.isPlaying || steps.empty())
            continue;
        double place = beat / line.source->step;
        if (std::abs(place - std::round(place)) > 1e-6)
            continue;
        for (float pitch : steps[size_t(std::lround(place)) % steps.size()]) {
            if (pitch >= 0.0f) {
                AddNote(line, pitch);
            } else if (!chords.steps.empty()) {
                const auto& chord = chords.steps[size_t(barOfSection) % chords.steps.size()];
                if (size_t number = size_t(-pitch); number <= chord.size())
                    AddNote(line, chord[number - 1]);
            }
        }
    }
}

void MusicPlayer::Render(std::span<float> stereo, const Parameter& parameter)
{
    std::fill(stereo.begin(), stereo.end(), 0.0f);
    size_t frames = stereo.size() / 2, done = 0;
    double framesPerPoint = GridStep * 60.0 / std::max(sheet->tempo, 1.0f) * Synth::Rate;
    while (done < frames) {
        if (framesToGridPoint < 0.5) {
            if (gridPoint == 0)
                BeginBar(parameter);
            AddNotesAtGridPoint();
            gridPoint = (gridPoint + 1) % std::max(int(sheet->beats / GridStep), 1);
            framesToGridPoint += framesPerPoint;
        }
        size_t stretch = std::min(size_t(std::lround(framesToGridPoint)), frames - done);
        for (Note& note : notes) {
            size_t count = std::min(stretch, note.sound->size() - note.next);
            for (size_t i = 0; i < count; ++i) {
                const float sample = (*note.sound)[note.next + i];
                stereo[2 * (done + i)] += sample * note.left;
                stereo[2 * (done + i) + 1] += sample * note.right;
            }
            note.next += count;
        }
        std::erase_if(notes, [](const Note& note) { return note.next >= note.sound->size(); });
        done += stretch;
        framesToGridPoint -= double(stretch);
    }
    for (float& sample : stereo)
        sample = std::tanh(sample);
}
