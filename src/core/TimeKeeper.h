// Owns game time. Its two clocks are what every timer reads: keep a clock's value as a stamp and ask how long
// ago it was. It alone writes the world's time scale: for pauses, slow motion and freeze frames.
//
// In play the scale is worked out anew each frame; in menus, pauses and loading the last one written holds.
#pragma once

#include "engine/object/Singleton.h"

class TimeKeeper : public Singleton<TimeKeeper> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Clocks;

    double CurrentTime() const { return timeCounter; }
    double CurrentTimeUnscaled() const { return unscaledTimeCounter; }
    float TimeSince(double stamp) const { return float(timeCounter - stamp); }
    float TimeSinceUnscaled(double stamp) const { return float(unscaledTimeCounter - stamp); }

    // Slow motion eases in, holds and eases out, in real seconds. One asked for while another runs makes that
    // one longer. Without force it needs the player's option and a local match.
    void SlowMoEffect(float holdDuration, float inDuration, float slowScale, bool forceSlowMo = false);
    void SlowMoTimeWarp(float holdDuration, float inDuration, float outDuration, float slowScale);
    void EndGoldenDiscRound();
    void EndMatch();
    void StopSlowMo();

    void FreezeFrame(float duration);

    void PauseTime();
    void UnPauseTime();
    void SetTimeScale(float scale); // holds only outside play
    void ResetTimeScale();

    void OnFrame() override;

    double timeCounter = 0.0; // game seconds, never reset
    double unscaledTimeCounter = 0.0;
    float lastTimeScale = 1.0f; // before a pause or a freeze
    float targetScale = 1.0f;   // when nothing acts on time
    float freezeTimer = 0.0f;
    bool freezeFrame = false; // time stands still for a blow
    bool slowMo = false;
    bool slowMoIsLockedIn = false; // holds until it is stopped
    float slowMoTimer = std::numeric_limits<float>::max();
    float slowScale = 0.2f;
    float slowMoInDur = 0.0f, slowMoHoldDur = 0.0f, slowMoOutDur = 0.0f;

private:
    void UpdateTime();
};
