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

    std::optional<Vec4> fitted; // while it holds, the rectangle may move as it likes
};
