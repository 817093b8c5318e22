// Effects on the match camera's picture.
#pragma once

#include "engine/object/Singleton.h"

class UICircleWipe;

class CameraFX : public Singleton<CameraFX> {
public:
    void ResetCamera(); // for each round

    // A wipe over the picture alone, below bars and menus; it wants its colour first. Exit closes the
    // picture.
    void CreateMaterials(Color targetColor);
    void TransitionEnter();
    void TransitionExit();

    float DurationEnter = 0.5f, DurationExit = 0.5f; // real seconds
    Ref<UICircleWipe> circleWipe;

    // Soft focus and vignette are off in this game; menus and the time keeper ask for them all the same.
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
