// Hints about the controls, below a fighter. They are requested, but this game doesn't show them.
#pragma once

#include "engine/object/World.h"

class Animator;
class Player;

class HintBar : public Component {
public:
    enum class HintType { None, Dash, Attack, Throw, Telekinesis, Teleport, ChipOut, ControlledDisc };

    void Init(Player& newPlayer); // call it at the start of each round
    void ShowHint(HintType, float /*duration*/) {}
    void HideHint(float delay);

    std::array<int, 8> hintCounter{}; // indexed by HintType
    Ref<Player> player;
    HintType currentHint = HintType::None;
    float hintTimer = 0.0f;
    Ref<Animator> anim;

private:
    Sequence Hide(float delay);
};
