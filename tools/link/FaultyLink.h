// Simulates a bad mobile connection: a proxy between a client and its server that delays the data, and can
// stall or close the connection after a given number of bytes.
#pragma once

#include "engine/data/Fields.h"
#include "engine/data/Random.h"
#include "protocol/Network.h"

#include <deque>

struct LinkFaults {
    float delay = 0, jitter = 0; // seconds each way; for each piece a random part of the jitter is added
    int64_t stallAfter = -1;     // bytes (sum of both ways) after which nothing passes any more; -1: never
    int64_t cutAfter = -1;       // bytes after which the connection is closed; -1: never
    int seed = 1;

    FIELDS(LinkFaults, delay, jitter, stallAfter, cutAfter, seed)
};

class FaultyLink {
public:
    // Listens on `port` (0: any free one) and forwards all connections to `target`.
    FaultyLink(Network& network, int port, std::string target, LinkFaults faults);
    ~FaultyLink();

    int port = 0; // the one that it listens on; 0 if that failed
    LinkFaults faults;

    // Forwards the data whose delay is over. `now` is in seconds.
    void Update(double now);

private:
    class End;
    struct Piece {
        double until;
        std::shared_ptr<End> to;
        std::string bytes;
    };

    void Pass(End& from, std::string_view bytes);

    Network& network;
    std::string target;
    Random random;
    double now = 0;
    std::vector<std::weak_ptr<End>> ends;
    std::deque<Piece> pieces;
};
