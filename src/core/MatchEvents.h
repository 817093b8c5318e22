// The events of a match, in the order in which they happen. Menus listen to them to show the match, which
// also runs without listeners.
#pragma once

#include "engine/object/Event.h"
#include "engine/time/Sequence.h"

class InputPlayer;

// Listeners add sequences to this list. The match waits until all of them have finished.
using Interludes = PoolVector<Sequence>;

struct MatchEvents {
    Event<> gameReady;                     // the game is set up; not raised if there is a start-up scene
    Event<> matchBegins;                   // the players exist, and all scores are 0
    Event<> matchFails;                    // no level could be loaded
    Event<Interludes&> othersStillLoading; // online: other clients are still loading after a second
    Event<> arenaReady;                    // the level and its players are in place
    Event<Interludes&> roundOpens;         // all players have appeared
    Event<Interludes&> instructionsNeeded; // a player may not know the controls yet
    Event<Interludes&> playBegins;         // players can fight, and the first lesson may begin
    Event<int> lessonStepReached;          // the lesson has reached this step
    Event<bool> attackHintNeeded;          // whether to point out the attack button, at the tutorial's lever
    Event<> lessonEnds;                    // the first lesson must end now, even if it is unfinished
    Event<> leverFlipped;                  // this device's first player or a timeout has flipped a lever
    Event<InputPlayer&> pauseRequested;    // this player has pressed pause during a match
    Event<> roundDecided;                  // one player or team is left, or somebody has won
    Event<> roundEnds;
    Event<> scoresCounted;
    Event<> showcaseEnds; // a demo match between bots is over
};
