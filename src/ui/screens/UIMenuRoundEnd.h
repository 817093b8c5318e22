// The scores after a round: a row for each contestant, counted up one after another, and the crown for
// whoever leads. Then the next round follows, or the match's end. Online the server says which and when.
//
// UIMenuRoundEnd.cpp has its course, UIMenuRoundEndReplay.cpp what moves behind the scores.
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
    void OnBack() override; // the way out shows

    void ResetScores();           // a match begins, or was left
    bool IsNextRoundTold() const; // and not yet loaded
    void FadeAllNonWinningRows();
    Sequence TakeStill(); // of the match, to be shown behind the scores

    void UIResponse_Continue();
    void UIResponse_SaveReplay();
    void UIResponse_Quit();
    void OnReplayProcessingDone(); // its file is being written

    Ref<GameObject> content; // what the cards take the place of
    TemplateRef uiScorePointTemplate;
    std::vector<Ref<UIScoreRow>> uiScoreRows; // in a team match two of them
    EntryName<"sprite"> teamOneFlag, teamTwoFlag;
    Ref<GameObject> warmUpMessage; // nobody wins on a tutorial level
    Ref<UIButton> continueButton;
    Ref<GameObject> continueSpinner, quitButton;
    Ref<ChoisePowerUp> powerUpCard;
    Ref<LivePicture> replayScreen;
    Ref<UIButtonReplay> replayButton;
    Ref<Text> textTime; // on a plate of its own

    float showTime = -1.0f; // seconds of the countdown
    int curPowerIndex = 0;
    bool canPowerUpCard = false; // a choice of cards is due

    std::vector<std::shared_ptr<const Picture>> replayFrames;
    bool replayIsPlaying = false;
    float replayTime = 0.0f; // since the last frame was shown
    size_t replayIndex = 0;
    static inline float replayTargetAlpha = 0.0f;

    static constexpr float shortWaitTime = 0.2f, longWaitTime = 0.6f;

    FIELDS_AFTER(UIMenuBase, UIMenuRoundEnd, content, uiScorePointTemplate, uiScoreRows, teamOneFlag,
                 teamTwoFlag, warmUpMessage, continueButton, continueSpinner, quitButton, powerUpCard,
                 replayScreen, replayButton, textTime)
    OPERATIONS_AFTER(UIMenuBase, UIMenuRoundEnd, UIResponse_Continue, UIResponse_SaveReplay, UIResponse_Quit)

private:
    // The rows in use, and their places.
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

    // Cards.
    bool AreCardsShown() const;
    void ShowCards(bool isShown);
    void ChooseCards();
    void DealToBots();
    void ReportCards(const char* event) const;

    // From the server. It may be ahead of this client, so its word is kept until the screen is there.
    void OnMapChange(const MP2C_Actor_MapChange_Ntt& message);
    void OnGameState(const Actor_SyncGameState_Ntt& message);
    void TakeNextMap();
    void TakePowerPhase();

    std::optional<MapInfo> nextMap;
    std::optional<Actor_SyncGameState_Ntt> powerPhase;
    bool areScoresShown = false;
    SequenceHandle nextRound;
    std::string savedBefore; // the replay's file before this one
};
