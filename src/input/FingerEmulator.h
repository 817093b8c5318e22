// On a computer, converts the first player's keys and controller buttons to touches on the touch controls, so
// that the game is played exactly as on a phone. Does nothing while no touch controls are shown.
#pragma once

#include "engine/object/World.h"

class InputMapping;
class Selection;
class Touches;
class UIRect;

class FingerEmulator : public Service {
public:
    explicit FingerEmulator(World& world);

private:
    void Advance();
    void Press(int finger, bool wanted, const Component* widget, Vec2 offset = Vec2(0.0f));

    InputMapping& mapping;
    Touches* touches;
    Selection* selection;
    std::array<bool, 4> isDown{};
};
