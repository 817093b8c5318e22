// The end of a match: who has won, what each player is praised for, what it has unlocked, the results, and
// the ways on: once more, or back.
//
// UIMenuMatchEnd.cpp has the praise and the unlocks, UIMenuMatchEndResults.cpp what follows them.
#pragma once

#include "engine/object/Template.h"
#include "ui/framework/UIMenuBase.h"

class Image;
class LivePicture;
class SettleUIPlayer;
class Text;
class UIButton;
class UIMatchEndPlayer;
class UIMenuMatchEndRankTips;
class UINavigationRefresher;
class UIProgressBar;
struct Picture;

class UIMenuMatchEnd : public UIMenuBase {
public:
    void Init() override;
    void Cleanup() override;
    void OnBack() override {} // its buttons say what follows
    void OnFrame() override;

    // What was shown behind the scores; none: nothing.
    void SetBackgroundTexture(std::shared_ptr<const Picture> tex);

    void ContinueShowSettleUI(); // to the results
    void UIResponse_Rematch();
    void UIResponse_Quit();

    int getMVPId() const; // his place among the director's players

    Ref<LivePicture> replayScreen;
    Ref<Text> matchEndTitle;
    Ref<Image> titlePlate; // in the colour of a single winner
    Ref<UIButton> rematchButton;
    Ref<GameObject> rematchSpinner, quitButton;
    Ref<Text> autoMatchText;                          // on a plate of its own; online only
    std::vector<Ref<UIMatchEndPlayer>> uiPlayers;     // in the order of the director's players
    std::vector<EntryName<"sprite">> playersBgSprite; // of a panel, and of the best player's
    Ref<UINavigationRefresher> navigationRefresher;
    Ref<UIProgressBar> progressBar;
    Ref<GameObject> settleBackGround; // the results
    Ref<GameObject> teamColumns, soloColumn;
    std::vector<Ref<SettleUIPlayer>> settleRedUIPlayers, settleBlueUIPlayers, settleUIPlayers;
    Ref<Text> showSettleTime; // on a plate of its own
    Ref<UIMenuMatchEndRankTips> uiMenuMatchEndRankTips;
    Ref<GameObject> rankTipsContinue; // offered once these have been told

    float prevProgress = 0.0f;     // in unlocks, before this match
    float autoMatchTime = 10.0f;   // seconds until the next match begins by itself
    float continueGameTime = 5.0f; // until the results are shown
    bool startTiming = false;
    bool firstMatch = false; // it has begun by itself
    bool areAnyItemsAvailableToUnlock = true;

    FIELDS_AFTER(UIMenuBase, UIMenuMatchEnd, replayScreen, matchEndTitle, titlePlate, rematchButton,
                 rematchSpinner, quitButton, autoMatchText, uiPlayers, playersBgSprite, navigationRefresher,
                 progressBar, settleBackGround, teamColumns, soloColumn, settleRedUIPlayers,
                 settleBlueUIPlayers, settleUIPlayers, showSettleTime, uiMenuMatchEndRankTips,
                 rankTipsContinue)
    OPERATIONS_AFTER(UIMenuBase, UIMenuMatchEnd, ContinueShowSettleUI, UIResponse_Rematch, UIResponse_Quit)

private:
    void ReportEnd() const;
    void ShowTitle();
    void UnlockItems();
    void PlacePanels();

    Sequence ShowMatchAwards();
    Sequence ShowWinner();
    void SetupPanels();
    void RankRoom();
    Sequence ShowProgress();
    Sequence ShowRankTipsUI();
    Sequence ShowSettleUI();
    void PlaceResults(size_t lines);
    Sequence StartRematch();
    static void ShowPlate(Text& words, bool isShown);

    void CountDownToResults();
    void CountDownToRematch();
};
