// The bar that shows the progress towards the next unlock. Each time it is full, it presents an unlocked item
// and starts again from empty.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Template.h"

class Image;
class Particles;
class UIMenuBase;
class UIRect;

class UIProgressBar : public Component {
public:
    // Progress is measured in unlocks: 2.5 is halfway to the third.
    void Init(float currentProgress);
    Sequence Animate(float prevProgress, float targetProgress);

    void OnCreated() override;
    void OnDisabled() override;

    float progress = 0.0f; // towards the next unlock, 0 to 1
    Ref<Image> background;
    Ref<UIRect> fillBar;
    Ref<Particles> progressPFX;

    static constexpr float fillWidth = 820.0f, fillSpeed = 0.8f; // the speed in unlocks per real second

    FIELDS(UIProgressBar, background, fillBar, progressPFX)

private:
    void ShowFill();
    void StartRising();
    void StopRising();
    Sequence CompleteOne();
    UIMenuBase* ShowNextUnlock(); // null if there is nothing left to present

    Color backgroundColor;
    SoundInstance progressRiserInstance;
};
