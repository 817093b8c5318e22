#include "arena/AudioManager.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(AudioManager)

void AudioManager::OnStart()
{
    NotBuiltYet();
}

void AudioManager::OnFrame()
{
    NotBuiltYet();
}

SoundInstance AudioManager::PlayOneShot(std::string_view)
{
    NotBuiltYet();
    return {};
}

void AudioManager::PlayOneShotAt(std::string_view, Vec3)
{
    NotBuiltYet();
}

void AudioManager::PlayOneShotAttached(std::string_view, GameObject&)
{
    NotBuiltYet();
}

void AudioManager::PlayOneShotAndSetParameter(std::string_view, std::string_view, float, GameObject*)
{
    NotBuiltYet();
}

void AudioManager::PlayOneShotAndSetParameterAt(std::string_view, std::string_view, float, Vec3)
{
    NotBuiltYet();
}

void AudioManager::PlayOneShotCounter(std::string_view, float, GameObject*)
{
    NotBuiltYet();
}

SoundInstance AudioManager::CreateLoop(std::string_view, GameObject*)
{
    NotBuiltYet();
    return {};
}

SoundInstance AudioManager::CreateLoop(std::string_view, Vec3)
{
    NotBuiltYet();
    return {};
}

SoundInstance AudioManager::PlayLooping(std::string_view, GameObject*)
{
    NotBuiltYet();
    return {};
}

void AudioManager::StopLooping(SoundInstance&, bool)
{
    NotBuiltYet();
}

void AudioManager::SetEventInstanceParameter(SoundInstance&, std::string_view, float)
{
    NotBuiltYet();
}

void AudioManager::PlayMenuMusic(bool)
{
    NotBuiltYet();
}

void AudioManager::ProgressMenuMusic()
{
    NotBuiltYet();
}

void AudioManager::StopMenuMusic()
{
    NotBuiltYet();
}

void AudioManager::PlayGameplayMusic()
{
    NotBuiltYet();
}

void AudioManager::StopGameplayMusic()
{
    NotBuiltYet();
}

void AudioManager::GameplayMusicVictory()
{
    NotBuiltYet();
}

void AudioManager::GameplayMusicEnd()
{
    NotBuiltYet();
}

void AudioManager::SetGameplayMusicState(GameplayMusicState)
{
    NotBuiltYet();
}

void AudioManager::PlaySting()
{
    NotBuiltYet();
}

void AudioManager::WinMatch()
{
    NotBuiltYet();
}

void AudioManager::SetSFXBusVolume(float)
{
    NotBuiltYet();
}

void AudioManager::SetMusicBusVolume(float)
{
    NotBuiltYet();
}

void AudioManager::SetMusicFilter(float)
{
    NotBuiltYet();
}

void AudioManager::SetTimeScale(float)
{
    NotBuiltYet();
}

void AudioManager::OnPauseAudio(bool)
{
    NotBuiltYet();
}

AudioManager::AudioManager() = default;

void AudioManager::Init()
{
    NotBuiltYet();
}
