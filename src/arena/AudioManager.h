// The front door to all sound: one-shots, loops that their callers keep and stop, the music, and the mix.
//
// A one-shot is given up as soon as it plays. An unknown path or an empty one is silence.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Singleton.h"

#include <map>

class AudioManager : public Singleton<AudioManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Managers;
    enum class GameplayMusicState { Match, RoundEnd };
    struct SoundCounter {
        int count = 0;
        double timeLastPlayed = 0.0;
        float cooldown = 0.0f;
    };

    void OnStart() override;
    void OnFrame() override;

    // One-shots: everywhere, at a place, or where an object goes.
    static void PlayOneShot(std::string_view eventName);
    static void PlayOneShotAt(std::string_view eventName, Vec3 pos);
    static void PlayOneShotAttached(std::string_view eventName, GameObject& object);
    static void PlayOneShotAndSetParameter(std::string_view eventName, std::string_view parameterName,
                                           float value, GameObject* at = nullptr);
    static void PlayOneShotAndSetParameterAt(std::string_view eventName, std::string_view parameterName,
                                             float value, Vec3 position);
    void PlayOneShotCounter(std::string_view eventName, float cooldown,
                            GameObject* at); // counts quick repeats

    // Loops belong to the caller.
    static SoundInstance CreateLoop(std::string_view eventName, GameObject* at); // silent until it is played
    static SoundInstance CreateLoop(std::string_view eventName, Vec3 pos);
    static SoundInstance PlayLooping(std::string_view eventName, GameObject* at);
    static void StopLooping(SoundInstance& instance, bool allowFadeOut); // the handle is none afterwards
    static void SetEventInstanceParameter(SoundInstance& instance, std::string_view name, float value);

    // Music.
    void PlayMenuMusic(bool victory);
    void ProgressMenuMusic();
    void StopMenuMusic();
    void PlayGameplayMusic(); // the next track
    void StopGameplayMusic();
    void GameplayMusicVictory();
    void GameplayMusicEnd();
    void SetGameplayMusicState(GameplayMusicState state);
    void PlaySting(); // lifts the music for a moment
    void WinMatch();  // once a match

    // The mix. Volumes are 0 to 10.
    void SetSFXBusVolume(float value);
    void SetMusicBusVolume(float value);
    void SetMusicFilter(float value);
    void SetTimeScale(float t);
    void SetPause(bool isOn); // hushes the loops of play
    void StopAllWorldSounds() {}
    void OnPauseAudio(bool pauseStatus); // an advert speaks

    SoundInstance sfxBusVolumeSnapshot, musicBusVolumeSnapshot, musicFilterSnapshot, timeScaleSnapshot;
    SoundInstance menuMusic, gameplayMusic;
    static constexpr float stingRequestDuration = 0.2f;
    std::optional<double> stingRequestTimestamp;
    std::vector<std::string> gameplayMusicPlaylist;
    bool firstMatchOfSession = true;
    bool someoneHasWonThisMatch = false;
    int gameplayMusicIndex = 0;
    std::map<std::string, SoundCounter, std::less<>> soundEventCounters;
    bool mInit = false, mInitError = false;

    AudioManager();

private:
    void Init();
};
