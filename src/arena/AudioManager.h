// Plays all sounds of the game: one-shots, loops and music. Also controls the volumes and effects of the mix.
//
// A one-shot can't be stopped once it has started. An unknown or empty event name plays nothing.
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

    // One-shots: without a position, at a fixed position, or attached to an object and moving along with it.
    static void PlayOneShot(std::string_view eventName);
    static void PlayOneShotAt(std::string_view eventName, Vec3 pos);
    static void PlayOneShotAttached(std::string_view eventName, GameObject& object);
    static void PlayOneShotAndSetParameter(std::string_view eventName, std::string_view parameterName,
                                           float value, GameObject* at = nullptr);
    static void PlayOneShotAndSetParameterAt(std::string_view eventName, std::string_view parameterName,
                                             float value, Vec3 position);
    // Also sets the sound's parameter "counter": how often it was repeated so far, with less than `cooldown`
    // seconds between two calls.
    void PlayOneShotCounter(std::string_view eventName, float cooldown, GameObject* at);

    // Loops. The caller keeps the returned instance and must stop it.
    static SoundInstance CreateLoop(std::string_view eventName, GameObject* at); // doesn't start it yet
    static SoundInstance CreateLoop(std::string_view eventName, Vec3 pos);
    static SoundInstance PlayLooping(std::string_view eventName, GameObject* at);
    static void StopLooping(SoundInstance& instance, bool allowFadeOut); // `instance` is empty afterwards
    static void SetEventInstanceParameter(SoundInstance& instance, std::string_view name, float value);

    // Music.
    void PlayMenuMusic(bool victory);
    void ProgressMenuMusic();
    void StopMenuMusic();
    void PlayGameplayMusic(); // starts the next track
    void StopGameplayMusic();
    void GameplayMusicVictory();
    void GameplayMusicEnd();
    void SetGameplayMusicState(GameplayMusicState state);
    void PlaySting(); // makes the music quieter for a moment
    void WinMatch();  // plays the victory sounds, at most once per match

    // The mix. Volumes are 0 to 10.
    void SetSFXBusVolume(float value);
    void SetMusicBusVolume(float value);
    void SetMusicFilter(float value);
    void SetTimeScale(float t);
    void SetPause(bool isOn);            // mutes looping sounds of the match
    void StopAllWorldSounds() {}         // does nothing: each object stops its own loops
    void OnPauseAudio(bool pauseStatus); // pauses all sound during an advert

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
