// Covers the screen while a match is prepared, with a circle that grows out of the pressed button.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/Template.h"

class Canvas;
class Image;
class Text;

class UILoadingOverlay : public Component {
public:
    void OnStart() override { Reset(); }

    // Lets the circle grow out of `button`, or out of the middle of the screen if it is null. With
    // `textTransition` a copy of the button's caption grows and fades out.
    Sequence TransitionIn(Ref<GameObject> button, bool textTransition);
    void Reset(); // hides the overlay

    Ref<Canvas> canvas;
    Ref<Image> circle; // covers the screen; its material draws the circle
    Ref<GameObject> spinner;
    Ref<Text> text;
    Curve progressCurve;
    float wipeInDuration = 0.4f;

    FIELDS(UILoadingOverlay, canvas, circle, spinner, text, progressCurve, wipeInDuration)

private:
    void AnimateLabel(const GameObject& button, Vec2 from);
};
