// What a match tells whoever shows it, in the order of its course. It knows no screen: when nobody listens it
// runs on.
#pragma once

#include "engine/object/Event.h"
#include "engine/time/Sequence.h"

class InputPlayer;

// What listeners want to show first. The match rests at that moment until all of it is over.
using Interludes = std::vector<Sequence>;

struct MatchEvents {
    Event<> gameReady;                // without a start-up scene; with one, that goes on by itself
    Event<> matchBegins;              // its players are there, and nothing is counted yet
    Event<> matchFails;               // there is no level to play on
    Event<Interludes&> othersMissing; // online: they have let this one wait for a moment
    Event<> arenaReady;               // a round's
    Event<Interludes&> roundOpens;    // all stand in it
    Event<Interludes&> newcomerPlays; // he may not know the controls
    Event<Interludes&> playBegins;    // they may fight, once a lesson is over
    Event<int> lessonGoesOn;          // to this step
    Event<bool> strikeIsDue;          // the learner stands at the lever; or no longer
    Event<> lessonEnds;               // the others go on without it
    Event<> leverThrown;              // by this device's player, or by the clock when he learns
    Event<InputPlayer&> pauseWanted;  // by who fights
    Event<> isDecided;                // one contestant is left, or somebody has won
    Event<> roundEnds;
    Event<> roundCounted;
    Event<> showcaseEnds; // a match that bots played for whoever looks
};
