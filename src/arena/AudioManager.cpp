#include "arena/AudioManager.h"

#include "engine/data/Random.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

COMPONENT(AudioManager)

namespace {

void SetGlobal(std::string_view parameter, float value)
{
    World::Current().Get<Sounds>().SetGlobalParameter(parameter, value);
}

SoundInstance Snapshot(std::string_view path, std::string_view parameter, float value)
{
    SoundInstance snapshot = SoundInstance::Create(path);
    snapshot.Play();
    if (!parameter.empty())
        snapshot.SetParameter(parameter, value);
    return snapshot;
}

} // namespace

AudioManager::AudioManager()
    : gameplayMusicPlaylist{"event:/music/gameplay_skulls", "event:/music/gameplay_trap",
                            "event:/music/gameplay_stepup", "event:/music/gameplay_flutey",
                            "event:/music/gameplay_shuffle"}
{}

void AudioManager::OnStart()
{
    mInit = true;
    mInitError = false;
    Init();
}

void AudioManager::Init()
{
    const SettingsManager* settings = SettingsManager::Find();
    GameOptions options = settings ? settings->GameOptions : GameOptions();
    sfxBusVolumeSnapshot = Snapshot("snapshot:/SFXVolume", "sfxBusVolume", float(options.sfxVolume));
    musicBusVolumeSnapshot = Snapshot("snapshot:/MusicVolume", "musicBusVolume", float(options.musicVolume));
    musicFilterSnapshot = Snapshot("snapshot:/MusicFilter", "musicFilter", 0.0f);
    timeScaleSnapshot = Snapshot("snapshot:/TimeScale", "", 0.0f);
    SetTimeScale(1.0f);
}

void AudioManager::OnFrame()
{
    if (!stingRequestTimestamp)
        return;
    bool isOn = GameClock().real - *stingRequestTimestamp <= stingRequestDuration;
    SetGlobal("sting", isOn ? 1.0f : 0.0f);
    if (!isOn)
        stingRequestTimestamp.reset();
}

void AudioManager::PlayOneShot(std::string_view eventName)
{
    SoundInstance sound = SoundInstance::Create(eventName);
    sound.Play();
    sound.Release();
}

void AudioManager::PlayOneShotAt(std::string_view eventName, Vec3 pos)
{
    SoundInstance sound = SoundInstance::Create(eventName);
    sound.SetPosition(pos);
    sound.Play();
    sound.Release();
}

void AudioManager::PlayOneShotAttached(std::string_view eventName, GameObject& object)
{
    SoundInstance sound = SoundInstance::Create(eventName);
    sound.AttachTo(object);
    sound.Play();
    sound.Release();
}

void AudioManager::PlayOneShotAndSetParameter(std::string_view eventName, std::string_view parameterName,
                                              float value, GameObject* at)
{
    SoundInstance sound = SoundInstance::Create(eventName);
    sound.SetParameter(parameterName, value);
    if (at)
        sound.SetPosition(at->Position());
    sound.Play();
    sound.Release();
}

void AudioManager::PlayOneShotAndSetParameterAt(std::string_view eventName, std::string_view parameterName,
                                                float value, Vec3 position)
{
    SoundInstance sound = SoundInstance::Create(eventName);
    sound.SetParameter(parameterName, value);
    sound.SetPosition(position);
    sound.Play();
    sound.Release();
}

void AudioManager::PlayOneShotCounter(std::string_view eventName, float cooldown, GameObject* at)
{
    SoundInstance sound = SoundInstance::Create(eventName);
    if (!sound.IsValid())
        return;
    double now = GameClock().real;
    auto entry = soundEventCounters.find(eventName);
    const bool isNew = entry == soundEventCounters.end();
    if (isNew)
        entry = soundEventCounters.emplace(eventName, SoundCounter{0, now, cooldown}).first;
    SoundCounter& counter = entry->second;
    if (!isNew) {
        counter.count = now - counter.timeLastPlayed < counter.cooldown ? counter.count + 1 : 0;
        counter.timeLastPlayed = now;
    }
    sound.SetParameter("counter", float(counter.count));
    if (at)
        sound.SetPosition(at->Position());
    sound.Play();
    sound.Release();
}

SoundInstance AudioManager::CreateLoop(std::string_view eventName, GameObject* at)
{
    if (eventName.empty()) {
        Log::Warning("{0} is null or empty!", eventName);
        return {};
    }
    SoundInstance sound = SoundInstance::Create(eventName);
    if (at)
        sound.AttachTo(*at);
    return sound;
}

SoundInstance AudioManager::CreateLoop(std::string_view eventName, Vec3 pos)
{
    SoundInstance sound = CreateLoop(eventName, nullptr);
    sound.SetPosition(pos);
    return sound;
}

SoundInstance AudioManager::PlayLooping(std::string_view eventName, GameObject* at)
{
    SoundInstance sound = CreateLoop(eventName, at);
    sound.Play();
    return sound;
}

void AudioManager::StopLooping(SoundInstance& instance, bool allowFadeOut)
{
    instance.Stop(allowFadeOut);
    instance.Release();
}

void AudioManager::SetEventInstanceParameter(SoundInstance& instance, std::string_view name, float value)
{
    if (!name.empty())
        instance.SetParameter(name, value);
}

void AudioManager::PlayMenuMusic(bool victory)
{
    if (menuMusic.IsPlaying())
        return;
    menuMusic = SoundInstance::Create("event:/music/menu");
    menuMusic.SetParameter("musicSection", victory ? 1.0f : 0.0f);
    menuMusic.Play();
}

void AudioManager::ProgressMenuMusic()
{
    menuMusic.SetParameter("musicSection", 0.0f);
}

void AudioManager::StopMenuMusic()
{
    StopLooping(menuMusic, true);
}

// Plays the next track for each match. The order is shuffled once, before the first match.
void AudioManager::PlayGameplayMusic()
{
    StopMenuMusic();
    StopGameplayMusic();
    someoneHasWonThisMatch = false;

    int count = int(gameplayMusicPlaylist.size());
    if (firstMatchOfSession) {
        Random::Effects().Shuffle(gameplayMusicPlaylist);
        gameplayMusicIndex = 0;
        firstMatchOfSession = false;
    } else {
        ++gameplayMusicIndex;
    }
    gameplayMusic = PlayLooping(gameplayMusicPlaylist[size_t(gameplayMusicIndex % count)], &gameObject());
    gameplayMusic.SetParameter("musicSection", 0.0f);
}

void AudioManager::StopGameplayMusic()
{
    StopLooping(gameplayMusic, true);
}

void AudioManager::GameplayMusicVictory()
{
    gameplayMusic.SetParameter("musicSection", 1.0f);
}

void AudioManager::GameplayMusicEnd()
{
    gameplayMusic.SetParameter("musicSection", 2.0f);
}

void AudioManager::SetGameplayMusicState(GameplayMusicState state)
{
    gameplayMusic.SetParameter("roundEnd", state == GameplayMusicState::RoundEnd ? 1.0f : 0.0f);
}

void AudioManager::PlaySting()
{
    stingRequestTimestamp = GameClock().real;
}

void AudioManager::WinMatch()
{
    if (std::exchange(someoneHasWonThisMatch, true))
        return;
    PlayOneShot("event:/ui/circlewipe_victory");
    PlayOneShot("event:/music/sting_victory");
    StopGameplayMusic();
}

void AudioManager::SetSFXBusVolume(float value)
{
    sfxBusVolumeSnapshot.SetParameter("sfxBusVolume", value);
}

void AudioManager::SetMusicBusVolume(float value)
{
    musicBusVolumeSnapshot.SetParameter("musicBusVolume", value);
}

void AudioManager::SetMusicFilter(float value)
{
    musicFilterSnapshot.SetParameter("musicFilter", value);
}

void AudioManager::SetTimeScale(float t)
{
    SetGlobal("timeScale", t);
}

void AudioManager::SetPause(bool isOn)
{
    SetGlobal("pause", isOn ? 1.0f : 0.0f);
}

void AudioManager::OnPauseAudio(bool pauseStatus)
{
    Sounds& sounds = World::Current().Get<Sounds>();
    sounds.SetBusPaused("bus:/", pauseStatus);
    sounds.Suspend(pauseStatus);
}
