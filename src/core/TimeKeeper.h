// Controls game time. To measure time, store the value of one of its two clocks, and pass it to TimeSince or
// TimeSinceUnscaled later. No other class sets the world's time scale: it is changed for pauses, slow motion
// and freeze frames.
//
// During play the time scale is computed in every frame. In menus, pauses and while loading, it keeps the
// value that was set last.
#pragma once

#include "engine/object/Singleton.h"

class TimeKeeper : public Singleton<TimeKeeper> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Clocks;

    double CurrentTime() const { return timeCounter; }
    double CurrentTimeUnscaled() const { return unscaledTimeCounter; }
    float TimeSince(double stamp) const { return float(timeCounter - stamp); }
    float TimeSinceUnscaled(double stamp) const { return float(unscaledTimeCounter - stamp); }

    // Starts slow motion that eases in, holds and eases out, in real seconds. If slow motion is already
    // running, it lasts longer. Without `forceSlowMo` this works only in local matches, if the player's
    // option is on.
    void SlowMoEffect(float holdDuration, float inDuration, float slowScale, bool forceSlowMo = false);
    void SlowMoTimeWarp(float holdDuration, float inDuration, float outDuration, float slowScale);
    void EndGoldenDiscRound();
    void EndMatch();
    void StopSlowMo();

    void FreezeFrame(float duration);

    void PauseTime();
    void UnPauseTime();
    void SetTimeScale(float scale); // during play, the next frame overwrites it
    void ResetTimeScale();

    void OnFrame() override;

    double timeCounter = 0.0; // game seconds, never reset
    double unscaledTimeCounter = 0.0;
    float lastTimeScale = 1.0f; // time scale before a pause or freeze frame
    float targetScale = 1.0f;   // time scale without slow motion or freeze frame
    float freezeTimer = 0.0f;
    bool freezeFrame = false; // time stands still for a moment, after a hit
    bool slowMo = false;
    bool slowMoIsLockedIn = false; // slow motion lasts until StopSlowMo
    float slowMoTimer = std::numeric_limits<float>::max();
    float slowScale = 0.2f;
    float slowMoInDur = 0.0f, slowMoHoldDur = 0.0f, slowMoOutDur = 0.0f;

private:
    void UpdateTime();
};
