// Looks at the same match on all of its clients, and notes where they differ for longer than the way between
// them explains.
#pragma once

#include "tools/online/Seat.h"

#include <deque>
#include <map>
#include <set>

class Comparison {
public:
    Comparison(size_t clients, double patience) : views(clients), patience(patience) {}

    void Look(double now, const std::vector<const Glimpse*>& glimpses);
    void Forget(size_t client); // who has left
    void Excuse();              // somebody misses some of the round
    void Finish(const std::vector<const Glimpse*>& glimpses);

    std::vector<std::string> disagreements; // a text for each, with round, fighter and what either side saw
    float apartAtRest = 0.0f;               // the farthest that a copy stood from a fighter at rest
    float offTrail = 0.0f;                  // ... and from where a moving one had just been

private:
    struct Spot {
        double since;
        float x, y;
    };
    struct View {
        Glimpse atEnd; // of the last round
        bool isInPlay = false;
    };

    void Differ(int round, size_t place, const std::string& what);
    void LookAtFighter(double now, size_t place, const std::vector<const Glimpse*>& glimpses);
    void Measure(double now, size_t place, size_t owner, const std::vector<const Glimpse*>& glimpses);
    void EndRound();

    std::vector<View> views;
    bool isWhole = true; // everybody saw the round
    double patience;
    struct Difference {
        double begun;
        int own; // what the owner's client showed
    };
    std::map<std::string, Difference> since;
    std::set<std::string> told;                  // in this round
    std::array<std::deque<Spot>, Places> trails; // where owners have been
    std::array<Spot, Places> rests{};
    struct Apart {
        double since = 0.0;
        float least = 0.0f;
    };
    std::array<std::array<Apart, Places>, Places> aparts{}; // of each copy, client by client
};
