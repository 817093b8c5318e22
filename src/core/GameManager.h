// The match director. It owns a match while it runs: the players and what they leave in the arena, the game's
// state and the chain of rounds. It alone says who is whose opponent. What is counted stands in Scoreboard,
// who can be played in Roster.
//
// By topic: GameManager.cpp (set-up, each frame, pause, controllers), GameManagerStart.cpp (from a match's
// start into the play of a round), GameManagerEnd.cpp (from there to the scores, the match's end and out),
// GameManagerPlayers.cpp (creation, spawning, who stands), GameManagerOnline.cpp (what the server says),
// GameManagerTemplates.cpp, GameManagerGolden.cpp.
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
    static constexpr int maxPlayers = 6; // as many as there are bars

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void Setup(); // once, when the game scene is there

    // Pause; neither does anything online.
    void Pause();
    void Unpause();

    // Whoever shows the match listens. It waits for what they show at a moment, as a part of itself.
    MatchEvents events;
    Sequence Show(const Event<Interludes&>& moment);

    // Controllers.
    bool DoesPlayerHaveValidJoystick(InputPlayer* inputPlayer) const;
    bool GetButtonDownAllPlayers(std::string_view actionName) const;
    float GetAxisAllPlayers(std::string_view actionName) const;

    // Online: the host runs the bots. In local play everybody is control host.
    bool IsHost() const;
    bool IsControlHost() const;
    bool GetOpenPowerSelect() const;

    // Replay capture; only with the option `recordReplays`, but for the last.
    void PauseRecording(float delay);
    void UnPauseRecording();
    void PauseAndBakeRecording();

    // The chain of a match. Each sequence runs on to the next step by itself.
    Sequence StartMatch(bool rematch, const std::vector<Entrant>& entrants); // a rematch is for the same
    Sequence LoadNextRound();
    Sequence PrepareRound();
    void StartRound(bool rematch);
    Sequence StartRoundSequence(bool rematch);
    Sequence CheckPlayersLeftStanding(bool Force); // ends the round if at most one opponent still stands
    void CheckGameSettle();                        // the server has ended the round
    void EndRound(bool transitionWipe);
    Sequence DisplayRoundScores(bool transitionWipe);
    Sequence EndMatch(); // the celebration, then the last round's end
    Sequence JumpToLevel(int levelID);
    Sequence SkipToNextLevel();
    void ExitMatch();
    void CleanUpRound();

    // Players.
    void CreatePlayer(const Entrant& entrant);
    Sequence SpawnPlayer(Ref<Player> player);
    void RespawnPlayer(Player& candidate, float delay);
    void PutBackInPlay(Player& player, Vec3 place);
    void ShowMarkers(bool isShown); // whose fighter is whose; without them also no names and feelings
    bool IsInputPlayerAlreadyAssigned(const InputPlayer& inputPlayer) const;
    PlayerAI* FindAvailableAI() const;
    Sequence TakeOverAI(Ref<PlayerAI> bot, int inputPlayerID);
    Player* getPlayer(int64_t userId) const;
    Player& getMyPlayer() const; // this device's; only during a match
    void CleanUpPlayers();
    void CleanUpDiscs();
    void CleanUpExplosives();
    void CleanUpFires();
    void CleanUpSlimes();
    void CleanUpPowerups();

    // Who fights whom. What is no player counts as an opponent of every player.
    bool AreOpponents(const Actor* actor1, const Actor* actor2) const;
    bool AreOpponents(const Actor& actor1, const Actor& actor2) const
    {
        return AreOpponents(&actor1, &actor2);
    }
    bool AreOpponents(const Actor& actor, const Disc& disc) const;
    bool AreOpponents(const Actor& actor, const Projectile& projectile) const;
    bool AreOpponents(const GameObject& object1, const GameObject& object2) const; // by their tags
    int OpponentsLeftStandingNow(); // players, or teams; also notes the last one
    bool AreDangersPresentForPlayer(const Player& player) const;
    bool AreAnyObstaclesMoving() const;

    // Deaths: each is counted, and may decide the round or the match.
    void AddPlayerKill(Player& player, bool killerWasOpponent);
    void AddPlayerSuicide(Player& candidate);
    void AddPlayerDeath();

    // The templates of play and of all characters; answers once.
    Sequence loadCharacters(WebCallBack callback);

    // The golden disc, and the hill.
    void UpdateGoldenDiscScore(Player& player, float playerScore, bool isHoldingGoldenDisc);
    void AddGoldenDiscPoint(Player& winningPlayer);
    Sequence EndGoldenDiscRound(Ref<Player> winningPlayer);
    void SpawnGoldenDisc(float delay); // replaces a request that still waits
    Sequence SpawnGoldenDiscAfterDelay(float delay);
    void ServerSpawnGoldenDisc(int discId, Vec3 point, Player& sender);
    bool IsGoldenDiscInPlay() const; // in a hand or out of it
    void AddKingOfTheHillCrown(int team);
    void EndKingOfTheHillRound() {}

    // State.
    static bool IsPlaying() { return Instance().gameState == GameState::Playing; } // a round
    static bool IsInPlay(); // also while it begins, or the match is celebrated
    GameState gameState = GameState::Menu;
    GameState lastState = GameState::Menu; // before the pause
    bool testMode = false;                 // developers' switch, set on the scene object
    bool abortLoading = false;
    bool canPlatformSaveGifs = false;
    int Test_MapId = -1; // developers' choice of the online map
    float roundTimer = 0.0f;
    float matchTimer = 0.0f;
    bool suddenDeathStarted = false;
    int spawnPointOffset = 0;
    int characterID = 0; // chosen last in the first lobby slot

    // The match's players, and what the round left in the arena.
    std::vector<Ref<Player>> players;
    Ref<Player> lastPlayerStanding;
    KeptVector<Ref<Disc>> activeDiscs; // out of a hand
    KeptVector<Ref<GameObject>> activeExplosives, activeFires, activeSlimes;
    KeptVector<Ref<GameObject>> spawnedPowerups, powerupsToCome; // these have no life yet
    Ref<Powerup> activePowerup;

    // The golden disc, and the hill.
    float goldenGoalScore = 0.0f;
    Ref<Player> lastGoldenPlayer;
    int GoldenDiscTimes = 0;     // spawned in this match
    std::array<int, 3> crowns{}; // by team

    // The gameplay canvas; a player's bars stand at his place in `players`.
    Ref<GameObject> UIGameplay;
    std::vector<Ref<PowerupBar>> powerupBars;
    std::vector<Ref<HintBar>> hintBars;
    std::vector<Ref<AlertBar>> alertBars;
    Ref<UICircleWipe> transitionCircleWipe, victoryCircleWipe;
    Ref<Canvas> levelNumberCanvas;
    Ref<GameObject> FilterObj;
    Ref<GIFRecorder> gifRecorder;
    Color goldenDiscColor{1.0f, 0.8f, 0.2f};

    // Templates of play, loaded with the roster.
    TemplateRef playerTemplate, discTemplate, javelinTemplate, powerupTemplate, discTrailTemplate;
    TemplateRef explosionTemplate, explosionFreezeTemplate, explosionFireTemplate;
    TemplateRef VFXRico, impactLine, impactLineMini, UIPowerupCanvasTemplate, UIOffscreenPointer;
    Ref<::VFXRico> newVFXRico; // the latest

    SequenceHandle playersLeftStandingRoutine, pauseRecordingRoutine, spawnGoldenDiscRoutine;

    FIELDS(GameManager, testMode, UIGameplay, transitionCircleWipe, victoryCircleWipe, levelNumberCanvas,
           FilterObj, goldenDiscColor)

    GameManager();
    ~GameManager() override;

private:
    bool isRoundOpen = false; // prepared and not yet ended

    // Set-up and each frame.
    Sequence DelayedStart();
    void CreatePools();
    void RunDevelopersKeys();
    void RunSuddenDeath();
    void ListenForPlayers();
    Sequence PauseRecordingLater(float delay);

    // Steps of the chain.
    void CreatePlayers(const std::vector<Entrant>& entrants);
    void RenewPlayers();
    bool IsLoadingAborted();
    void PlacePlayers();
    void PlacePlayer(Player& player, GameObject* spawnPoint);
    void DecideWhoIsHitFirst();
    Sequence SpawnPlayers();
    Sequence WaitForOthers();
    Sequence LearnRoundStart();
    void CloseVictoryWipe(Player* winner, float alpha);
    void StartRoundEndCheck(bool force);
    void RewardLastStanding();
    void CountLastStanding();

    // What the server says, while there are players.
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
    static void RecycleAll(KeptVector<Ref<GameObject>>& objects);

    // Deaths.
    void PlayStingForTheLast();
    void RestartRoundEndCheck();
    void MakeStatuesReact();

    // The golden disc.
    Disc* PlaceGoldenDisc(Vec3 point, std::optional<int> discId);
    Vec3 AnySpawnPoint() const;
    void MissGoldenDisc();
    float goldenDiscMissedFor = 0.0f; // seconds
};
