// Runs a match. It owns the players and the objects that they leave in the arena, keeps the game's state,
// leads from one round to the next, and decides which fighters are opponents. Scores are kept in Scoreboard,
// characters and hats in Roster.
//
// By topic: GameManager.cpp (set-up, frame update, pause, controllers), GameManagerStart.cpp (from the start
// of a match to the play of a round), GameManagerEnd.cpp (from there to the scores and the end of the match),
// GameManagerPlayers.cpp (creating and spawning players, who is still standing), GameManagerOnline.cpp
// (messages from the server), GameManagerTemplates.cpp (templates and pools), GameManagerGolden.cpp (rounds
// for the golden disc).
#pragma once

#include "core/GameState.h"
#include "core/MatchEvents.h"
#include "engine/object/ObjectPool.h"
#include "engine/object/Singleton.h"
#include "services/WebResult.h"

class Actor;
class AlertBar;
class Canvas;
class Disc;
class GIFRecorder;
class HintBar;
class InputPlayer;
class Player;
class PlayerAI;
class Powerup;
class PowerupBar;
class Projectile;
class UICircleWipe;
class VFXRico;
struct Actor_SyncGameState_Ntt;
struct Entrant;
struct MP2C_Actor_SwitchHost;
struct MP2C_Actor_SyncBattleInfo;
struct MP2C_SyncPowerUpGenerate;

class GameManager : public Singleton<GameManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Managers;
    using GameState = ::GameState;
    static constexpr int maxPlayers = 6; // the gameplay canvas has bars for six

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void Setup(); // called once, when the game scene has been loaded

    // Pause. Both do nothing online.
    void Pause();
    void Unpause();

    // Events for whatever displays the match, mostly menus. RaiseAndWait raises one of them, and waits until
    // everything that its listeners want to display first is over.
    MatchEvents events;
    Sequence RaiseAndWait(const Event<Interludes&>& moment);

    // Controllers.
    bool DoesPlayerHaveValidJoystick(InputPlayer* inputPlayer) const;
    bool GetButtonDownAllPlayers(std::string_view actionName) const;
    float GetAxisAllPlayers(std::string_view actionName) const;

    // Whether this client is the host, which simulates the bots online. IsControlHost is also true offline.
    bool IsHost() const;
    bool IsControlHost() const;
    bool GetOpenPowerSelect() const;

    // Replay recording. The first two do nothing unless the option `recordReplays` is on.
    void PauseRecording(float delay);
    void UnPauseRecording();
    void PauseAndBakeRecording();

    // The stages of a match. StartMatch leads to the play of the first round, EndRound to its scores. The
    // scores menu then loads and starts the next round.
    Sequence StartMatch(bool rematch, const std::vector<Entrant>& entrants); // a rematch keeps the players
    Sequence LoadNextRound();
    Sequence PrepareRound();
    void StartRound(bool rematch);
    Sequence StartRoundSequence(bool rematch);
    // Waits a moment, then ends the round if at most one player or team is left, or in any case with `Force`.
    Sequence CheckPlayersLeftStanding(bool Force);
    void CheckGameSettle(); // called when the server has ended the round
    void EndRound(bool transitionWipe);
    Sequence DisplayRoundScores(bool transitionWipe);
    Sequence EndMatch(); // shows the celebration, then ends the last round
    Sequence JumpToLevel(int levelID);
    Sequence SkipToNextLevel();
    void ExitMatch();
    void CleanUpRound();

    // Players.
    void CreatePlayer(const Entrant& entrant);
    Sequence SpawnPlayer(Ref<Player> player);
    Sequence WaitInOpening(float gameSeconds);
    void RespawnPlayer(Player& candidate, float delay);
    void PutBackInPlay(Player& player, Vec3 place);
    void ShowMarkers(bool isShown); // shows the team markers, or hides them, all names and emoji
    bool IsInputPlayerAlreadyAssigned(const InputPlayer& inputPlayer) const;
    PlayerAI* FindAvailableAI() const;
    Sequence TakeOverAI(Ref<PlayerAI> bot, int inputPlayerID);
    Player* getPlayer(int64_t userId) const;
    Player& getMyPlayer() const; // this device's first player; call it only during a match
    void CleanUpPlayers();
    void CleanUpDiscs();
    void CleanUpExplosives();
    void CleanUpFires();
    void CleanUpSlimes();
    void CleanUpPowerups();

    // Whether the two are opponents. An actor that isn't a player is an opponent of every player.
    bool AreOpponents(const Actor* actor1, const Actor* actor2) const;
    bool AreOpponents(const Actor& actor1, const Actor& actor2) const
    {
        return AreOpponents(&actor1, &actor2);
    }
    bool AreOpponents(const Actor& actor, const Disc& disc) const;
    bool AreOpponents(const Actor& actor, const Projectile& projectile) const;
    // Compares players and discs, which it recognises by their tags. False for anything else.
    bool AreOpponents(const GameObject& object1, const GameObject& object2) const;
    int OpponentsLeftStandingNow(); // counts players, or teams in a team match; also sets lastPlayerStanding
    bool AreDangersPresentForPlayer(const Player& player) const;
    bool AreAnyObstaclesMoving() const;

    // Called for each death, which may end the round or the match. `player` is the killer.
    void AddPlayerKill(Player& player, bool killerWasOpponent);
    void AddPlayerSuicide(Player& candidate);
    void AddPlayerDeath();

    // Loads the templates of all characters and of everything else in a match. Calls `callback` once.
    Sequence loadCharacters(WebCallBack callback);

    // Golden disc and king of the hill.
    void UpdateGoldenDiscScore(Player& player, float playerScore, bool isHoldingGoldenDisc);
    void AddGoldenDiscPoint(Player& winningPlayer);
    Sequence EndGoldenDiscRound(Ref<Player> winningPlayer);
    void SpawnGoldenDisc(float delay); // cancels an earlier call that still waits
    Sequence SpawnGoldenDiscAfterDelay(float delay);
    void ServerSpawnGoldenDisc(int discId, Vec3 point, Player& sender);
    bool IsGoldenDiscInPlay() const; // held by a player, flying or on the floor
    void AddKingOfTheHillCrown(int team);
    void EndKingOfTheHillRound() {}

    // State.
    static bool IsPlaying() { return Instance().gameState == GameState::Playing; } // during a round
    static bool IsInPlay(); // also true while a round begins or a winner celebrates
    GameState gameState = GameState::Menu;
    GameState lastState = GameState::Menu; // before the pause
    bool testMode = false;                 // set by developers on the scene object
    bool abortLoading = false;
    bool canPlatformSaveGifs = false;
    int Test_MapId = -1; // index of a level to play instead of the chosen one; -1: none
    float roundTimer = 0.0f;
    float matchTimer = 0.0f;
    bool suddenDeathStarted = false;
    int spawnPointOffset = 0;
    int characterID = 0; // index of the character chosen last in the online lobby

    // The players of the match, and the objects of the round.
    std::vector<Ref<Player>> players;
    Ref<Player> lastPlayerStanding;
    PoolVector<Ref<Disc>> activeDiscs; // all discs that no player holds
    PoolVector<Ref<GameObject>> activeExplosives, activeFires, activeSlimes;
    PoolVector<Ref<GameObject>> spawnedPowerups, preparedPowerups; // the latter: inactive, made in advance
    Ref<Powerup> activePowerup;

    // Golden disc and king of the hill.
    float goldenGoalScore = 0.0f;
    Ref<Player> lastGoldenPlayer;
    int GoldenDiscTimes = 0;     // number of golden discs spawned in this match
    std::array<int, 3> crowns{}; // by team

    // The gameplay canvas and its bars. A player's bars have the same index as the player in `players`.
    Ref<GameObject> UIGameplay;
    std::vector<Ref<PowerupBar>> powerupBars;
    std::vector<Ref<HintBar>> hintBars;
    std::vector<Ref<AlertBar>> alertBars;
    Ref<UICircleWipe> transitionCircleWipe, victoryCircleWipe;
    Ref<Canvas> levelNumberCanvas;
    Ref<GameObject> FilterObj;
    Ref<GIFRecorder> gifRecorder;
    Color goldenDiscColor{1.0f, 0.8f, 0.2f};

    // Templates for objects in a match, loaded by loadCharacters.
    TemplateRef playerTemplate, discTemplate, javelinTemplate, powerupTemplate, discTrailTemplate;
    TemplateRef explosionTemplate, explosionFreezeTemplate, explosionFireTemplate;
    TemplateRef VFXRico, impactLine, impactLineMini, UIPowerupCanvasTemplate, UIOffscreenPointer;
    Ref<::VFXRico> newVFXRico; // the one spawned last

    SequenceHandle playersLeftStandingRoutine, pauseRecordingRoutine, spawnGoldenDiscRoutine;

    FIELDS(GameManager, testMode, UIGameplay, transitionCircleWipe, victoryCircleWipe, levelNumberCanvas,
           FilterObj, goldenDiscColor)

    GameManager();
    ~GameManager() override;

private:
    bool isRoundOpen = false; // from PrepareRound until EndRound

    // Set-up and each frame.
    Sequence DelayedStart();
    void CreatePools();
    void RunDevelopersKeys();
    void RunSuddenDeath();
    void ListenForPlayers();
    Sequence PauseRecordingLater(float delay);

    // Stages of a match.
    void CreatePlayers(const std::vector<Entrant>& entrants);
    void ResetPlayers();
    bool IsLoadingAborted();
    void PlacePlayers();
    void PlacePlayer(Player& player, GameObject* spawnPoint);
    void DecideWhoIsHitFirst();
    Sequence SpawnPlayers();
    double openingWaitEnds = 0.0; // game time at which the opening's last wait was due to end
    Sequence WaitForOthers();
    Sequence SyncRoundStart();
    void CloseVictoryWipe(Player* winner, float alpha);
    void StartRoundEndCheck(bool force);
    void RewardLastStanding();
    void CountLastStanding();

    // Messages from the server. Listens only while there are players.
    void Listen();
    void SyncGamerState(const Actor_SyncGameState_Ntt& message);
    void SyncBattleInfo(const MP2C_Actor_SyncBattleInfo& message);
    void SyncPowerUpGenerate(const MP2C_SyncPowerUpGenerate& message);
    void SwitchHost(const MP2C_Actor_SwitchHost& message);
    void FinalActionStart();
    void GuideSwitchOpen();

    // Players.
    Sequence RespawnPlayerAfterDelay(Ref<Player> player, float delay);
    void ShowPowerupBar(PowerupBar& bar, Player& player, Vec3 place, bool addShield);
    static void RecycleAll(PoolVector<Ref<GameObject>>& objects);

    // Deaths.
    void PlayStingIfDecided();
    void RestartRoundEndCheck();
    void MakeStatuesReact();

    // The golden disc.
    Disc* PlaceGoldenDisc(Vec3 point, std::optional<int> discId);
    Vec3 AnySpawnPoint() const;
    void ReplaceMissingGoldenDisc();
    float goldenDiscMissingFor = 0.0f; // seconds without a golden disc in the arena
};
