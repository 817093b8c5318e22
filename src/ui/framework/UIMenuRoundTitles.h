// The big titles at the start of a round, such as "Ready!" and "Go!". They stop while the pause menu is open.
#pragma once

#include "engine/data/Fields.h"
#include "ui/framework/UIMenuBase.h"

class Canvas;
class Particles;
class Text;

class UIMenuRoundTitles : public UIMenuBase {
public:
    enum class RoundTitleType { Ready, Go, WarmUp, TieBreaker, FirstKillWins };

    void Init() override;
    void Cleanup() override;
    void OnFrame() override;

    void ShowRoundTitles();
    void ShowString(RoundTitleType titleType, bool animateIn);
    void HideString();

    bool titlesShowing = false;  // until shortly after "Go!" appears, when play may begin
    float titlesDuration = 0.0f; // seconds for which titlesShowing is true
    Ref<GameObject> titleRoot;
    Ref<Canvas> titleCanvas;
    Ref<Text> titleText;
    Ref<Particles> goPFX;

    FIELDS_AFTER(UIMenuBase, UIMenuRoundTitles, titleRoot, titleCanvas, titleText, goPFX)

private:
    struct Moment {
        float at; // real seconds since the first title
        std::function<void()> action;
    };
    void OnTitleSequenceComplete();

    std::vector<Moment> titleSequence;
    size_t nextMoment = 0;
    float elapsed = 0.0f;
};
ENUM_NAMES(UIMenuRoundTitles::RoundTitleType, Ready, Go, WarmUp, TieBreaker, FirstKillWins)
