// One of the two arrows beside a choice. It is pale if there is nothing more to choose in its direction.
#pragma once

#include "engine/ui/Graphic.h"

class UIArrow : public Component {
public:
    void SetEnabled(bool enabled);
    void SetVisible(bool visible) { gameObject().SetActive(visible); }
    const UIRect* GetRect() const; // null without an image
    void NudgeLeft() { Nudge(-20.0f); }
    void NudgeRight() { Nudge(20.0f); }

    void OnStart() override;

    Ref<Image> image; // by default the first one below this object
    Vec3 startPos{0.0f};

    FIELDS(UIArrow, image)

private:
    Image* FindImage();
    void Nudge(float from);
};
