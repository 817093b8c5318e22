// Fills up by what a match has earned. Each time it is full something is unlocked, and it begins anew.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Template.h"

class Image;
class Particles;
class UIMenuBase;
class UIRect;

class UIProgressBar : public Component {
public:
    // In unlocks: 2.5 is halfway to the third.
    void Init(float currentProgress);
    Sequence Animate(float prevProgress, float targetProgress);

    void OnCreated() override;
    void OnDisabled() override;

    float progress = 0.0f; // of the current one
    Ref<Image> background;
    Ref<UIRect> fillBar;
    Ref<Particles> progressPFX;

    static constexpr float fillWidth = 820.0f, fillSpeed = 0.8f; // unlocks a real second

    FIELDS(UIProgressBar, background, fillBar, progressPFX)

private:
    void ShowFill();
    void StartRising();
    void StopRising();
    Sequence CompleteOne();
    UIMenuBase* ShowNextUnlock(); // none: nothing is left

    Color backgroundColor;
    SoundInstance progressRiserInstance;
};
