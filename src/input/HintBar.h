// Hints about the controls, under a fighter. They are asked for, and never shown: this game leaves them off.
#pragma once

#include "engine/object/World.h"

class Animator;
class Player;

class HintBar : public Component {
public:
    enum class HintType { None, Dash, Attack, Throw, Telekinesis, Teleport, ChipOut, ControlledDisc };

    void Init(Player& newPlayer); // for each round
    void ShowHint(HintType, float /*duration*/) {}
    void HideHint(float delay);

    std::array<int, 8> hintCounter{}; // by type
    Ref<Player> player;
    HintType currentHint = HintType::None;
    float hintTimer = 0.0f;
    Ref<Animator> anim;

private:
    Sequence Hide(float delay);
};
