// A circular wipe that closes the screen around a point and opens it again, in real time.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/Template.h"

class Image;

class UICircleWipe : public Component {
public:
    Sequence TransitionIn(Ref<GameObject> focus); // closes around `focus`; null: around the middle
    Sequence TransitionOut();
    void Cover(); // closes it at once
    void Reset(); // hides it at once
    void SetProgress(float p);
    void SetFocusPosition(Vec2 screenPoint);

    Curve progressCurve, colorCurve;
    float wipeInTime = 1.0f;
    float wipeOutTime = 1.0f;
    Vec3 wipeFocusOffset{0.0f};
    bool changeColor = false;
    Color startColor, endColor{0.0f, 0.0f, 0.0f};
    bool inverse = false;
    float progress = 0.0f; // 0: open, 1: closed
    Vec2 screenPosition{0.0f};
    Ref<Image> image;
    Ref<GameObject> target; // of the latest TransitionIn

    FIELDS(UICircleWipe, progressCurve, colorCurve, wipeInTime, wipeOutTime, wipeFocusOffset, changeColor,
           startColor, endColor, inverse, image)

private:
    void Focus(GameObject* target);
    void ShowCanvas(bool isShown); // the canvas that the wipe is on
};
