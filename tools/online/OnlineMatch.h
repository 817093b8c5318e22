// Plays one online match between several clients and a real server, and compares what the clients show. All
// of them run on a simulated clock.
#pragma once

#include "engine/data/StoredFiles.h"
#include "tools/online/Comparison.h"
#include "tools/online/Hits.h"
#include "tools/online/RemoteClient.h"
#include "tools/online/Trouble.h"

class Server;

class OnlineMatch {
public:
    explicit OnlineMatch(const OnlineOptions& options);

    // Plays the match and returns its result, one line of the tool's output.
    Value Play();

private:
    using Clients = std::vector<std::unique_ptr<RemoteClient>>;

    static Clients StartClients(const OnlineOptions& options);
    void LogIn(Server& server);
    void PlayFrames(Server& server);
    void UpdateTrouble();
    void RunClients(std::span<const double> times, const std::vector<RemoteClient*>& running);
    void PassMessages(Server& server, size_t frame, double time, const std::vector<RemoteClient*>& running);
    void CompareClients(size_t frame, double time, const SharedMemory* away);
    // With the option `ignore`: whether the comparison has noticed that a client ignores messages.
    bool IsIgnoringNoticed() const;
    Value Result() const;

    const OnlineOptions& options;
    Clients clients; // started before everything else, since a new process copies what exists already
    const StoredFiles::TemporaryFolder folder; // the server's data
    Comparison comparison;
    Hits swings, throws;
    Trouble trouble;
    Random random;
    std::vector<const SharedMemory*> compared; // of the clients that take part in the comparison
    std::vector<const Snapshot*> snapshots;    // the latest of each of them
    double now = 0.0;
    bool isOver = false;                  // all clients show the final screen
    bool hasLeft = false, isGone = false; // about the client that has trouble
};
