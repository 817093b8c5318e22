// The command-line options of ./dev online.
#pragma once

#include "app/MatchRunner.h"

struct OnlineOptions {
    int clients = 2, matches = 1, seed = 1;
    int friends = 1; // players at each client; all but the first play only while their client is the host
    GameMode mode = GameMode::death;
    float delay = 100.0f, jitter = 40.0f; // ms each way between a client and the server
    float held = 0.0f;                    // percentage of packets that are held up
    float heldSeconds = 0.5f;             // how long they are held up
    float maxSeconds = 3600.0f;           // after which a match is given up
    float leaveAfter = 0.0f;              // seconds until the first client is killed; 0: never
    float slow = 60.0f;                   // frames per second of one client; the others have 60
    int slowClient = 0;                   // number of that client; 0 is the host at first
    bool trouble = false;    // a client is killed, leaves, hangs or sleeps for a while, depending on the seed
    std::string ignore;      // kind of message that the last client ignores; empty: none
    int part = 1, parts = 1; // with --ignore all: tries only this part of the kinds, from 1 to `parts`

    FIELDS(OnlineOptions, clients, matches, seed, friends, mode, delay, jitter, held, heldSeconds, maxSeconds,
           leaveAfter, slow, slowClient, trouble, ignore, part, parts)
};
