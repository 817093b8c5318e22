// Keeps a stretched rectangle, and all that is anchored in it, clear of the phone's notch and rounded
// corners.
#pragma once

#include "engine/object/World.h"

class SafeArea : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    void OnEnabled() override
    {
        fitted = {};
        Fit();
    }
    void OnFrame() override { Fit(); }

private:
    void Fit();

    // The offsets that were set last. They are set again only when they change, so that animations may move
    // the rectangle meanwhile.
    std::optional<Vec4> fitted;
};
