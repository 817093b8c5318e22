// The big words that open a round. They stand still under the pause menu and go on after it.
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

    bool titlesShowing = false; // until a moment after "Go!": then play may begin
    Ref<GameObject> titleRoot;
    Ref<Canvas> titleCanvas;
    Ref<Text> titleText;
    Ref<Particles> goPFX;

    FIELDS_AFTER(UIMenuBase, UIMenuRoundTitles, titleRoot, titleCanvas, titleText, goPFX)

private:
    struct Moment {
        float at; // real seconds from the start
        std::function<void()> happen;
    };
    void OnTitleSequenceComplete();

    std::vector<Moment> titleSequence;
    size_t nextMoment = 0;
    float elapsed = 0.0f;
};
ENUM_NAMES(UIMenuRoundTitles::RoundTitleType, Ready, Go, WarmUp, TieBreaker, FirstKillWins)
