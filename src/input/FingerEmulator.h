// On a computer, the first player's keys and pad become fingers on the touch controls: the game is played as
// on a phone, thumbs and all. Where no touch controls show, it does nothing.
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
