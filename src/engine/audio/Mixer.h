// Manages all sounds: their parameters, positions and times. If an output is open, they are played through
// OpenAL. Without one everything works the same, but silently.
#pragma once

#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"

struct SoundRecipe {
    std::string bus = "sfx";
    float volume = 1.0f;
    float spread = 0.0f; // random variation of the pitch, as a fraction
    bool loop = false;
    float room = 0.12f;       // amount of reverb
    float fadeOut = 0.15f;    // seconds
    float reach = 30.0f;      // distance from the middle of the picture at which it is half as loud
    int most = 4;             // maximum number at once
    std::vector<float> climb; // semitones by which quick repeats are raised, one after another
    float climbWithin = 0.7f; // a repeat is quick if it begins at most this many seconds after the last one
    std::vector<SoundLayer> layer;
    std::vector<SoundParameter> parameter;
    std::shared_ptr<const MusicSheet> music;

    float Seconds() const; // length; of a loop: one cycle

    FIELDS(SoundRecipe, bus, volume, spread, loop, room, fadeOut, reach, most, climb, climbWithin, layer,
           parameter)
};

class Mixer {
public:
    explicit Mixer(World& home);
    ~Mixer();

    using Parameters = PoolVector<std::pair<uint32_t, float>>; // by NameId

    struct Voice : PoolAllocated {
        uint32_t serial = 0; // 0: free
        std::shared_ptr<const SoundRecipe> recipe;
        Parameters parameters;
        float volume = 1.0f;
        float pitchVariation = 1.0f; // a random factor
        float share = 1.0f;          // factor for the volume if equal sounds begin together
        bool isPlaced = false, isPlaying = false, isFading = false, isReleased = false;
        Vec3 position{0.0f};
        Ref<GameObject> attachedTo;
        double played = 0.0;               // seconds, at the normal speed of the sound
        float fade = 1.0f, fadeOut = 0.0f; // volume while it fades out, and how many seconds that takes
        uint32_t source = 0;               // of OpenAL; 0: none
        std::unique_ptr<MusicPlayer> music;
        std::vector<uint32_t> queue;
    };

    static Mixer& Here() { return *World::Current().Get<Sounds>().mixer; }
    static Voice* VoiceOf(uint32_t serial)
    {
        return serial && World::Exists() ? Here().Find(serial) : nullptr;
    }

    uint32_t Create(std::string_view path);
    Voice* Find(uint32_t serial);
    void Play(Voice& voice);
    void Stop(Voice& voice, bool fadeOut);
    void Free(Voice& voice);

    bool Open(bool loopback);
    void Close();
    std::vector<float> RenderLoopback(float seconds);
    void Advance();
    void Suspend(bool suspended);
    std::vector<std::string> ListPlaying() const; // paths of the sounds that play, for tests

    Parameters globals;
    std::vector<std::string> pausedBuses;
    Vec3 listener{0.0f};
    int voicesInUse = 0;

private:
    struct Output;
    struct Change { // effect of parameters on a sound, or of snapshots on its bus
        float volume = 1.0f, pitch = 1.0f, lowpass = 1.0f;
        void Apply(const SoundParameter& parameter, float value);
    };

    struct Climb { // state of a sound with SoundRecipe::climb
        const SoundRecipe* recipe;
        size_t step;
        double last;
    };

    void FollowDevice();
    void FollowContent();
    void PrepareSome();
    std::shared_ptr<const SoundRecipe> RecipeOf(std::string_view path);
    float ClimbOf(const SoundRecipe& recipe);
    const float* FindParameter(const Voice& voice, std::string_view name) const;
    Change ChangeOf(const Voice& voice) const;
    bool IsPaused(const Voice& voice) const;
    void AdvanceVoice(Voice& voice);
    void StartSource(Voice& voice);
    void UpdateSource(Voice& voice, const Change& change, bool isPaused);
    void FeedMusic(Voice& voice);
    void StopSource(Voice& voice);

    World& world;
    PoolVector<std::unique_ptr<Voice>> voices;
    std::vector<std::pair<std::string, std::shared_ptr<const SoundRecipe>>> recipes;
    std::vector<std::string> unprepared; // paths of sounds that PrepareSome hasn't handled yet
    std::vector<Climb> climbs;
    uint32_t contentVersion = 0;
    uint32_t lastSerial = 0;
    static constexpr double Never = std::numeric_limits<double>::infinity();
    double nextTry = Never; // when to try again to open a device
    std::unique_ptr<Output> output;
};
