// The label beside a player: "P1", "P2" and so on, or the word for a bot. Hidden online.
#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/Graphic.h"
#include "fighters/PlayerType.h"

class UIPlayerIcon : public Component {
public:
    void SetPlayer(int id, PlayerType type);
    void SetActive(bool setActive);
    void StartBouncing();
    void StopBouncing();
    void SetAnchoredPosition(float x, float y);
    void SetColor(Color color);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { StopBouncing(); }

    Ref<Text> text;
    Ref<Image> background;
    Ref<UIRect> rt;
    Ref<CanvasGroup> canvasGroup;
    bool isActive = false;
    int playerID = 0;
    PlayerType playerType = PlayerType::Human;

    FIELDS(UIPlayerIcon, text, background, rt, canvasGroup)

private:
    Tween bounceTween;
};
