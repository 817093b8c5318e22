// What a ranked match has brought, told in its order: won or lost, the points and what they are for, how they
// move the rank, a page of its own for a new tier, and the character that all of this has won.
#pragma once

#include "engine/object/Operations.h"
#include "ui/rank/ShownRank.h"

class UIMatchEndPlayer;
struct D2C_SettleRank;

class UIMenuMatchEndRankTips : public Component, public Operable, public ShownRank {
public:
    // All of it, as the server has settled it.
    Sequence Init(bool isWin, const UIMatchEndPlayer& player);
    void OnClickContinue(); // leaves the promotion
    void OnFrame() override;

    std::vector<Ref<GameObject>> contexts;       // the result and the promotion: one of them is shown
    Ref<GameObject> winObj;                      // only for a winner; it stands in the header
    std::vector<Ref<Image>> imgResults;          // won, lost
    Ref<Text> txtCountScore;                     // the match's points, above what they are for
    std::vector<Ref<Text>> results, txtProtects; // lines of two texts: for what, how many
    Ref<Text> txtlLevelTips, txtlLevelName, matchTime;
    Ref<UIRankLevel> imgLevelName;
    float continueGameTime = 5.0f; // until the promotion goes by itself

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
    Sequence ShowUnlockedCharacter();
    void setCountScore(int points);
    void setResultText(Kind kind, size_t index, const std::string& label, const std::string& value);

    std::shared_ptr<const D2C_SettleRank> settleRank;
};
