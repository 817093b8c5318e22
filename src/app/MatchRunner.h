// Plays whole matches without a person, starting in the lobby. The caller controls the clock. Used by tests,
// by tools such as ./dev simulate, and by the app on a machine without a display.
#pragma once

#include "app/GameRun.h"
#include "protocol/BotDifficulty.h"
#include "protocol/GameMode.h"

class GameManager;
class UIMenuBase;
struct MatchSettings;

struct MatchPlan {
    // Who presses "continue" at the scores: the runner at once, the runner after a moment, or the player.
    enum class Menus { hurried, shown, manual };

    int seed = 1; // for all random generators
    GameMode mode = GameMode::death;
    int fighters = 4;
    bool hasHuman = false; // the first fighter is controlled by touches
    Menus menus = Menus::hurried;
    std::optional<BotDifficulty> difficulty;   // empty: a different one for each bot
    std::string level;                         // for all rounds; empty: the normal playlist
    bool includeTutorial = true;               // begin on the tutorial level
    std::function<void(MatchSettings&)> rules; // changes the default rules
};

// The result of a match.
struct MatchReport {
    int rounds = 0;
    std::vector<std::string> levels;                // one for each round
    std::vector<float> roundSeconds;                // of play in each round, in game time
    std::optional<int> winner;                      // row in the scores; empty unless exactly one has won
    std::vector<BotDifficulty> difficulties;        // by fighter
    std::vector<std::pair<int, int>> scores;        // total score by row
    std::vector<std::pair<std::string, int>> kills; // by kind of attack
    int deaths = 0;
    int ownFalls = 0; // deaths in pits without an opponent's help
    double gameSeconds = 0.0;
    float stuck = 0.0f;   // longest time that a living fighter stood still, in seconds
    float outside = 0.0f; // longest time that a living fighter was out of bounds, in seconds
    int notANumber = 0;   // number of positions that were NaN
    int objects = 0;      // left over after the match, without those in pools
    int sequences = 0;    // still running after the match
    int pooled = 0;       // copies that weren't returned to their pool
    int allocations = 0;  // memory allocations in a step of play (median)
};

class MatchRunner : public GameRun {
public:
    explicit MatchRunner(const GameSetup& setup = {});

    void Begin(const MatchPlan& plan);
    // Whether the match was left, or the runner could leave it now, since the match's last screen is open.
    bool IsOver() const { return isOver; }
    void Frame(double seconds = 1.0 / 60.0);
    void Quit();  // returns to the lobby; the next match can begin at once
    void Leave(); // calls Quit, waits until everything is cleaned up, and completes the report

    // Plays a whole match and leaves it. A match that lasts longer than `maxGameSeconds` ends without a
    // winner.
    MatchReport Play(const MatchPlan& plan, double maxGameSeconds = 3600.0);

    GameManager& Game() const;
    static int CountObjects(); // in the current world, without those that wait in pools

    MatchReport report;
    std::function<void()> onScores; // called after each round
    // Returns the number of memory allocations so far. Set by programs that count them.
    static inline uint64_t (*countAllocations)() = nullptr;

private:
    struct FighterTrack {
        Vec2 place{0.0f};
        float still = 0.0f, outside = 0.0f; // seconds
        bool isFrozen = false;
        float iceTimer = 0.0f;
    };

    void RunUntil(const std::function<bool()>& condition);
    void ApplyPlan(const MatchPlan& plan);
    void FillLobby(const MatchPlan& plan);
    void PressContinue(UIMenuBase* current);
    void TrackFighters();
    void RecordScores();

    bool isOver = true;
    MatchPlan::Menus menus = MatchPlan::Menus::hurried;
    float untilPressed = 0.0f;
    double startedAt = 0.0;
    std::array<FighterTrack, 6> tracks;
    uint64_t allocationsBefore = 0;
    std::vector<int> allocationsOfSteps;
};
