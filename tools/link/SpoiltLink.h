// A line as phones have it: it stands between a client and its server, delays what passes, and stalls or cuts
// the connection at any byte.
#pragma once

#include "engine/data/Fields.h"
#include "engine/data/Random.h"
#include "protocol/Network.h"

#include <deque>

struct Spoils {
    float delay = 0, jitter = 0; // seconds each way; the jitter comes on top, anew for each piece
    int64_t stallAfter = -1;     // bytes both ways, from where on nothing passes any more; -1: never
    int64_t cutAfter = -1;       // ... from where on the connection is gone
    int seed = 1;

    FIELDS(Spoils, delay, jitter, stallAfter, cutAfter, seed)
};

class SpoiltLink {
public:
    // Everybody who connects to this port of ours, 0 for any free one, talks to `target`.
    SpoiltLink(Network& network, int port, std::string target, Spoils spoils);
    ~SpoiltLink();

    int port = 0; // 0: it can't be had
    Spoils spoils;

    // Lets pass what has waited long enough.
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
