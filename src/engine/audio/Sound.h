// Sounds are events with a path, "event:/ui/show", that content describes (see Synth.h and Music.h). An
// instance of an unknown path is harmless: every operation on it does nothing. Without a sound device all
// runs as it would with one, unheard.
#pragma once

#include "engine/object/World.h"

class Mixer;

class SoundInstance {
public:
    SoundInstance() = default;

    // A sound that is not playing yet; a "snapshot:/..." path gives a mixing state that holds while it plays.
    static SoundInstance Create(std::string_view path);

    bool IsValid() const;
    void Play();                    // from the start
    void Stop(bool fadeOut = true); // or else as fast as goes without a click
    bool IsPlaying() const;         // not while it only fades out
    // Gives the instance up: it ends by itself, and its handles are none.
    void Release();

    void SetParameter(std::string_view name, float value);
    void SetPosition(Vec3 world);
    void AttachTo(GameObject& object); // heard where the object is

private:
    friend class Sounds;
    explicit SoundInstance(uint32_t number) : serial(number) {}
    uint32_t serial = 0;
};

// What concerns all sounds of the world.
class Sounds : public Service, public Living {
public:
    explicit Sounds(World& world);
    ~Sounds() override;

    // Where the sound goes: the device's speakers, or into the hands of a test. Answers false, once and for
    // all harmless, where there is no device.
    bool OpenSpeakers();
    bool OpenLoopback();
    std::vector<float> RenderLoopback(float seconds); // left and right in turn, 44,100 a second

    void SetGlobalParameter(std::string_view name, float value);
    void SetBusPaused(std::string_view bus, bool paused); // "bus:/" is above all others
    void Suspend(bool suspended); // the whole mixer, while the app is in the background
    void SetListener(Vec3 position);
    int CountInstances() const; // alive, for those who look for leaks

private:
    friend class Mixer;
    std::unique_ptr<Mixer> mixer;
};
