// Sounds are events with a path, "event:/ui/show", that content describes. An instance of an unknown path is
// harmless: every operation on it does nothing. Without a sound device the layer is ready all the same.
#pragma once

#include "engine/object/World.h"

class SoundInstance {
public:
    SoundInstance() = default;

    // A sound that is not playing yet; "snapshot:/..." paths give a mixing state that holds while it plays.
    static SoundInstance Create(std::string_view path);

    bool IsValid() const;
    void Play();
    void Stop(bool fadeOut = true);
    bool IsPlaying() const;
    // Gives the instance up: it ends by itself, and this handle is none.
    void Release();

    void SetParameter(std::string_view name, float value);
    void SetVolume(float volume);
    void SetPosition(Vec3 world);
    void AttachTo(GameObject& object); // heard where the object is

private:
    friend class Sounds;
    explicit SoundInstance(uint32_t number) : serial(number) {}
    uint32_t serial = 0;
};

// What concerns all sounds of the world.
class Sounds : public Service {
public:
    explicit Sounds(World& world);
    ~Sounds() override;

    bool IsReady() const; // also without a device
    void SetGlobalParameter(std::string_view name, float value);
    void SetBusPaused(std::string_view bus, bool paused);
    void Suspend(bool suspended); // the whole mixer, while the app is in the background
    void SetListener(Vec3 position);
    int CountInstances() const; // alive, for tests that look for leaks

private:
    friend SoundInstance;
    std::unique_ptr<struct Mixer> mixer;
};
