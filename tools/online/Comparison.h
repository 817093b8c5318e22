// Looks at the same match on all of its clients, and notes where they differ for longer than the way between
// them explains.
//
// Comparison.cpp has rounds and what comes of them, ComparisonFighters.cpp who does what and where,
// ComparisonThings.cpp all else in the arena.
#pragma once

#include "tools/online/Seat.h"

#include <deque>
#include <map>
#include <set>

class Comparison {
public:
    // Held up: what is told for a while may come all at once.
    Comparison(size_t clients, double patience, bool isHeldUp)
        : views(clients), patience(patience), isHeldUp(isHeldUp)
    {}

    void Look(double now, const std::vector<const Glimpse*>& glimpses);
    void Forget(size_t client); // who has left
    void Excuse();              // somebody misses some of the round
    void Finish(const std::vector<const Glimpse*>& glimpses);

    std::vector<std::string> disagreements; // a text for each, with round, fighter and what either side saw
    float apartAtRest = 0.0f;               // the farthest that a copy stood from a fighter at rest
    float offTrail = 0.0f;                  // ... and from where a moving one had just been
    double longestRound = 0.0;              // seconds of play: does anything wait for somebody who is gone?

private:
    using Glimpses = std::vector<const Glimpse*>;
    struct Spot {
        double since;
        float x, y;
    };
    struct Frame {
        double time;
        std::vector<Glimpse::Thing> things;
    };
    struct Shown {
        int begun = 0; // on this client
        int seen = 0, missed = 0;
        std::deque<double> due; // when the owner did what may still be under way
    };
    struct View {
        Glimpse atEnd; // of the last round
        bool isInPlay = false;
        std::array<std::array<Shown, Glimpse::Acts>, Places> acts;
    };

    void Differ(int round, size_t place, const std::string& what);
    void Say(const std::string& text, const std::string& about); // once in a round
    // Whether something has differed for so many seconds.
    bool HasLasted(const std::string& what, bool differs, double longest);

    void LookAtFighter(size_t place, const Glimpses& glimpses);
    void Measure(size_t place, size_t owner, const Glimpses& glimpses);
    void FollowActs(const Glimpses& glimpses);
    void CountActs();
    void LookAtThings(const Glimpses& glimpses);
    void FindThings(size_t here, size_t there, const Glimpses& glimpses);
    void LookAtScores(const Glimpses& glimpses);
    void EndRound();

    std::vector<View> views;
    int lastRound = 0;
    std::string lastLevel;        // which the next one doesn't play
    bool isWhole = true;          // everybody saw the round
    bool wasWhole = true;         // ... and the last one
    bool hasAlwaysWatched = true; // ... and all before
    double now = 0.0, patience, playedFor = 0.0;
    bool isHeldUp;
    std::map<std::string, double> since;         // what differs, and from when on
    std::map<std::string, int> owned;            // what its owner's client showed then
    std::set<std::string> told;                  // in this round
    std::array<std::deque<Spot>, Places> trails; // where owners have been
    std::array<Spot, Places> rests{};
    std::vector<std::deque<Frame>> lately; // discs that lay about, and blocks, client by client
    struct Apart {
        double since = 0.0;
        float least = 0.0f;
    };
    std::array<std::array<Apart, Places>, Places> aparts{}; // of each copy, client by client
};
