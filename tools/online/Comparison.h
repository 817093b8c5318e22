// Compares the same match on all of its clients, and notes differences that last longer than the delay
// between them explains.
//
// By topic: Comparison.cpp (rounds and their results), ComparisonFighters.cpp (the fighters' state, positions
// and acts), ComparisonThings.cpp (everything else in the arena).
#pragma once

#include "tools/online/SharedMemory.h"

#include <deque>
#include <map>
#include <set>

class Comparison {
public:
    // `patience` is the time in seconds that a difference may last. `isHeldUp`: packets can be held up, so
    // that messages which were sent one after another arrive together.
    Comparison(size_t clients, double patience, bool isHeldUp)
        : views(clients), patience(patience), isHeldUp(isHeldUp)
    {}

    void Update(double now, const std::vector<const Snapshot*>& snapshots);
    void RemoveClient(size_t client); // call when a client has left
    void SkipFrame();                 // call instead of Update while a client is away or catching up
    void Finish(const std::vector<const Snapshot*>& snapshots);

    std::vector<std::string> disagreements; // one text for each difference
    float apartAtRest = 0.0f;               // largest distance of a copy from its fighter at rest, in units
    float offTrail = 0.0f;                  // largest distance of a copy from its fighter's recent path
    double longestRound = 0.0;              // seconds of play; too long if the game waits for a lost client

private:
    using Snapshots = std::vector<const Snapshot*>;
    struct Position {
        double since;
        float x, y;
    };
    struct Frame {
        double time;
        std::vector<Snapshot::Thing> things;
    };
    struct Shown {
        int begun = 0; // times that the act has begun on this client
        int seen = 0, missed = 0;
        std::deque<double> due; // times of the owner's acts that haven't been seen here yet
    };
    struct View {
        Snapshot atEnd; // as the last round ended
        bool isInPlay = false;
        std::array<std::array<Shown, Snapshot::Acts>, Places> acts;
    };

    void NoteDifference(int round, size_t place, const std::string& what);
    // Notes `text`, once in a round for each `about`.
    void NoteOnce(const std::string& text, const std::string& about);
    // Whether the difference `what` has lasted for more than `longest` seconds. Call it in every frame.
    bool HasLasted(const std::string& what, bool differs, double longest);

    void CompareFighter(size_t place, const Snapshots& snapshots);
    void MeasureDistances(size_t place, size_t owner, const Snapshots& snapshots);
    void CountActs(const Snapshots& snapshots);
    void NoteMissedActs();
    void CompareThings(const Snapshots& snapshots);
    void FindThings(size_t here, size_t there, const Snapshots& snapshots);
    void CompareScores(const Snapshots& snapshots);
    void EndRound();

    std::vector<View> views;
    int lastRound = 0;
    std::string lastLevel;   // the next round must play another one
    bool isWhole = true;     // all clients have followed the whole round
    bool wasWhole = true;    // all clients have followed the whole round before this one
    bool areAllWhole = true; // all clients have followed all rounds so far
    double now = 0.0, patience, playedFor = 0.0;
    bool isHeldUp;
    std::map<std::string, double> since;             // current differences, and when each began
    std::map<std::string, int> ownersValues;         // last values on the owners' clients
    std::set<std::string> noted;                     // differences noted in this round
    std::array<std::deque<Position>, Places> trails; // recent positions of fighters on their owners' clients
    std::array<Position, Places> rests{};
    std::vector<std::deque<Frame>> recentFrames; // recent positions of dropped discs and of blocks, by client
    struct RestDistance {
        double since = 0.0;
        float least = 0.0f;
    };
    // How far each copy is from its fighter at rest, by client and place.
    std::array<std::array<RestDistance, Places>, Places> restDistances{};
};
