// Effects on the match camera's picture.
#pragma once

#include "engine/object/Singleton.h"

class UICircleWipe;

class CameraFX : public Singleton<CameraFX> {
public:
    void ResetCamera(); // called at the start of each round

    // A circular wipe over the match's picture, below the HUD and menus. TransitionExit closes it,
    // TransitionEnter opens it. CreateMaterials sets its colour and must be called first.
    void CreateMaterials(Color targetColor);
    void TransitionEnter();
    void TransitionExit();

    float DurationEnter = 0.5f, DurationExit = 0.5f; // real seconds
    Ref<UICircleWipe> circleWipe;

    // The game has no blur and no vignette, so these do nothing. Menus and TimeKeeper still call them.
    void Blur() {}
    void UnBlur() {}
    void UpdateVignette(float /*amount*/) {}
    void CheckQualitySettings() {}

    FIELDS(CameraFX, DurationEnter, DurationExit, circleWipe)

private:
    void Transition(float duration, bool closes);
    Sequence RunTransition(float duration, bool closes);

    bool hasMaterials = false;
    SequenceHandle transition;
};
