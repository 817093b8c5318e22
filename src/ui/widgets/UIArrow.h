// One of the arrows beside a choice: pale when there is no way on, nudged when something moves its way.
#pragma once

#include "engine/ui/Graphic.h"

class UIArrow : public Component {
public:
    void SetEnabled(bool enabled);
    void SetVisible(bool visible) { gameObject().SetActive(visible); }
    const UIRect* GetRect() const; // none without an image
    void NudgeLeft() { Nudge(-20.0f); }
    void NudgeRight() { Nudge(20.0f); }

    void OnStart() override;

    Ref<Image> image; // the first below, when not set
    Vec3 startPos{0.0f};

    FIELDS(UIArrow, image)

private:
    Image* FindImage();
    void Nudge(float from);
};
