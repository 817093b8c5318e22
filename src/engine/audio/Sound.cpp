#include "engine/audio/Sound.h"

#include "engine/audio/Mixer.h"

Sounds::Sounds(World& world) : mixer(std::make_unique<Mixer>(world))
{
    world.At(Stage::Late, [this] { mixer->Advance(); });
}

Sounds::~Sounds() = default;

bool Sounds::OpenSpeakers()
{
    return mixer->Open(false);
}
bool Sounds::OpenLoopback()
{
    return mixer->Open(true);
}
std::vector<float> Sounds::RenderLoopback(float seconds)
{
    return mixer->RenderLoopback(seconds);
}

void Sounds::SetGlobalParameter(std::string_view name, float value)
{
    SetNamed(mixer->globals, NameId(name), value);
}

void Sounds::SetBusPaused(std::string_view bus, bool paused)
{
    std::erase(mixer->pausedBuses, bus);
    if (paused)
        mixer->pausedBuses.emplace_back(bus);
}

void Sounds::Suspend(bool suspended)
{
    mixer->Suspend(suspended);
}
void Sounds::SetListener(Vec3 position)
{
    mixer->listener = position;
}
int Sounds::CountInstances() const
{
    return mixer->voicesInUse;
}

SoundInstance SoundInstance::Create(std::string_view path)
{
    return SoundInstance(Mixer::Here().Create(path));
}

bool SoundInstance::IsValid() const
{
    return Mixer::VoiceOf(serial);
}

void SoundInstance::Play()
{
    if (Mixer::Voice* voice = Mixer::VoiceOf(serial))
        Mixer::Here().Play(*voice);
}

void SoundInstance::Stop(bool fadeOut)
{
    if (Mixer::Voice* voice = Mixer::VoiceOf(serial))
        Mixer::Here().Stop(*voice, fadeOut);
}

bool SoundInstance::IsPlaying() const
{
    Mixer::Voice* voice = Mixer::VoiceOf(serial);
    return voice && voice->isPlaying && !voice->isFading;
}

void SoundInstance::Release()
{
    // A sound that is still playing is freed when it ends.
    if (Mixer::Voice* voice = Mixer::VoiceOf(serial)) {
        voice->isReleased = true;
        if (!voice->isPlaying)
            Mixer::Here().Free(*voice);
    }
    serial = 0;
}

void SoundInstance::SetParameter(std::string_view name, float value)
{
    if (Mixer::Voice* voice = Mixer::VoiceOf(serial))
        SetNamed(voice->parameters, NameId(name), value);
}

void SoundInstance::SetPosition(Vec3 world)
{
    if (Mixer::Voice* voice = Mixer::VoiceOf(serial)) {
        voice->position = world;
        voice->isPlaced = true;
    }
}

void SoundInstance::AttachTo(GameObject& object)
{
    if (Mixer::Voice* voice = Mixer::VoiceOf(serial)) {
        voice->attachedTo = object;
        voice->position = object.Position();
        voice->isPlaced = true;
    }
}
