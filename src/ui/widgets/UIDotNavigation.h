// A window of seven dots under a choice, such as a hat. It slides one dot when the choice moves, and a cross
// flashes when there is nothing to choose.
#pragma once

#include "engine/ui/Graphic.h"

class UIDotNavigation : public Component {
public:
    std::vector<Ref<Image>> dots; // seven, from left to right
    Ref<Image> cross;
    int index = 0, numDots = 0;
    EntryName<"sprite"> dot, empty; // sprites; the first choice is the empty one

    static constexpr float dotMargin = 30.0f, moveDur = 0.15f, halfAlpha = 0.4f, quarterAlpha = 0.2f;

    void Show(int count, int chosen);
    void Hide();
    void InitDots();
    void MoveLeft();
    void MoveRight();
    void JumpToStart();
    void JumpToEnd(int endIndex);
    void CompleteTweens();
    void FlashCross();

    void OnStart() override;

    FIELDS(UIDotNavigation, dots, cross, dot, empty)

private:
    void Slide(int by);
    float AlphaAt(int place) const; // of the dot so far from the chosen one
};
