// A problem that one client has during the match: it is killed, hangs, sleeps in the background or leaves.
#pragma once

#include "protocol/ServerEnums.h"
#include "tools/online/OnlineOptions.h"
#include "tools/online/SharedMemory.h"

class Trouble {
public:
    // The seed selects the client, the problem and the phase of the match.
    explicit Trouble(const OnlineOptions& options);

    // Starts the problem when its phase has come. `phase` is the latest one that the client knows of.
    void Update(double now, ServerGameState phase);
    // Returns what happens to the client now. Returns each event only once.
    SharedMemory::Event NextEvent(double now);

    // Whether the client is killed or leaving the match.
    bool IsLeaving(double now) const;
    // Whether the client's connection is closed by now.
    bool IsGone(double now) const;
    // Whether the client runs no frames at the moment.
    bool IsAway(double now) const;
    // Whether the client is away, or may still show an old state after that.
    bool IsCatchingUp(double now) const;

    // Returns a description for the tool's output; none if the problem hasn't begun.
    Value Text() const;

    size_t client = 0; // index of the client that has the problem

private:
    enum class Kind { None, Killed, Hangs, Sleeps, Leaves };

    bool HasBegun(double now) const { return begin && now > *begin; }

    Kind kind = Kind::None;
    ServerGameState startPhase = ServerGameState::None; // None: any phase
    double earliest = 0.0, delay = 0.0; // seconds; the delay counts from the start of the phase
    std::optional<double> begin;
    bool hasHadEvent = false, hasWoken = false;
};
