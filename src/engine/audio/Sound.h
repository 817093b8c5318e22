// Sounds have a path, "event:/ui/show", and are described by content (see Synth.h and Music.h).
// If the path is unknown, all operations on the instance do nothing. Without a sound device
// everything works the same, but silently.
#pragma once

#include "engine/object/World.h"

class Mixer;

class SoundInstance {
public:
    SoundInstance() = default;

    // Creates a sound without playing it. A "snapshot:/..." path gives a setting of the mixer that is active
    // while it plays.
    static SoundInstance Create(std::string_view path);

    bool IsValid() const;
    void Play();                    // from the start
    void Stop(bool fadeOut = true); // false: the shortest fade without a click
    bool IsPlaying() const;         // false while it fades out
    // Makes this handle invalid. The sound is freed when it ends, or at once if it isn't playing.
    void Release();

    void SetParameter(std::string_view name, float value);
    void SetPosition(Vec3 world);
    void AttachTo(GameObject& object); // the sound follows the object

private:
    friend class Sounds;
    explicit SoundInstance(uint32_t number) : serial(number) {}
    uint32_t serial = 0;
};

// Settings for all sounds of the world.
class Sounds : public Service, public RefTarget {
public:
    explicit Sounds(World& world);
    ~Sounds() override;

    // These open an output: the device's speakers, or for tests a buffer that RenderLoopback reads. They
    // return false if there is no device; everything then works silently.
    bool OpenSpeakers();
    bool OpenLoopback();
    std::vector<float> RenderLoopback(float seconds); // left and right alternating, 44,100 per second each

    void SetGlobalParameter(std::string_view name, float value);
    void SetBusPaused(std::string_view bus, bool paused); // "bus:/" stands for all of them
    void Suspend(bool suspended); // the whole mixer, while the app is in the background
    void SetListener(Vec3 position);
    int CountInstances() const; // for finding leaks

private:
    friend class Mixer;
    std::unique_ptr<Mixer> mixer;
};
