// The screen at the end of a match. It shows the winner, each player's awards, what has been unlocked and the
// results, and offers a rematch or the way back to the lobby.
//
// UIMenuMatchEnd.cpp shows the awards and the unlocks, UIMenuMatchEndResults.cpp the results and what
// follows.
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
    void OnBack() override {} // only the buttons leave this screen
    void OnFrame() override;

    // Sets the picture behind the menu, taken over from the round's scores. Null: no picture.
    void SetBackgroundTexture(std::shared_ptr<const Picture> tex);

    void ContinueShowSettleUI(); // shows the results
    void UIResponse_Rematch();
    void UIResponse_Quit();

    int getMVPId() const; // index of the best player in GameManager::players

    Ref<LivePicture> replayScreen;
    Ref<Text> matchEndTitle;
    Ref<Image> titlePlate; // in the colour of the winner, if there is only one
    Ref<UIButton> rematchButton;
    Ref<GameObject> rematchSpinner, quitButton;
    Ref<Text> autoMatchText;                          // countdown, online only; its parent is its background
    std::vector<Ref<UIMatchEndPlayer>> uiPlayers;     // in the order of GameManager::players
    std::vector<EntryName<"sprite">> playersBgSprite; // panel background: normal, best player
    Ref<UINavigationRefresher> navigationRefresher;
    Ref<UIProgressBar> progressBar;
    Ref<GameObject> settleBackGround; // panel with the results
    Ref<GameObject> teamColumns, soloColumn;
    std::vector<Ref<SettleUIPlayer>> settleRedUIPlayers, settleBlueUIPlayers, settleUIPlayers;
    Ref<Text> showSettleTime; // countdown to the results; its parent is its background
    Ref<UIMenuMatchEndRankTips> uiMenuMatchEndRankTips;
    Ref<GameObject> rankTipsContinue; // button, shown after the rank changes

    float prevProgress = 0.0f;     // progress before this match, in unlocks
    float autoMatchTime = 10.0f;   // seconds until the next match begins automatically
    float continueGameTime = 5.0f; // seconds until the results are shown
    bool startTiming = false;
    bool firstMatch = false; // the next match has begun automatically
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
    void RankPlayers();
    Sequence ShowProgress();
    Sequence ShowRankTipsUI();
    Sequence ShowSettleUI();
    void PlaceResults(size_t lines);
    Sequence StartRematch();
    static void ShowPlate(Text& words, bool isShown);

    void CountDownToResults();
    void CountDownToRematch();
};
