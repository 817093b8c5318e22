// Plays whole matches with nobody watching: a game that begins in the lobby, on a clock that whoever runs it
// drives. The match runner, the film and the tests build their matches with it.
#pragma once

#include "app/GameRun.h"
#include "protocol/BotDifficulty.h"

class GameManager;
class UIMenuBase;
struct MatchSettings;

struct MatchPlan {
    enum class Mode { death, team, golden };
    // Who presses on from the scores: the runner at once, the runner at a person's pace, or the player.
    enum class Menus { hurried, shown, left };

    int seed = 1; // of every generator
    Mode mode = Mode::death;
    int fighters = 4;
    bool hasHuman = false; // the first fighter, by touch
    Menus menus = Menus::hurried;
    std::optional<BotDifficulty> difficulty;   // none: each bot another
    std::string level;                         // one for all rounds; empty: the normal playlist
    bool includeTutorial = true;               // begin on the tutorial level
    std::function<void(MatchSettings&)> rules; // changes the usual ones
};
ENUM_NAMES(MatchPlan::Mode, death, team, golden)

// What a match came to.
struct MatchReport {
    int rounds = 0;
    std::vector<std::string> levels;                // of each round
    std::vector<float> roundSeconds;                // of play, in game time
    std::optional<int> winner;                      // the row: a player or a team
    std::vector<BotDifficulty> difficulties;        // by fighter
    std::vector<std::pair<int, int>> scores;        // by row
    std::vector<std::pair<std::string, int>> kills; // by kind
    int deaths = 0;
    int ownFalls = 0; // of them, into pits where nobody had sent them
    double gameSeconds = 0.0;
    float stuck = 0.0f;   // the longest that a living fighter stood still in play
    float outside = 0.0f; // ... or was out of bounds
    int notANumber = 0;   // places that were NaN
    int objects = 0;      // alive after the match was left, those that wait in pools apart
    int sequences = 0;
    int pooled = 0;      // copies that did not come back to their pool
    int allocations = 0; // in a step of play; the median
};

class MatchRunner : public GameRun {
public:
    explicit MatchRunner(const GameSetup& setup = {});

    void Begin(const MatchPlan& plan);
    bool IsOver() const { return isOver; } // the match's end is on screen
    void Frame(double seconds = 1.0 / 60.0);
    void Quit();  // back to the lobby; the next match may begin at once
    void Leave(); // the same, and waits until all is cleaned up; completes the report

    // Begins, plays and leaves. A match that lasts longer than this in game time is left without a winner.
    MatchReport Play(const MatchPlan& plan, double maxGameSeconds = 3600.0);

    GameManager& Game() const;
    static int CountObjects(); // in the current world, those that wait in pools apart

    MatchReport report;
    std::function<void()> onScores;                         // after each round
    static inline uint64_t (*countAllocations)() = nullptr; // so far; for programs that count them

private:
    struct Stay {
        Vec2 place{0.0f};
        float still = 0.0f, outside = 0.0f; // seconds
        bool isFrozen = false;
        float iceTimer = 0.0f;
    };

    void RunUntil(const std::function<bool()>& condition);
    void ApplyPlan(const MatchPlan& plan);
    void FillLobby(const MatchPlan& plan);
    void PressOn(UIMenuBase* current);
    void Watch();
    void NoteScores();

    bool isOver = true;
    MatchPlan::Menus menus = MatchPlan::Menus::hurried;
    float untilPressed = 0.0f;
    double startedAt = 0.0;
    std::array<Stay, 6> stays;
    uint64_t allocationsBefore = 0;
    std::vector<int> allocationsOfSteps;
};
