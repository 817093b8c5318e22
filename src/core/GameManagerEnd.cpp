// The end of a round: detects that the round is decided, ends it exactly once, and shows the scores. Also the
// end of a match, and leaving one.
//
// EndRound stops all sequences of GameManager, so that none of them continues in the next round.
#include "core/GameManager.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/CellManager.h"
#include "arena/DecalManager.h"
#include "arena/GIFRecorder.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "arena/UICircleWipe.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "fighters/AlertBar.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/DataManager.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/PowerupBar.h"
#include "throwables/VFXRico.h"

void GameManager::AddPlayerKill(Player& player, bool killerWasOpponent)
{
    PlayStingIfDecided();
    if (SettingsManager::Instance().matchType == MatchType::DeathMatch) {
        if (Scoreboard::Instance().CountKill(player, killerWasOpponent)) {
            Start(EndMatch());
            return;
        }
        RestartRoundEndCheck();
    }
    MakeStatuesReact();
}

void GameManager::AddPlayerSuicide(Player& candidate)
{
    PlayStingIfDecided();
    Scoreboard::Instance().CountSuicide(candidate);
    RestartRoundEndCheck();
    MakeStatuesReact();
}

void GameManager::AddPlayerDeath()
{
    PlayStingIfDecided();
    RestartRoundEndCheck();
}

void GameManager::PlayStingIfDecided()
{
    if (OpponentsLeftStandingNow() <= 1)
        AudioManager::Instance().PlaySting();
}

// Restarts the delay before the round ends, so that players have time to finish an attack after each death.
// Does nothing online, where the server ends rounds.
void GameManager::RestartRoundEndCheck()
{
    if (!ServerConfig::ins.mRemoteMode && gameState != GameState::TransitionOut)
        StartRoundEndCheck(false);
}

void GameManager::MakeStatuesReact()
{
    if (Level* level = LevelManager::Instance().level)
        level->MakeStatuesReactToKill();
}

Sequence GameManager::CheckPlayersLeftStanding(bool Force)
{
    SettingsManager& settings = SettingsManager::Instance();
    bool isDemo = settings.showcaseMode || settings.trailerMode;
    if (settings.matchType == MatchType::KingOfTheHill ||
        (settings.matchType == MatchType::GoldenDisc && !Force))
        co_return;

    co_await Wait(0.15f);
    co_await Wait(settings.trailerMode ? 3.0f : 1.3f);
    int standing = OpponentsLeftStandingNow();
    if (!Force && standing > 1)
        co_return;

    if (isDemo) {
        EndRound(true);
        co_return;
    }

    if (!ServerConfig::ins.mRemoteMode) {
        RewardLastStanding();
        CountLastStanding();
    }
    EndRound(true);
}

void GameManager::RewardLastStanding()
{
    if (!lastPlayerStanding)
        return;
    const SettingsManager& settings = SettingsManager::Instance();
    Scoreboard& scores = Scoreboard::Instance();
    int row = scores.GetRowID(*lastPlayerStanding);
    const Level* level = LevelManager::Instance().level;
    bool isWarmUp = level && level->isTutorialLevel;
    if (settings.GetVictoryCondition() == VictoryCondition::Survival && !isWarmUp &&
        settings.matchType != MatchType::GoldenDisc)
        scores.AddPoint(row);
    if (settings.tieBreaker && scores.IsMatchWinner(row)) {
        scores.matchWinners = {row};
        AudioManager::Instance().WinMatch();
    }
}

// Sends the statistics of this client's players, then ends the round or the match. What happens after that
// doesn't count for awards, so that all clients give the same ones.
void GameManager::CheckGameSettle()
{
    // The server may have ended the match before the round opens here. StartRoundSequence then calls this
    // again.
    if (!isRoundOpen || gameState == GameState::TransitionOut || playersLeftStandingRoutine.IsRunning())
        return;
    CountLastStanding();
    for (Player* player : players)
        player->SendMetadata();
    const SettingsManager& settings = SettingsManager::Instance();
    const bool isWonByAKill = ServerConfig::ins.mGameOver && settings.matchType == MatchType::DeathMatch &&
                              settings.GetVictoryCondition() == VictoryCondition::Kills;
    if (isWonByAKill && IsPlaying()) { // before that, the winner may not have appeared yet
        Start(EndMatch());
    } else {
        events.roundDecided.Raise();
        StartRoundEndCheck(true);
    }
}

void GameManager::CountLastStanding()
{
    if (!SettingsManager::Instance().teamMatch && OpponentsLeftStandingNow() == 1 && lastPlayerStanding)
        ++lastPlayerStanding->metadata.LastPlayerStanding;
}

void GameManager::StartRoundEndCheck(bool force)
{
    if (!isRoundOpen) // the check would end the next round
        return;
    playersLeftStandingRoutine.Stop();
    playersLeftStandingRoutine = Start(CheckPlayersLeftStanding(force));
}

void GameManager::EndRound(bool transitionWipe)
{
    // The server, a deciding kill and CheckPlayersLeftStanding can all end the same round.
    if (!isRoundOpen)
        return;
    isRoundOpen = false;
    PauseRecording(0.0f); // again, since the end of a pause may have resumed it
    AudioManager::Instance().SetGameplayMusicState(AudioManager::GameplayMusicState::RoundEnd);

    events.roundEnds.Raise();
    TimeKeeper::Instance().SetTimeScale(0.0f);
    gameState = GameState::Menu;
    ShowMarkers(false);
    StopAllSequences();

    Scoreboard& scores = Scoreboard::Instance();
    scores.PreventNegativeScores();
    matchTimer += roundTimer;
    if (scores.matchWinners.size() > 1)
        scores.RemoveLosingMatchWinners();
    Start(DisplayRoundScores(transitionWipe));
}

Sequence GameManager::DisplayRoundScores(bool transitionWipe)
{
    const SettingsManager& settings = SettingsManager::Instance();
    bool isDemo = settings.showcaseMode || settings.trailerMode;

    TimeKeeper::Instance().SetTimeScale(0.0f);
    AudioManager::Instance().StopAllWorldSounds();
    if (transitionWipe && transitionCircleWipe) {
        bool isOneLeft = OpponentsLeftStandingNow() == 1 && lastPlayerStanding;
        GameObject* target = isOneLeft ? &lastPlayerStanding->gameObject() : nullptr;
        co_await transitionCircleWipe->TransitionIn(target);
    }
    gameState = GameState::Menu;
    TimeKeeper::Instance().SetTimeScale(1.0f);
    if (FilterObj)
        FilterObj->SetActive(false);
    if (!isDemo)
        events.scoresCounted.Raise();
    if (victoryCircleWipe)
        victoryCircleWipe->Reset();
    CleanUpRound();

    if (!isDemo)
        co_return;
    if (!Scoreboard::Instance().matchWinners.empty()) {
        Start(EndMatch());
        co_return;
    }
    co_await LoadNextRound();
    if (gameState == GameState::Loading)
        StartRound(false);
}

Sequence GameManager::EndMatch()
{
    const Scoreboard& scores = Scoreboard::Instance();
    SettingsManager& settings = SettingsManager::Instance();
    auto isPaused = [this] { return gameState == GameState::Paused; };
    if (gameState == GameState::TransitionOut)
        co_return;

    playersLeftStandingRoutine.Stop();
    gameState = GameState::TransitionOut;
    events.roundDecided.Raise();
    Ref<Player> winner;
    if (settings.GetVictoryCondition() == VictoryCondition::Kills && !settings.teamMatch) {
        for (Player* player : players) {
            if (scores.IsMatchWinner(player->playerID) && !player->IsDead()) {
                player->WinMatch();
                winner = player;
            }
        }
    }
    TimeKeeper::Instance().EndMatch();
    while (isPaused())
        co_await NextFrame();

    if (!winner) {
        co_await WaitReal(2.0f);
        while (isPaused())
            co_await NextFrame();
        PauseRecording(0.0f);
        co_await WaitReal(0.5f);
    } else {
        co_await WaitReal(0.5f);
        while (isPaused())
            co_await NextFrame();
        if (scores.matchWinners.size() == 1)
            AudioManager::Instance().WinMatch();
        CloseVictoryWipe(winner, 0.25f);
        co_await WaitReal(1.5f);
        PauseRecording(0.0f);
        if (!isPaused())
            co_await WaitReal(0.5f);
    }
    while (isPaused())
        co_await NextFrame();

    if (settings.showcaseMode || settings.trailerMode) {
        gameState = GameState::Menu;
        events.showcaseEnds.Raise();
        co_return;
    }
    EndRound(!winner);
}

void GameManager::CloseVictoryWipe(Player* winner, float alpha)
{
    if (!victoryCircleWipe || !winner)
        return;
    victoryCircleWipe->startColor = winner->CharacterColor().WithAlpha(alpha);
    Start(victoryCircleWipe->TransitionIn(&winner->gameObject()));
}

Sequence GameManager::JumpToLevel(int levelID)
{
    LevelManager& levels = LevelManager::Instance();
    const LevelAsset* asset = levels.GetLevelAssetByIndex(levelID);
    if (!asset)
        co_return;
    levels.InsertLevelNextInPlaylist(*asset);
    co_await SkipToNextLevel();
}

Sequence GameManager::SkipToNextLevel()
{
    TimeKeeper::Instance().SetTimeScale(0.0f);
    if (transitionCircleWipe)
        co_await transitionCircleWipe->TransitionIn(nullptr);
    gameState = GameState::Menu;
    TimeKeeper::Instance().SetTimeScale(1.0f);
    if (victoryCircleWipe)
        victoryCircleWipe->Reset();
    CleanUpRound();
    co_await LoadNextRound();
    if (gameState == GameState::Loading)
        StartRound(false);
}

void GameManager::ExitMatch()
{
    isRoundOpen = false;
    if (gifRecorder)
        gifRecorder->StopRecording(); // it can't be saved any more
    if (FilterObj)
        FilterObj->SetActive(false);
    CleanUpRound();
    LevelManager::Instance().UnloadCurrentLevel();
    TimeKeeper::Instance().ResetTimeScale();
}

void GameManager::CleanUpRound()
{
    for (Player* player : players) {
        player->DisableActor();
        player->gameObject().SetParent(nullptr); // detach it from a moving floor
    }
    CleanUpDiscs();
    CleanUpExplosives();
    CleanUpFires();
    CleanUpSlimes();
    CleanUpPowerups();
    for (::VFXRico* sparks : World::Current().FindAll<::VFXRico>()) // some may still be fading out
        ObjectPool::Recycle(sparks->gameObject());
    Camera3D::Instance().ResetState();
    ParticleManager::Instance().CleanUpParticles();
    DecalManager::Instance().CleanUpDecals();
    CellManager::Instance().CleanUp();
    for (PowerupBar* bar : powerupBars)
        bar->SetIsDisplayed(false);
    for (AlertBar* bar : alertBars)
        bar->HideAlert(0.0f);
}
