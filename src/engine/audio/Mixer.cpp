// Sounds are timed here and not by OpenAL, so that the game runs the same without a sound device. OpenAL gets
// one source for each playing sound. It is always placed a little in front of the listener, since a sound in
// only one ear is unpleasant.
#include "engine/audio/Mixer.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/Maths.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <fcntl.h>
#include <future>
#include <unistd.h>

namespace {

const ContentKind<SoundRecipe> sounds("sound"), snapshots("snapshot");
const ContentKind<MusicSheet> music("sound");

constexpr uint32_t SlotBits = 10, MostVoices = 1u << SlotBits;
constexpr size_t MusicBuffers = 6, MusicFrames = 4096;
constexpr double RetryInterval = 5.0; // seconds between attempts while there is no device, at least

// Calls a function that opens the sound device. If there is none, the audio libraries below OpenAL print long
// error messages. These are suppressed, since the caller logs it in one line.
void RunQuietly(const std::function<void()>& open)
{
#ifdef __ANDROID__
    open();
#else
    int savedErrors = ::dup(STDERR_FILENO), devNull = ::open("/dev/null", O_WRONLY | O_CLOEXEC);
    if (savedErrors >= 0 && devNull >= 0)
        ::dup2(devNull, STDERR_FILENO);
    open();
    if (savedErrors >= 0 && devNull >= 0)
        ::dup2(savedErrors, STDERR_FILENO);
    ::close(savedErrors);
    ::close(devNull);
#endif
}

// Returns the paths of all sounds, with loops at the end. PrepareSome begins there, since loops take longest
// to render.
std::vector<std::string> PathsToPrepare()
{
    std::vector<std::string> paths = Library::Names("sound");
    std::ranges::stable_partition(
        paths, [](const std::string& path) { return !(*Library::Find("sound", path))["loop"].AsBool(); });
    return paths;
}

std::vector<int16_t> SamplesOf(const std::shared_ptr<const SoundRecipe>& recipe)
{
    const std::vector<float> sound = Synth::Render(recipe->layer, recipe->room, recipe->loop);
    std::vector<int16_t> samples(sound.size());
    for (size_t i = 0; i < sound.size(); ++i)
        samples[i] = int16_t(std::lround(sound[i] * 32767.0f));
    return samples;
}

} // namespace

struct Mixer::Output {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    ALuint filter = 0;
    std::vector<ALuint> idleSources;
    std::vector<std::pair<std::shared_ptr<const SoundRecipe>, ALuint>> buffers;
    std::vector<std::shared_ptr<const SoundRecipe>> next; // being rendered
    std::future<std::vector<std::vector<int16_t>>> samplesOfNext;
    LPALCRENDERSAMPLESSOFT render = nullptr;
    LPALGENFILTERS genFilters = nullptr;
    LPALFILTERI filteri = nullptr;
    LPALFILTERF filterf = nullptr;

    const ALuint* Find(const std::shared_ptr<const SoundRecipe>& recipe) const
    {
        auto known =
            std::find_if(buffers.begin(), buffers.end(), [&](auto& one) { return one.first == recipe; });
        return known == buffers.end() ? nullptr : &known->second;
    }
    ALuint BufferOf(const std::shared_ptr<const SoundRecipe>& recipe);
    ALuint AddBuffer(const std::shared_ptr<const SoundRecipe>& recipe, const std::vector<int16_t>& samples);
    void AddNextBuffers();
    void DropUnused();
};

ALuint Mixer::Output::BufferOf(const std::shared_ptr<const SoundRecipe>& recipe)
{
    if (std::ranges::find(next, recipe) != next.end())
        AddNextBuffers();
    const ALuint* known = Find(recipe);
    return known ? *known : AddBuffer(recipe, SamplesOf(recipe));
}

void Mixer::Output::AddNextBuffers()
{
    const std::vector<std::vector<int16_t>> samples = samplesOfNext.get();
    for (size_t i = 0; i < next.size(); ++i)
        AddBuffer(next[i], samples[i]);
    next.clear();
}

ALuint Mixer::Output::AddBuffer(const std::shared_ptr<const SoundRecipe>& recipe,
                                const std::vector<int16_t>& samples)
{
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_MONO16, samples.data(), ALsizei(samples.size() * 2), Synth::Rate);
    return buffers.emplace_back(recipe, buffer).second;
}

// Deletes the buffers of recipes that are no longer used.
void Mixer::Output::DropUnused()
{
    std::erase_if(buffers, [](auto& one) {
        if (one.first.use_count() > 1)
            return false;
        alDeleteBuffers(1, &one.second);
        return true;
    });
}

float SoundRecipe::Seconds() const
{
    float end = 0.0f;
    for (const SoundLayer& one : layer)
        end = std::max(end, one.at + one.every * float(one.repeat - 1) + one.seconds);
    return end + (loop ? 0.0f : room > 0.0f ? 0.35f : 0.0f);
}

void Mixer::Change::Apply(const SoundParameter& parameter, float value)
{
    float share = parameter.Share(value);
    if (!parameter.semitones.empty())
        pitch *= std::exp2(parameter.Semitones(value) / 12.0f);
    volume *= LerpUnclamped(parameter.volumeFrom, parameter.volumeTo, share);
    pitch *= LerpUnclamped(parameter.pitchFrom, parameter.pitchTo, share);
    lowpass *= LerpUnclamped(parameter.lowpassFrom, parameter.lowpassTo, share);
}

Mixer::Mixer(World& home) : world(home) {}
Mixer::~Mixer()
{
    Close();
}

void Mixer::FollowContent()
{
    // Other kinds of entries change with each level, which is no reason to render all sounds again.
    const uint32_t now = Library::Changes("sound") + Library::Changes("snapshot");
    if (contentVersion == now)
        return;
    contentVersion = now;
    recipes.clear();
    climbs.clear();
    unprepared = PathsToPrepare();
    if (output)
        output->DropUnused();
}

// Rendering a sound can take longer than a frame. So another thread renders all sounds in
// advance, a few at a time.
void Mixer::PrepareSome()
{
    FollowContent();
    if (!output)
        return;
    if (output->samplesOfNext.valid()) {
        if (output->samplesOfNext.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return;
        output->AddNextBuffers();
    }
    constexpr float Enough = 3.0f; // seconds of sound, which take about a frame to render
    for (float seconds = 0.0f; seconds < Enough && !unprepared.empty(); unprepared.pop_back()) {
        std::shared_ptr<const SoundRecipe> recipe = RecipeOf(unprepared.back());
        if (recipe->music || output->Find(recipe))
            continue;
        seconds += recipe->Seconds();
        output->next.push_back(std::move(recipe));
    }
    if (!output->next.empty())
        output->samplesOfNext = std::async(std::launch::async, [recipes = output->next] {
            std::vector<std::vector<int16_t>> samples;
            for (const auto& recipe : recipes)
                samples.push_back(SamplesOf(recipe));
            return samples;
        });
}

std::shared_ptr<const SoundRecipe> Mixer::RecipeOf(std::string_view path)
{
    FollowContent();
    for (auto& [known, recipe] : recipes)
        if (known == path)
            return recipe;

    std::shared_ptr<SoundRecipe> recipe;
    bool isSnapshot = path.starts_with("snapshot:");
    if (const Value* entry = Library::Find(isSnapshot ? "snapshot" : "sound", path)) {
        recipe = std::make_shared<SoundRecipe>();
        ReadFields(*entry, *recipe);
        if (entry->Has("line")) {
            auto sheet = std::make_shared<MusicSheet>();
            ReadFields(*entry, *sheet);
            const Value& lines = (*entry)["line"];
            for (size_t i = 0; i < sheet->line.size(); ++i)
                ReadValue(lines[i]["while"], sheet->line[i].whilst);
            recipe->music = std::move(sheet);
            recipe->loop = true;
        }
    } else {
        Log::Warning("There is no sound {0}", path);
    }
    recipes.emplace_back(path, recipe);
    return recipe;
}

uint32_t Mixer::Create(std::string_view path)
{
    std::shared_ptr<const SoundRecipe> recipe = RecipeOf(path);
    if (!recipe)
        return 0;
    size_t slot = 0;
    while (slot < voices.size() && voices[slot]->serial != 0)
        ++slot;
    if (slot == MostVoices) {
        Log::Warning("{0} isn't played: there are {1} sounds already. Are some never released?", path,
                     MostVoices);
        return 0;
    }
    if (slot == voices.size())
        voices.push_back(std::make_unique<Voice>());
    Voice& voice = *voices[slot];
    lastSerial += MostVoices;
    voice.serial = lastSerial | uint32_t(slot);
    voice.recipe = std::move(recipe);
    ++voicesInUse;
    return voice.serial;
}

Mixer::Voice* Mixer::Find(uint32_t serial)
{
    size_t slot = serial & (MostVoices - 1);
    return serial != 0 && slot < voices.size() && voices[slot]->serial == serial ? voices[slot].get()
                                                                                 : nullptr;
}

std::vector<std::string> Mixer::ListPlaying() const
{
    std::vector<std::string> playing;
    for (const auto& [path, recipe] : recipes)
        for (const auto& voice : voices)
            if (voice->isPlaying && voice->recipe == recipe)
                playing.push_back(path);
    return playing;
}

void Mixer::Free(Voice& voice)
{
    StopSource(voice);
    Parameters room = std::move(voice.parameters);
    voice = Voice();
    room.clear();
    voice.parameters = std::move(room); // keeps its memory for the next sound
    --voicesInUse;
}

// Returns by how many semitones this repeat is raised. Repeats in the same frame are raised equally.
float Mixer::ClimbOf(const SoundRecipe& recipe)
{
    if (recipe.climb.empty())
        return 0.0f;
    const double now = world.clock.real;
    auto climb = std::find_if(climbs.begin(), climbs.end(), [&](auto& one) { return one.recipe == &recipe; });
    if (climb == climbs.end())
        climb = climbs.insert(climb, {&recipe, 0, now});
    else if (now - climb->last > recipe.climbWithin)
        climb->step = 0;
    else if (now > climb->last && climb->step + 1 < recipe.climb.size())
        ++climb->step;
    climb->last = now;
    return recipe.climb[climb->step];
}

void Mixer::Play(Voice& voice)
{
    StopSource(voice);
    voice.isPlaying = false;
    int same = 0, together = 0;
    Voice* oldest = nullptr;
    for (auto& other : voices) {
        if (other->recipe != voice.recipe || !other->isPlaying || other->isFading || other->recipe->loop)
            continue;
        ++same;
        together += other->played == 0.0;
        if (!oldest || other->played > oldest->played)
            oldest = other.get();
    }
    if (same >= voice.recipe->most) {
        if (together == same)
            return; // all began in this frame: another one would only make it louder
        Stop(*oldest, false);
    }

    voice.isPlaying = true;
    voice.isFading = false;
    voice.fade = 1.0f;
    voice.fadeOut = voice.recipe->fadeOut;
    voice.played = 0.0;
    voice.pitchVariation = 1.0f + Random::Effects().Range(-1.0f, 1.0f) * voice.recipe->spread;
    voice.pitchVariation *= std::exp2(ClimbOf(*voice.recipe) / 12.0f);
    voice.share = std::exp2(-float(together)); // equal waves add up, so further ones are quieter
    StartSource(voice);
}

void Mixer::Stop(Voice& voice, bool fadeOut)
{
    if (!voice.isPlaying)
        return;
    if (!fadeOut)
        voice.fadeOut = std::min(voice.fadeOut, 0.05f); // the shortest fade without a click
    if (voice.fadeOut > 0.0f) {
        voice.isFading = true;
    } else {
        StopSource(voice);
        voice.isPlaying = false;
    }
}

// Returns the sound's own value of a parameter, or else the global one; null if neither is set.
const float* Mixer::FindParameter(const Voice& voice, std::string_view name) const
{
    const uint32_t id = NameId(name);
    const float* own = FindNamed(voice.parameters, id);
    return own ? own : FindNamed(globals, id);
}

Mixer::Change Mixer::ChangeOf(const Voice& voice) const
{
    Change change;
    for (const SoundParameter& parameter : voice.recipe->parameter)
        if (const float* value = FindParameter(voice, parameter.name))
            change.Apply(parameter, *value);
    // Snapshots that are playing change all sounds of a bus.
    for (auto& other : voices) {
        if (!other->isPlaying)
            continue;
        for (const SoundParameter& parameter : other->recipe->parameter)
            if (!parameter.bus.empty() && parameter.bus == voice.recipe->bus)
                if (const float* value = FindParameter(*other, parameter.name))
                    change.Apply(parameter, *value);
    }
    return change;
}

bool Mixer::IsPaused(const Voice& voice) const
{
    return std::any_of(pausedBuses.begin(), pausedBuses.end(),
                       [&](auto& bus) { return bus == "bus:/" || bus == "bus:/" + voice.recipe->bus; });
}

// Opens another sound device if the current one is lost, as when a headset is unplugged or its battery is
// empty. All sounds continue there.
void Mixer::FollowDevice()
{
    ALCint isThere = ALC_TRUE;
    if (output && !output->render)
        alcGetIntegerv(output->device, ALC_CONNECTED, 1, &isThere);
    if (!isThere) {
        Close(); // first, since some systems allow only one open device
        nextTry = 0.0;
    }
    if (world.clock.real >= nextTry)
        Open(false);
}

void Mixer::Advance()
{
    FollowDevice();
    PrepareSome();
    for (size_t i = 0; i < voices.size(); ++i)
        if (voices[i]->serial != 0)
            AdvanceVoice(*voices[i]);
}

void Mixer::AdvanceVoice(Voice& voice)
{
    if (voice.isPlaying) {
        bool isPaused = IsPaused(voice);
        // Checked before the next step, so that the end is still played: cutting it off would click.
        const bool isOver = voice.fade <= 0.0f || (!voice.recipe->loop && !voice.recipe->layer.empty() &&
                                                   voice.played >= voice.recipe->Seconds());
        Change change = ChangeOf(voice);
        if (!isPaused) {
            voice.played += double(world.clock.realDelta) * change.pitch * voice.pitchVariation;
            if (voice.isFading)
                voice.fade -= world.clock.realDelta / voice.fadeOut;
        }
        if (isOver) {
            StopSource(voice);
            voice.isPlaying = false;
        } else if (voice.source != 0) {
            UpdateSource(voice, change, isPaused);
        }
    }
    if (!voice.isPlaying && voice.isReleased)
        Free(voice);
}

bool Mixer::Open(bool loopback)
{
    Close();
    auto opened = std::make_unique<Output>();
    // The limiter prevents clipping, however many sounds play at once.
    const ALCint ofSpeakers[] = {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, ALC_MAX_AUXILIARY_SENDS, 0, 0};
    const ALCint ofLoopback[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT,           ALC_FREQUENCY,   Synth::Rate,
                                 ALC_OUTPUT_LIMITER_SOFT,  ALC_TRUE,        0};
    if (loopback) {
        auto open = LPALCLOOPBACKOPENDEVICESOFT(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        opened->render = LPALCRENDERSAMPLESSOFT(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
        opened->device = open ? open(nullptr) : nullptr;
        opened->context = opened->device ? alcCreateContext(opened->device, ofLoopback) : nullptr;
    } else {
        const auto start = std::chrono::steady_clock::now();
        RunQuietly([&] {
            opened->device = alcOpenDevice(nullptr);
            opened->context = opened->device ? alcCreateContext(opened->device, ofSpeakers) : nullptr;
        });
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        // The next attempt, if this one has failed. Each one blocks the game, and for 30 s if the sound
        // server doesn't answer.
        nextTry = world.clock.real + std::max(RetryInterval, 100.0 * taken.count());
    }
    if (!opened->context || !alcMakeContextCurrent(opened->context)) {
        if (opened->context)
            alcDestroyContext(opened->context);
        if (opened->device)
            alcCloseDevice(opened->device);
        return false;
    }
    alDistanceModel(AL_NONE); // UpdateSource() makes distant sounds quieter
    opened->idleSources.resize(64);
    alGenSources(ALsizei(opened->idleSources.size()), opened->idleSources.data());
    opened->genFilters = LPALGENFILTERS(alGetProcAddress("alGenFilters"));
    opened->filteri = LPALFILTERI(alGetProcAddress("alFilteri"));
    opened->filterf = LPALFILTERF(alGetProcAddress("alFilterf"));
    if (opened->genFilters && opened->filteri && opened->filterf) {
        opened->genFilters(1, &opened->filter);
        opened->filteri(opened->filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    }
    output = std::move(opened);
    nextTry = Never;
    unprepared = PathsToPrepare();
    for (auto& voice : voices) // short sounds aren't started again
        if (voice->isPlaying && voice->recipe->loop)
            StartSource(*voice);
    return true;
}

void Mixer::Close()
{
    if (!output)
        return;
    for (auto& voice : voices)
        StopSource(*voice);
    alDeleteSources(ALsizei(output->idleSources.size()), output->idleSources.data());
    for (auto& [recipe, buffer] : output->buffers)
        alDeleteBuffers(1, &buffer);
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(output->context);
    alcCloseDevice(output->device);
    output = nullptr;
}

void Mixer::StartSource(Voice& voice)
{
    if (!output || output->idleSources.empty() || (voice.recipe->layer.empty() && !voice.recipe->music))
        return;
    voice.source = output->idleSources.back();
    output->idleSources.pop_back();
    alSourcei(voice.source, AL_SOURCE_RELATIVE, AL_TRUE);
    if (voice.recipe->music) {
        voice.music = std::make_unique<MusicPlayer>(voice.recipe->music);
        voice.queue.resize(MusicBuffers);
        alGenBuffers(ALsizei(voice.queue.size()), voice.queue.data());
        alSourcei(voice.source, AL_LOOPING, AL_FALSE);
    } else {
        alSourcei(voice.source, AL_BUFFER, ALint(output->BufferOf(voice.recipe)));
        alSourcei(voice.source, AL_LOOPING, voice.recipe->loop);
        // A loop begins in the middle of a wave. With an offset, OpenAL fades it in.
        if (voice.recipe->loop)
            alSourcei(voice.source, AL_SAMPLE_OFFSET, 1);
    }
    UpdateSource(voice, ChangeOf(voice), IsPaused(voice));
}

// Replaces the buffers that have been played. All of them, since a source that has run out begins again with
// the first buffer in its queue. New music fills its queue over several frames, since its first notes take
// long to render.
void Mixer::FeedMusic(Voice& voice)
{
    voice.music->PrepareOne();
    ALint queued = 0, processed = 0;
    alGetSourcei(voice.source, AL_BUFFERS_QUEUED, &queued);
    alGetSourcei(voice.source, AL_BUFFERS_PROCESSED, &processed);
    std::array<float, 2 * MusicFrames> stretch;
    std::array<int16_t, 2 * MusicFrames> samples;
    const ALint added = queued == 0 ? 2 : queued < ALint(MusicBuffers) ? 1 : 0;
    for (ALint left = processed + added; left > 0; --left) {
        ALuint buffer = voice.queue[size_t(queued) % MusicBuffers];
        if (processed > 0) {
            alSourceUnqueueBuffers(voice.source, 1, &buffer);
            --processed;
        } else {
            ++queued;
        }
        voice.music->Render(stretch, [&](std::string_view name) {
            const float* value = FindParameter(voice, name);
            return value ? *value : 0.0f;
        });
        for (size_t i = 0; i < stretch.size(); ++i)
            samples[i] = int16_t(std::lround(stretch[i] * 32767.0f));
        alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), ALsizei(sizeof(samples)), Synth::Rate);
        alSourceQueueBuffers(voice.source, 1, &buffer);
    }
}

void Mixer::UpdateSource(Voice& voice, const Change& change, bool isPaused)
{
    if (GameObject* object = voice.attachedTo)
        voice.position = object->Position();
    Vec3 side(0.0f, 0.0f, -1.0f);
    float near = 1.0f;
    if (voice.isPlaced && !voice.music) { // music is equally loud everywhere
        Vec2 away = Flat(voice.position - listener);
        near = 1.0f / (1.0f + LengthSquared(away) / (voice.recipe->reach * voice.recipe->reach));
        side = glm::normalize(Vec3(std::clamp(away.x / 14.0f, -1.0f, 1.0f) * 0.8f, 0.0f, -1.0f));
    }
    alSource3f(voice.source, AL_POSITION, side.x, side.y, side.z);
    float gain = voice.recipe->volume * voice.volume * voice.share * change.volume * voice.fade * near;
    alSourcef(voice.source, AL_GAIN, std::clamp(gain, 0.0f, 1.0f));
    alSourcef(voice.source, AL_PITCH, std::clamp(change.pitch * voice.pitchVariation, 0.05f, 4.0f));
    if (output->filter != 0) {
        if (change.lowpass < 0.999f) {
            output->filterf(output->filter, AL_LOWPASS_GAINHF, std::clamp(change.lowpass, 0.0f, 1.0f));
            alSourcei(voice.source, AL_DIRECT_FILTER, ALint(output->filter));
        } else {
            alSourcei(voice.source, AL_DIRECT_FILTER, AL_FILTER_NULL);
        }
    }
    if (voice.music)
        FeedMusic(voice);
    ALint state = 0;
    alGetSourcei(voice.source, AL_SOURCE_STATE, &state);
    if (isPaused && state == AL_PLAYING)
        alSourcePause(voice.source);
    else if (!isPaused && state != AL_PLAYING && (voice.music || state != AL_STOPPED))
        alSourcePlay(voice.source);
}

void Mixer::StopSource(Voice& voice)
{
    if (voice.source == 0)
        return;
    alSourceRewind(voice.source); // not just stopped, so that another voice can start it again
    alSourcei(voice.source, AL_BUFFER, 0);
    if (!voice.queue.empty())
        alDeleteBuffers(ALsizei(voice.queue.size()), voice.queue.data());
    voice.queue.clear();
    voice.music = nullptr;
    output->idleSources.push_back(std::exchange(voice.source, 0));
}

void Mixer::Suspend(bool suspended)
{
    if (!output)
        return;
    auto act = LPALCDEVICEPAUSESOFT(
        alcGetProcAddress(output->device, suspended ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT"));
    if (act && !output->render)
        act(output->device);
}

std::vector<float> Mixer::RenderLoopback(float seconds)
{
    std::vector<float> heard(size_t(seconds * Synth::Rate) * 2);
    if (output && output->render)
        output->render(output->device, heard.data(), ALCsizei(heard.size() / 2));
    return heard;
}
