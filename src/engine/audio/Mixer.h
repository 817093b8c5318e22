// Keeps the living sounds: their parameters, places and time. What is heard of them goes through OpenAL, when
// an output is open; the bookkeeping is the same without one.
#pragma once

#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"

struct SoundRecipe {
    std::string bus = "sfx";
    float volume = 1.0f;
    float spread = 0.0f; // how far the pitch strays each time, as a share
    bool loop = false;
    float room = 0.12f;       // how much of the walls is heard
    float fadeOut = 0.15f;    // seconds
    float reach = 30.0f;      // heard half as loud so far from the picture's middle
    int most = 4;             // as many at once: a crowd is no noise
    std::vector<float> climb; // semitones: quick repeats go up them one by one
    float climbWithin = 0.7f; // seconds after the last
    std::vector<SoundLayer> layer;
    std::vector<SoundParameter> parameter;
    std::shared_ptr<const MusicSheet> music;

    float Seconds() const; // until the last layer is over; loops: one round

    FIELDS(SoundRecipe, bus, volume, spread, loop, room, fadeOut, reach, most, climb, climbWithin, layer,
           parameter)
};

class Mixer {
public:
    explicit Mixer(World& home);
    ~Mixer();

    using Parameters = KeptVector<std::pair<uint32_t, float>>; // by NameId

    struct Voice : Kept {
        uint32_t serial = 0; // 0: free
        std::shared_ptr<const SoundRecipe> recipe;
        Parameters parameters;
        float volume = 1.0f;
        float stray = 1.0f, share = 1.0f; // of pitch; of the loudness of equal sounds
        bool isPlaced = false, isPlaying = false, isFading = false, isReleased = false;
        Vec3 position{0.0f};
        Ref<GameObject> attachedTo;
        double played = 0.0;               // seconds of the sound itself
        float fade = 1.0f, fadeOut = 0.0f; // what is left of it, and the seconds that it takes
        uint32_t source = 0;               // of OpenAL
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
    float ParameterOf(const Voice& voice, std::string_view name) const;

    Parameters globals;
    std::vector<std::string> pausedBuses;
    Vec3 listener{0.0f};
    int alive = 0;

private:
    struct Output;
    struct Change { // what parameters make of a sound, or snapshots of its bus
        float volume = 1.0f, pitch = 1.0f, lowpass = 1.0f;
        void By(const SoundParameter& parameter, float value);
    };

    struct Climb { // of a sound that goes up with quick repeats
        const SoundRecipe* recipe;
        size_t step;
        double last;
    };

    void FollowDevice();
    void FollowContent();
    void PrepareSome();
    std::shared_ptr<const SoundRecipe> RecipeOf(std::string_view path);
    float ClimbOf(const SoundRecipe& recipe);
    Change ChangeOf(const Voice& voice) const;
    bool IsPaused(const Voice& voice) const;
    void AdvanceVoice(Voice& voice);
    void StartHearing(Voice& voice);
    void Hear(Voice& voice, const Change& change, bool isPaused);
    void FeedMusic(Voice& voice);
    void StopHearing(Voice& voice);

    World& world;
    KeptVector<std::unique_ptr<Voice>> voices;
    std::vector<std::pair<std::string, std::shared_ptr<const SoundRecipe>>> recipes;
    std::vector<std::string> unprepared; // paths
    std::vector<Climb> climbs;
    uint32_t recipesKnownIn = 0;
    uint32_t lastSerial = 0;
    static constexpr double Never = std::numeric_limits<double>::infinity();
    double nextTry = Never; // to open another device, once one is lost
    std::unique_ptr<Output> output;
};
