// An iris that closes the screen onto a point and opens it again, in real time.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/Template.h"

class Image;

class UICircleWipe : public Component {
public:
    Sequence TransitionIn(Ref<GameObject> onto); // closes; none: onto the screen's middle
    Sequence TransitionOut();
    void Cover(); // closed at once
    void Reset(); // at rest, and hidden
    void SetProgress(float p);
    void SetFocusPosition(Vec2 screenPoint);

    Curve progressCurve, colorCurve;
    float wipeInTime = 1.0f;
    float wipeOutTime = 1.0f;
    Vec3 wipeFocusOffset{0.0f};
    bool changeColor = false;
    Color startColor, endColor{0.0f, 0.0f, 0.0f};
    bool inverse = false;
    float progress = 0.0f; // 0 open, 1 closed
    Vec2 screenPosition{0.0f};
    Ref<Image> image;
    Ref<GameObject> target; // of the latest closing

    FIELDS(UICircleWipe, progressCurve, colorCurve, wipeInTime, wipeOutTime, wipeFocusOffset, changeColor,
           startColor, endColor, inverse, image)

private:
    void Focus(GameObject* target);
    void ShowCanvas(bool isShown); // on which it lies
};
