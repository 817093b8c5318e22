// The picture of a button that must be held: it fills up, with a rising sound, and can flash at the end. The
// caller measures the time.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/ui/Graphic.h"

class ButtonPrompt;
class InputPlayer;
class Particles;

class UIFillButton : public Component {
public:
    Ref<Image> fillButton, borderButton; // for a pad's button
    Ref<Image> fillKey, borderKey;       // for a key
    Ref<ButtonPrompt> buttonPrompt;
    Color emptyColor, fillColor, flashColor;
    Ref<Particles> fillPFX;
    std::string onFlashSFX;

    void InitButtonPrompt(InputPlayer* player, std::string_view action);
    void SetFill(float amt); // 0 to 1
    void Flash();

    void OnCreated() override { initScale = gameObject().LocalScale(); }
    void OnEnabled() override { gameObject().SetLocalScale(initScale); }
    void OnDisabled() override;

    FIELDS(UIFillButton, fillButton, borderButton, fillKey, borderKey, buttonPrompt, emptyColor, fillColor,
           flashColor, fillPFX, onFlashSFX)

private:
    float prevAmt = 0.0f;
    Vec3 initScale{1.0f};
    SoundInstance charge;
};
