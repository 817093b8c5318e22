// A totem for rounds with the golden disc; in other game modes it removes itself. It fills up with the
// holder's colour: when it is full, the holder has won the round.
#pragma once

#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"

class Player;

class GoldenTotem : public Component {
public:
    void OnStart() override;
    void OnStep() override;

    void InitColors();
    void UpdateFillPositions();
    void SetPlayerTime(const Player& holder, float playerTime, float playerGoal); // called in each frame
    void WinRound(const Player& winner);

    struct GoldenTotemFill {
        Ref<GameObject> transform;
        Ref<Renderer> renderer;
        float fillAmount = 0.0f; // 0 to 1, and more than 1 once a player has won
    };

    Ref<GameObject> fillTransform, winPFX;
    Ref<Particles> fillPFX;
    GoldenTotemFill totemFill;
    int lastPlayerID = -1;
    Color flashTargetColor;
    float flashTimer = 0.0f;
    static constexpr float flashDuration = 0.3f;

    FIELDS(GoldenTotem, fillTransform, winPFX, fillPFX)
};
