// A totem for rounds with the golden disc; in other game modes it removes itself. It could show how long a
// player has held the disc, but stays empty, because nothing calls SetPlayerTime and WinRound yet.
#pragma once

#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"

class GoldenTotem : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

    void InitColors();
    void UpdateFillPositions();
    void SetPlayerTime(int characterID, float playerTime, float playerGoal);
    void WinRound(int characterID);

    struct GoldenTotemFill {
        Ref<GameObject> transform;
        Ref<Renderer> renderer;
        float fillAmount = 0.0f;
    };

    Ref<GameObject> fillTransform, winPFX;
    Ref<Particles> fillPFX;
    GoldenTotemFill totemFill;
    int lastCharacterID = -1;
    Color flashTargetColor;
    float flashTimer = 0.0f;
    static constexpr float flashDuration = 0.3f;

    FIELDS(GoldenTotem, fillTransform, winPFX, fillPFX)
};
