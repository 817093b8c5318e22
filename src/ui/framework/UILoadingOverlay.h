// A circle that grows out of the pressed button until it covers the screen, and waits there while a match is
// made.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/Template.h"

class Canvas;
class Image;
class Text;

class UILoadingOverlay : public Component {
public:
    void OnStart() override { Reset(); }

    Sequence TransitionIn(Ref<GameObject> button, bool textTransition); // none: from the middle
    void Reset();                                                       // hides it

    Ref<Canvas> canvas;
    Ref<Image> circle; // as large as the screen
    Ref<GameObject> spinner;
    Ref<Text> text;
    Curve progressCurve;
    float wipeInDuration = 0.4f;

    FIELDS(UILoadingOverlay, canvas, circle, spinner, text, progressCurve, wipeInDuration)

private:
    void LetLabelFly(const GameObject& button, Vec2 from);
};
