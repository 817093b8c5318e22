// The scores after a round: a row for each player or team, counted up one after another, and a crown for the
// leaders. Then the next round follows, or the end of the match. Online the server decides which, and when.
//
// UIMenuRoundEnd.cpp shows the scores and starts what follows, UIMenuRoundEndReplay.cpp shows and saves the
// replay behind the scores.
#pragma once

#include "engine/object/Template.h"
#include "protocol/messages/MatchMessages.h"
#include "ui/framework/UIMenuBase.h"

class ChoisePowerUp;
class LivePicture;
class Text;
class UIButton;
class UIButtonReplay;
class UIScoreRow;
struct Picture;

class UIMenuRoundEnd : public UIMenuBase {
public:
    void Setup() override;
    void Init() override;
    void OnFrame() override;
    void OnBack() override; // shows the quit button, in local matches only

    void ResetScores();      // called when a match begins or has been left
    bool HasNextMap() const; // whether the server has sent a map that isn't loaded yet
    void FadeAllNonWinningRows();
    Sequence CaptureStill(); // captures the picture to show behind the scores

    void UIResponse_Continue();
    void UIResponse_SaveReplay();
    void UIResponse_Quit();
    void OnReplayProcessingDone(); // the replay is now being written to its file

    Ref<GameObject> content; // the scores; hidden while cards are shown
    TemplateRef uiScorePointTemplate;
    std::vector<Ref<UIScoreRow>> uiScoreRows; // a team match uses the first two
    EntryName<"sprite"> teamOneFlag, teamTwoFlag;
    Ref<GameObject> warmUpMessage; // shown instead of the scores after a warm-up round
    Ref<UIButton> continueButton;
    Ref<GameObject> continueSpinner, quitButton;
    Ref<ChoisePowerUp> powerUpCard;
    Ref<LivePicture> replayScreen;
    Ref<UIButtonReplay> replayButton;
    Ref<Text> textTime; // countdown; its parent is its background

    float showTime = -1.0f; // seconds left in the countdown
    int curPowerIndex = 0;
    bool canPowerUpCard = false; // powerup cards will be offered after this round

    std::vector<std::shared_ptr<const Picture>> replayFrames;
    bool replayIsPlaying = false;
    float replayTime = 0.0f; // seconds since the replay's current frame was due
    size_t replayIndex = 0;
    static inline float replayTargetAlpha = 0.0f;

    static constexpr float shortWaitTime = 0.2f, longWaitTime = 0.6f;

    FIELDS_AFTER(UIMenuBase, UIMenuRoundEnd, content, uiScorePointTemplate, uiScoreRows, teamOneFlag,
                 teamTwoFlag, warmUpMessage, continueButton, continueSpinner, quitButton, powerUpCard,
                 replayScreen, replayButton, textTime)
    OPERATIONS_AFTER(UIMenuBase, UIMenuRoundEnd, UIResponse_Continue, UIResponse_SaveReplay, UIResponse_Quit)

private:
    // The rows in use: one for each player, or two in a team match.
    size_t RowCount() const;
    void PlaceRows();

    Sequence ShowScores();
    Sequence WarmUp();
    std::vector<UIScoreRow*> Leaders() const;
    bool MoveCrowns();
    void GiveRanks();
    void SetDominance();

    bool IsMatchOver() const;
    void GoToMatchEnd();
    Sequence GoToNextRound();
    void checkGameOver();

    void ShowContinue(bool isShown);
    void ShowCountdown();

    void StartReplay();
    void StopReplay();
    void ShowReplay();
    void ShowSaving();

    // Powerup cards.
    bool AreCardsShown() const;
    void ShowCards(bool isShown);
    void ChooseCards();
    void DealToBots();
    void ReportCards(const char* event) const;

    // Messages from the server. They may arrive before this screen is open, so they are stored, and handled
    // in OnFrame.
    void OnMapChange(const MP2C_Actor_MapChange_Ntt& message);
    void OnGameState(const Actor_SyncGameState_Ntt& message);
    void HandleNextMap();
    void HandlePowerPhase();

    std::optional<MapInfo> nextMap;
    std::optional<Actor_SyncGameState_Ntt> powerPhase;
    bool areScoresShown = false;
    SequenceHandle nextRound;
    std::string savedBefore; // the recorder's last file before this replay is saved
};
