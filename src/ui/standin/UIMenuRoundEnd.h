// Stands in for the scores after a round: waits a moment, then the next round follows, or the match's end.
#pragma once

#include "engine/object/Template.h"
#include "ui/framework/UIMenuBase.h"

class Text;

class UIMenuRoundEnd : public UIMenuBase {
public:
    UIMenuRoundEnd() { MenuID = MenuType::RoundEnd; }

    void Init() override;
    void ResetScores() {} // a new match
    void UIResponse_Continue();

    float waitTime = 0.6f; // before it goes on
    Ref<Text> scores;
    std::function<void()> onScores; // told after each round, for those who print them

    FIELDS_AFTER(UIMenuBase, UIMenuRoundEnd, waitTime, scores)

private:
    Sequence ShowScores();
    Sequence GoToNextRound();
    void SetDominance();
};
