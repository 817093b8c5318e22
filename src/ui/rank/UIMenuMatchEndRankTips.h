// Shows what a ranked match has changed, step by step: the result, the points and their reasons, the new
// rank, a page of its own for a promotion to a new tier, and the characters that were unlocked.
#pragma once

#include "engine/object/Operations.h"
#include "ui/rank/ShownRank.h"

class UIMatchEndPlayer;
struct D2C_SettleRank;

class UIMenuMatchEndRankTips : public Component, public Operable, public ShownRank {
public:
    // Shows all of it. PlayerManager::settleRank must have come from the server before.
    Sequence Init(bool isWin, const UIMatchEndPlayer& player);
    void OnClickContinue(); // closes the promotion page
    // Moves the focus to this button of the panel. Otherwise it would stay on the one for a rematch.
    void MoveFocusTo(GameObject& button) const;
    void OnFrame() override;

    std::vector<Ref<GameObject>> contexts;       // pages for the result and the promotion; one is visible
    Ref<GameObject> winObj;                      // for the winner only; its parent is the header
    std::vector<Ref<Image>> imgResults;          // pictures for a victory and a defeat
    Ref<Text> txtCountScore;                     // sum of the points, above the list of reasons
    std::vector<Ref<Text>> results, txtProtects; // pairs of texts: the reason and the points
    Ref<Text> txtlLevelTips, txtlLevelName, matchTime;
    Ref<UIRankLevel> imgLevelName;
    float continueGameTime = 5.0f; // seconds until the promotion page closes itself

    FIELDS(UIMenuMatchEndRankTips, contexts, winObj, imgResults, txtCountScore, results, txtProtects,
           txtlLevelTips, txtlLevelName, matchTime, imgLevelName, imgLevel, txtLevel, txtProgress, slider,
           txtCount, txtProtectScore, imgProtectScore)
    OPERATIONS(UIMenuMatchEndRankTips, OnClickContinue)

private:
    enum class Kind { Good, Plain, Bad };

    void ShowStart(bool isWin);
    Sequence ShowHeader();
    Sequence showProtectsResult();
    Sequence showRankLevelScore(bool isWin, bool isDemoted, const UIMatchEndPlayer& player);
    Sequence setUpdate(int from, int to, float progress);
    Sequence ShowPromotion(int level);
    Sequence ShowUnlockedCharacters();
    void setCountScore(int points);
    void setResultText(Kind kind, size_t index, const std::string& label, const std::string& value);

    std::shared_ptr<const D2C_SettleRank> settleRank;
};
