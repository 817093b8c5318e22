// The match director. It owns a match while it runs: the players and what they leave in the arena, the game's
// state, the chain of rounds, the scores, and the roster of characters and hats. It alone says who is whose
// opponent.
//
// By topic: GameManager.cpp (set-up, each frame, pause, controllers), GameManagerStart.cpp (from a match's
// start into the play of a round), GameManagerEnd.cpp (from there to the scores, the match's end and out),
// GameManagerPlayers.cpp (creation, spawning, who stands), GameManagerScores.cpp, GameManagerAwards.cpp,
// GameManagerRoster.cpp, GameManagerHats.cpp, GameManagerGolden.cpp.
#pragma once

#include "core/CharacterType.h"
#include "core/GameState.h"
#include "core/HatType.h"
#include "core/MatchScore.h"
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
struct Hat;
struct MatchAward;
struct Pad;
struct UILobbyPlayer;

class GameManager : public Singleton<GameManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Managers;
    using GameState = ::GameState;
    static constexpr int maxPlayers = 6; // as many as there are bars

    void OnCreated() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisabled() override;
    void Setup(); // once, when the game scene is there

    // Pause; neither does anything online.
    void Pause();
    void Unpause();

    // Controllers.
    void ResetInputPlayers();
    void OnControllerConnected(const Pad& pad, InputPlayer& inputPlayer);
    void OnControllerDisconnected(const Pad& pad, InputPlayer& inputPlayer);
    bool DoesPlayerHaveValidJoystick(InputPlayer* inputPlayer) const;
    bool GetButtonDownAllPlayers(std::string_view actionName) const;
    float GetAxisAllPlayers(std::string_view actionName) const;
    void OnGameOverlayActivated();
    void OnGameOverlayClosed();

    // Online: the host runs the bots. In local play everybody is control host.
    bool IsHost() const;
    bool IsControlHost() const;
    bool GetOpenPowerSelect() const;

    // Replay capture; only with the option `recordReplays`, but for the last.
    void PauseRecording(float delay);
    void UnPauseRecording();
    void PauseAndBakeRecording();

    // The chain of a match. Each sequence runs on to the next step by itself.
    Sequence StartMatch(bool rematch);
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
    void ResetGame(); // back to the start menu, also while a level loads
    void CompleteResetGame();
    void ExitMatch();
    void CleanUpRound();

    // Players.
    void CreatePlayer(UILobbyPlayer& lobbyPlayer);
    Sequence SpawnPlayer(Ref<Player> player);
    void RespawnPlayer(Player& candidate, float delay);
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

    // Scores. A row belongs to a team in a team match, else to a player.
    void InitMatchScores();
    int GetRowID(const Player& player) const;
    MatchScore& GetMatchScore(int rowID); // of the match's rows; a missing one is made
    void AddPlayerKill(Player& player, bool killerWasOpponent);
    void AddPlayerSuicide(Player& candidate);
    void AddPlayerDeath();
    bool PlayerJustWonDeathMatch(const Player& player);
    bool PlayerCouldWinDeathMatchThisRound(const Player& player);
    bool AnotherPlayerCouldWinDeathMatchThisRound(const Player& player);
    void PreventNegativeScores();
    void RemoveLosingMatchWinners();
    void UpdateMatchScoreTotals();
    void GiveEveryoneARank();
    void GiveRoundEndRank(bool isTeam);
    bool IsLeadingPlayer(const Player& player);
    int PointsLeftToWin(const Player& candidate);
    bool IsALosingPlayer(const Player& candidate, int pointDifference);
    std::vector<GameObject*> GetLosingPlayers(int pointDifference);
    GameObject* GetPlayerWithMostPowerups(bool livingPlayersOnly) const;
    GameObject* GetPlayerWithLeastPowerups(bool livingPlayersOnly) const;
    bool IsMatchWinner(int rowID) const;

    // Awards, at a match's end.
    void GiveAwardsToPlayers();
    void GiveAwardFor(const MatchAward& award, std::string_view awardCondition, bool highestScore,
                      float minimumScore, float winningMargin, bool zeroIsNotAllowed = false);
    void GiveEveryoneAwardsFor(const MatchAward& award, std::string_view awardCondition, bool highestScore,
                               float minimumScore);
    void GiveAwardsForTotalKills(float minimumScore, float winningMargin);
    void GiveEveryoneThrowAccuracyAwards(float minRatio, float maxRatio);
    void GiveSpecialAwardFor(const MatchAward& award);
    void GiveEveryonePacifistAwards();
    void GiveEveryoneConsolationAwards();
    void GiveCloseSecondAward();

    // The roster. A character's place in the load list is its number in the lobby and on the wire.
    void InitLoadCharactersOK();
    Sequence loadCharacters(WebCallBack callback); // and the templates of play; answers once
    void LoadCharacterFromIndex(int index);
    const Template* GetCharacterTemplate(CharacterType type) const;
    const Template* GetCharacterTemplateFromIndex(int index) const;
    static int getCharacterIndex(CharacterType type); // 0 for one that can't be played
    static std::span<const CharacterType> characterLoadTypes();
    static std::string_view CharacterName(CharacterType type);                 // a term
    static const std::array<std::array<Color, 3>, maxPlayers> characterColors; // by slot, then by team

    // Hats and unlocks.
    const Hat* GetHat(HatType targetHatType) const;
    bool CanCharacterWearHat(CharacterType characterType, HatType hatType) const;
    bool IsHatUnlockedForCharacter(CharacterType characterType, HatType hatType) const;
    int NumHatsUnlockedForCharacter(CharacterType characterType) const;
    HatType GetNextUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const;
    HatType GetPreviousUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const;
    HatType GetLastUnlockedHatForCharacter(CharacterType characterType) const;
    int GetUnlockedHatIndex(CharacterType characterType, HatType targetHat) const;
    float GetRatioOfHatsUnlockedForCharacter(CharacterType characterType) const;
    HatType GetRandomLockedHatForCharacter(CharacterType characterType) const;
    void UnlockHatForCharacter(CharacterType characterType, HatType hatType, bool saveData);
    bool UnlockHat(); // one more, at a match's end
    bool IsCharacterUnlocked(CharacterType type) const;
    bool UnlockCharacter(bool elementOfChance);
    bool AreAnyCharactersLeftToUnlock() const;
    CharacterType GetRandomLockedCharacter() const { return CharacterType::None; }
    void ClearNextItemsToUnlock();

    // The golden disc, and the hill.
    void UpdateGoldenDiscScore(Player& player, float playerScore, bool isHoldingGoldenDisc);
    void AddGoldenDiscPoint(Player& winningPlayer);
    Sequence EndGoldenDiscRound(Ref<Player> winningPlayer);
    void SpawnGoldenDisc(float delay); // replaces a request that still waits
    Sequence SpawnGoldenDiscAfterDelay(float delay);
    void ServerSpawnGoldenDisc(int discId, Vec3 point);
    void AddKingOfTheHillCrown(int team);
    void EndKingOfTheHillRound() {}

    // State.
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
    std::vector<Ref<Disc>> activeDiscs; // out of a hand
    std::vector<Ref<GameObject>> activeExplosives, activeFires, activeSlimes;
    std::vector<Ref<GameObject>> spawnedPowerups;
    Ref<Powerup> activePowerup;

    // Scores.
    std::vector<std::pair<int, MatchScore>> matchScores; // by row, in the order of their creation
    std::vector<int> matchWinners;                       // rows that have reached the goal
    int roundNumber = 0;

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
    std::vector<std::string> heads; // pictures for players' cards
    Color goldenDiscColor{1.0f, 0.8f, 0.2f};

    // Templates of play, loaded with the roster.
    std::vector<TemplateRef> characters; // by roster index; empty where one could not be loaded
    TemplateRef playerTemplate, discTemplate, javelinTemplate, powerupTemplate, discTrailTemplate;
    TemplateRef explosionTemplate, explosionFreezeTemplate, explosionFireTemplate;
    TemplateRef VFXRico, impactLine, impactLineMini, UIPowerupCanvasTemplate, UIOffscreenPointer;
    Ref<::VFXRico> newVFXRico; // the latest

    std::vector<Hat> hatLibrary;
    std::vector<std::pair<CharacterType, HatType>> nextHatsToUnlock; // shown at the match's end
    std::vector<CharacterType> nextCharactersToUnlock;

    SequenceHandle playersLeftStandingRoutine, pauseRecordingRoutine, spawnGoldenDiscRoutine;

    FIELDS(GameManager, testMode, UIGameplay, transitionCircleWipe, victoryCircleWipe, levelNumberCanvas,
           FilterObj, heads, goldenDiscColor)

    GameManager();
    ~GameManager() override;

private:
    bool isRoundOpen = false; // prepared and not yet ended

    // Set-up and each frame.
    Sequence DelayedStart();
    void CreatePools();
    bool IsInPlay() const;
    void RunDevelopersKeys();
    void RunSuddenDeath();
    void ListenForPlayers();
    void TellOfController(bool isConnected);
    Sequence PauseRecordingLater(float delay);

    // Steps of the chain.
    void CreatePlayers();
    void RenewPlayers();
    bool IsLoadingAborted();
    Sequence ResetAfterLoading();
    void PlacePlayers();
    void PlacePlayer(Player& player, GameObject* spawnPoint);
    Sequence SpawnPlayers();
    Sequence ShowInstructions();
    Sequence Teach();
    void CloseVictoryWipe(Player* winner, float alpha);
    void StartRoundEndCheck(bool force);

    // Players.
    Sequence RespawnPlayerAfterDelay(Ref<Player> player, float delay);
    void ShowPowerupBar(PowerupBar& bar, Player& player, Vec3 place, bool addShield);
    static void RecycleAll(std::vector<Ref<GameObject>>& objects);

    // Scores and awards.
    void AddPoint(int row);
    bool CountKill(Player& player, bool killerWasOpponent);
    void PlayStingForTheLast();
    void RestartRoundEndCheck();
    void MakeStatuesReact();
    void RankBy(int MatchScore::*value);
    int BestTotal();
    GameObject* FindByPowerups(bool livingPlayersOnly, int best, bool (*isBetter)(int, int)) const;
    void GiveSingleAwards();

    // Roster, hats and the golden disc.
    void TakeCharacter(size_t index, WebResult result, const WebAnswer& answer);
    std::vector<HatType> WearableHats(CharacterType characterType, HatType worn = HatType::None) const;
    std::vector<CharacterType> HatCandidates() const;
    void PlaceGoldenDisc(Vec3 point, std::optional<int> discId);
    Vec3 AnySpawnPoint() const;
};
