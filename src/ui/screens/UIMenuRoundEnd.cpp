#include "ui/screens/UIMenuRoundEnd.h"

#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/animation/Tween.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/LivePicture.h"
#include "engine/ui/Selection.h"
#include "fighters/characters/Character.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "online/MsgListener.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/ServerEnums.h"
#include "services/Reporter.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "throwables/ChoisePowerUp.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIButtonReplay.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIScoreRow.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIPlayerIcon.h"

COMPONENT(UIMenuRoundEnd)

namespace {

void Show(GameObject* object, bool isShown)
{
    if (object)
        object->SetActive(isShown);
}

bool WasWarmUp()
{
    const Level* level = LevelManager::Instance().level;
    return level && level->isTutorialLevel;
}

} // namespace

void UIMenuRoundEnd::Setup()
{
    UIMenuBase::Setup();
    MsgListener::AddListener(ListenerType::MP2C_Actor_MapChange_Ntt, this, &UIMenuRoundEnd::OnMapChange);
    MsgListener::AddListener(ListenerType::Actor_SyncGameState_Ntt, this, &UIMenuRoundEnd::OnGameState);
}

size_t UIMenuRoundEnd::RowCount() const
{
    size_t players = GameManager::Instance().players.size();
    return std::min(SettingsManager::Instance().teamMatch ? std::min<size_t>(players, 2) : players,
                    uiScoreRows.size());
}

void UIMenuRoundEnd::ResetScores()
{
    const GameManager& game = GameManager::Instance();
    const SettingsManager& settings = SettingsManager::Instance();
    nextMap.reset(); // drops the first map, which UIMenuMatchSettings handles
    powerPhase.reset();
    StopReplay();
    for (size_t i = 0; i < uiScoreRows.size(); ++i) {
        UIScoreRow& row = *uiScoreRows[i];
        row.gameObject().SetActive(i < RowCount());
        row.Cleanup();
        if (i >= RowCount())
            continue;
        if (settings.teamMatch) {
            const int team = i == 0 ? Teams::One : Teams::Two;
            row.SetupTeam(team, team == Teams::One ? teamOneFlag : teamTwoFlag);
        } else {
            const Player& player = *game.players[i];
            row.SetupCharacter(player.playerID, player.playerType, player.character);
        }
        row.CreateScorePoints(settings.matchScoreGoal, *uiScorePointTemplate);
    }
    PlaceRows();
}

// Spreads the rows over the available height: the fewer there are, the larger they get.
void UIMenuRoundEnd::PlaceRows()
{
    constexpr float room = 800.0f, gap = 10.0f;
    if (RowCount() == 0)
        return;
    const float apart = std::min(room / float(RowCount()), 240.0f);
    for (size_t i = 0; i < RowCount(); ++i) {
        UIScoreRow& row = *uiScoreRows[i];
        row.Get<UIRect>()->position.y = (0.5f * float(RowCount() - 1) - float(i)) * apart;
        row.SetHeight(apart - gap);
    }
}

void UIMenuRoundEnd::Init()
{
    const SettingsManager& settings = SettingsManager::Instance();
    ServerConfig& server = ServerConfig::ins;
    Reporter::Event(server.mEvent + "UI_Open", "Intermittent");
    std::string reached = server.mEvent + "Points_Stage_Reached";
    Reporter::Event(reached, Reporter::MatchLabel());
    if (server.mTeachLevel && server.mGameRounds == 0)
        Reporter::Event("Guide_Warm_Up", "Grade", server.isDominant ? "1" : "2");
    ++server.mGameRounds;
    Reporter::Event(reached, "Scores", std::to_string(server.mGameRounds));

    showTime = server.mSelectModeTime;
    canPowerUpCard = false;
    int every = ConfigDyncmicClient::ins.ShowPowerUpCardTime;
    if (!server.mRemoteMode && server.mTeachLevel && every != 0 && server.mGameRounds % every == 0) {
        canPowerUpCard = true;
        showTime = 0.0f;
    }

    textTime->gameObject().Parent()->SetActive(false);
    Show(content, true);
    auto* group = wrapper->Get<CanvasGroup>();
    Tween::Float(*group, 0.0f, 1.0f, 0.4f, [group](float alpha) { group->alpha = alpha; }).InRealTime();

    UIMenuBase::Init();
    ShowContinue(false);
    Show(continueSpinner, false);
    Show(quitButton, false);
    ShowCards(false);
    Show(content, !settings.tieBreaker);
    Show(warmUpMessage, false);
    replayButton->gameObject().SetActive(false);
    replayScreen->isVisible = false;
    replayTargetAlpha = 0.5f;
    Scoreboard::Instance().UpdateMatchScoreTotals();
    for (size_t i = 0; i < RowCount(); ++i) {
        UIScoreRow& row = *uiScoreRows[i];
        row.gameObject().SetActive(!WasWarmUp());
        row.Hide();
        if (!settings.teamMatch) // a person may have taken over a bot
            row.playerIcon->SetPlayer(row.RowID(), GameManager::Instance().players[i]->playerType);
    }
    areScoresShown = false;
    Start(ShowScores());
}

Sequence UIMenuRoundEnd::ShowScores()
{
    const SettingsManager& settings = SettingsManager::Instance();
    if (WasWarmUp()) {
        co_await WarmUp();
    } else if (!settings.tieBreaker) {
        for (size_t i = 0; i < RowCount(); ++i) {
            uiScoreRows[i]->Show();
            // For all rows at once: if this client is slow, the next round interrupts the counting.
            uiScoreRows[i]->FindTarget();
        }
        co_await WaitReal(shortWaitTime);
        for (size_t i = 0; i < RowCount(); ++i)
            co_await uiScoreRows[i]->TallyRow();
    }
    co_await WaitReal(2.0f * shortWaitTime);
    StartReplay();
    co_await WaitReal(shortWaitTime);
    if (!WasWarmUp() && MoveCrowns()) {
        AudioManager::PlayOneShot("event:/ui/crown_move");
        co_await WaitReal(longWaitTime);
    }
    GiveRanks();
    SetDominance();
    areScoresShown = true;
    ShowContinue(!ServerConfig::ins.mRemoteMode); // online the server starts the next round
    if (settings.GameOptions.recordReplays && GameManager::Instance().canPlatformSaveGifs &&
        !replayFrames.empty()) {
        co_await WaitReal(2.0f * shortWaitTime);
        replayButton->gameObject().SetActive(true);
        replayButton->PrepareThumbnailReplay();
    }
    if (settings.tieBreaker && !ServerConfig::ins.mRemoteMode)
        UIResponse_Continue();
}

void UIMenuRoundEnd::ShowContinue(bool isShown)
{
    continueButton->gameObject().SetActive(isShown);
    continueButton->isInteractable = isShown;
    continueButton->Refresh();
    // Keys and pads reach the quit button only while the continue button is there, too. Otherwise it would
    // get the focus, and a player who is still pressing buttons from the fight would leave the match.
    quitButton->Get<Control>()->navigation = isShown ? Navigation::Automatic : Navigation::None;
}

Sequence UIMenuRoundEnd::WarmUp()
{
    co_await WaitReal(shortWaitTime);
    AudioManager::PlayOneShot("event:/ui/roundtitle_other");
    warmUpMessage->SetActive(true);
    warmUpMessage->SetLocalScale(Vec3(1.0f));
    Tween::Scale(*warmUpMessage, Vec3(1.0f), 0.2f).From(Vec3(0.5f)).With(Ease::OutBack).InRealTime();
}

std::vector<UIScoreRow*> UIMenuRoundEnd::Leaders() const
{
    int best = 0;
    std::vector<UIScoreRow*> leaders;
    for (size_t i = 0; i < RowCount(); ++i) {
        UIScoreRow* row = uiScoreRows[i];
        if (row->rowScore.Total < best)
            continue;
        if (row->rowScore.Total > best)
            leaders.clear();
        best = row->rowScore.Total;
        leaders.push_back(row);
    }
    return leaders;
}

// Gives crowns to the leaders, or to nobody if more than half of the rows share the lead. Returns whether any
// crown has changed.
bool UIMenuRoundEnd::MoveCrowns()
{
    std::vector<UIScoreRow*> leaders = Leaders();
    if (leaders.empty())
        return false;
    bool isLead = leaders.size() * 2 <= RowCount(), hasChanged = false;
    for (size_t i = 0; i < RowCount(); ++i) {
        UIScoreRow* row = uiScoreRows[i];
        bool leads = isLead && std::find(leaders.begin(), leaders.end(), row) != leaders.end();
        if (row->HasCrown() == leads)
            continue;
        hasChanged = true;
        if (leads)
            row->ShowCrown();
        else
            row->HideCrown(true);
    }
    return hasChanged;
}

void UIMenuRoundEnd::GiveRanks()
{
    Scoreboard& board = Scoreboard::Instance();
    bool isTeamMatch = SettingsManager::Instance().teamMatch;
    board.GiveRoundEndRank(isTeamMatch);
    int rank = board.GetMatchScore(isTeamMatch ? GameManager::Instance().getMyPlayer().team : 0).Rank;
    if (isTeamMatch && rank > 0)
        rank = rank == 1 ? 7 : 8; // 7: this client's team leads, 8: it doesn't
    ServerConfig::ins.mGameRank = rank;
}

// Notes which players lead. They are dealt strong powerup cards less often.
void UIMenuRoundEnd::SetDominance()
{
    GameManager& game = GameManager::Instance();
    if (!SettingsManager::Instance().teamMatch) {
        for (Player* player : game.players)
            player->isDominant = Scoreboard::Instance().GetMatchScore(player->playerID).Rank < 3;
        ServerConfig::ins.isDominant = game.getMyPlayer().isDominant;
        return;
    }
    int own = game.getMyPlayer().team;
    int lead = uiScoreRows[0]->curScore.Points - uiScoreRows[1]->curScore.Points;
    if (own == Teams::Two)
        lead = -lead;
    for (Player* player : game.players)
        player->isDominant = player->team == own ? lead > 1 : lead < -1;
    ServerConfig::ins.isDominant = lead > 1;
}

void UIMenuRoundEnd::FadeAllNonWinningRows()
{
    for (size_t i = 0; i < RowCount(); ++i)
        if (!Scoreboard::Instance().IsMatchWinner(uiScoreRows[i]->RowID()))
            uiScoreRows[i]->Fade();
}

bool UIMenuRoundEnd::IsMatchOver() const
{
    const SettingsManager& settings = SettingsManager::Instance();
    const ServerConfig& server = ServerConfig::ins;
    size_t winners = Scoreboard::Instance().matchWinners.size();
    return server.mGameOver || (!server.mRemoteMode && winners == 1) || settings.tieBreaker ||
           (settings.showcaseMode && winners > 0);
}

void UIMenuRoundEnd::UIResponse_Continue()
{
    if (nextRound.IsRunning())
        return;
    continueButton->isInteractable = false;
    continueButton->Refresh();
    if (IsMatchOver()) {
        GoToMatchEnd();
    } else if (!canPowerUpCard) {
        nextRound = Start(GoToNextRound());
    } else {
        showTime = 10.0f;
        int every = ConfigDyncmicClient::ins.ShowPowerUpCardTime;
        curPowerIndex = every == 0 ? 0 : ServerConfig::ins.mGameRounds / every;
        ShowContinue(false);
        ShowCards(true);
        powerUpCard->Init(false, GameManager::Instance().getMyPlayer(), curPowerIndex,
                          ServerConfig::ins.isDominant);
        ReportCards("Guide_Select_Start");
    }
}

void UIMenuRoundEnd::GoToMatchEnd()
{
    UIManager& ui = UIManager::Instance();
    ui.PopMenu(true);
    auto* end = ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
    ui.PushMenu(*end, true);
    end->SetBackgroundTexture(replayScreen->isVisible ? replayScreen->picture : nullptr);
    StopReplay();
}

Sequence UIMenuRoundEnd::GoToNextRound()
{
    const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    GameManager& game = GameManager::Instance();
    if (Scoreboard::Instance().matchWinners.size() > 1)
        SettingsManager::Instance().tieBreaker = true;
    Show(continueSpinner, true);
    if (game.abortLoading)
        co_return;
    co_await game.LoadNextRound();
    if (game.gameState != GameState::Loading) // loading was aborted meanwhile
        co_return;
    StopReplay();
    Show(continueSpinner, false);
    game.StartRound(false);
    UIManager::Instance().PopMenu(false); // the touch controls return when play begins
}

void UIMenuRoundEnd::OnFrame()
{
    if (powerPhase)
        HandlePowerPhase();
    if (nextMap)
        HandleNextMap();
    ShowCountdown();
    // The countdown may have ended before the scores were shown, or there was none.
    if (ServerConfig::ins.mRemoteMode && showTime <= 0.0f && areScoresShown)
        checkGameOver();
    ShowReplay();
    ShowSaving();
}

void UIMenuRoundEnd::ShowCountdown()
{
    const bool isOnline = ServerConfig::ins.mRemoteMode;
    if (showTime <= 0.0f || (!isOnline && !canPowerUpCard))
        return;
    showTime = std::max(showTime - GameClock().realDelta, 0.0f);
    textTime->gameObject().Parent()->SetActive(true);
    textTime->text = std::to_string(int(showTime));
    if (showTime > 0.0f)
        return;
    if (isOnline)
        return checkGameOver();
    canPowerUpCard = false;
    if (AreCardsShown()) {
        powerUpCard->onSureOK();
        DealToBots();
        ShowCards(false);
        ReportCards("Guide_Select_End");
    }
    UIResponse_Continue();
}

// Reacts to Escape and Start only. On a pad the usual back button also throws, so a player who is still
// fighting could leave the match for everybody.
void UIMenuRoundEnd::OnBack()
{
    const bool isAsked = World::Current().Get<InputMapping>().WasKeyPressed(Key::Escape) ||
                         GameManager::Instance().GetButtonDownAllPlayers("Start");
    if (isAsked && quitButton && !ServerConfig::ins.mRemoteMode)
        quitButton->SetActive(true);
}

void UIMenuRoundEnd::checkGameOver()
{
    ServerConfig& server = ServerConfig::ins;
    if (!server.mGameOver || nextRound.IsRunning()) // the next round checks mGameOver itself
        return;
    GameManager& game = GameManager::Instance();
    if (SettingsManager::Instance().teamMatch) {
        Scoreboard::Instance().matchWinners = {Teams::FromServer(int(server.mWinPlayerId))};
    } else {
        const Player* winner = game.getPlayer(server.mWinPlayerId);
        Scoreboard::Instance().matchWinners = {winner ? winner->playerID : 0};
    }
    UIResponse_Continue();
    server.mGameOver = false;
}

void UIMenuRoundEnd::UIResponse_Quit()
{
    UIManager::Instance().QuitMatch(true, 1);
}

bool UIMenuRoundEnd::AreCardsShown() const
{
    return powerUpCard && powerUpCard->gameObject().IsSelfActive();
}

void UIMenuRoundEnd::ShowCards(bool isShown)
{
    if (!powerUpCard)
        return;
    powerUpCard->gameObject().SetActive(isShown);
    if (isShown)
        Show(content, false);
}

void UIMenuRoundEnd::DealToBots()
{
    GameManager& game = GameManager::Instance();
    for (size_t i = 1; i < game.players.size(); ++i) {
        Player& player = *game.players[i];
        player.StartPowerup(powerUpCard->Init(true, player, curPowerIndex, player.isDominant));
    }
}

void UIMenuRoundEnd::ReportCards(const char* event) const
{
    Reporter::setAttributes("Frequency", std::to_string(curPowerIndex));
    Reporter::addAttributes("Grade", ServerConfig::ins.isDominant ? "1" : "2");
    Reporter::EventAttributes(event);
}

void UIMenuRoundEnd::OnMapChange(const MP2C_Actor_MapChange_Ntt& message)
{
    nextMap = *message.MapInfo;
}

void UIMenuRoundEnd::OnGameState(const Actor_SyncGameState_Ntt& message)
{
    ServerConfig::ins.mServerGameState = message.GameState;
    powerPhase.reset();
    if (message.GameState == int(ServerGameState::Power))
        powerPhase = message;
    if (message.GameState == int(ServerGameState::Settle) ||
        message.GameState == int(ServerGameState::GameOver))
        nextMap.reset(); // this client was stalled and has missed that round
}

bool UIMenuRoundEnd::HasNextMap() const
{
    return nextMap && nextMap->MapId != ServerConfig::ins.mMapId;
}

void UIMenuRoundEnd::HandlePowerPhase()
{
    Actor_SyncGameState_Ntt phase = *std::exchange(powerPhase, std::nullopt);
    ServerConfig& server = ServerConfig::ins;
    server.mSelectModeTime = float(phase.IParam / 1000);
    showTime = server.mSelectModeTime;
    curPowerIndex = int(phase.LParam) + 1;
    ShowCards(true);
    powerUpCard->Init(false, GameManager::Instance().getMyPlayer(), curPowerIndex, server.isDominant);
}

void UIMenuRoundEnd::HandleNextMap()
{
    MapInfo map = *std::exchange(nextMap, std::nullopt);
    ServerConfig::ins.mMapId = map.MapId;
    ServerConfig::ins.mSeed = map.RandomSeed;
    Scoreboard::Instance().matchWinners.clear();
    if (AreCardsShown()) {
        powerUpCard->onSureOK();
        ChooseCards();
        ShowCards(false);
    }
    UIResponse_Continue();
}

// Chooses cards for the bots if this client is the host.
void UIMenuRoundEnd::ChooseCards()
{
    GameManager& game = GameManager::Instance();
    for (Player* player : game.players)
        if (player->IsBotNeedSend())
            player->SendSelectPower(powerUpCard->Init(true, *player, curPowerIndex, player->isDominant));
}
