// What one client and the tool share: memory that both see. The tool lets the client play a frame, passes on
// what it says, and looks at its arena.
#pragma once

#include "engine/Common.h"

#include <semaphore.h>

constexpr int Places = 6;

// The arena as a client shows it. Fighters stand at their room's places.
struct Glimpse {
    struct Fighter {
        bool isThere, isDead, isOwn, isSpawning;
        float x, y;
        int discs, powerups, total; // total: of his score row
        int deaths, killer;         // in this round; place of who did the last one
        bool isFrozen, isOnFire;
        int golden; // GoldenDiscState
    };
    int round;      // 1 is the first
    int state;      // GameState
    int phase;      // ServerGameState that it last heard of
    bool isSettled; // the server counts the round no more
    bool isOver;
    int winner; // place, or team; -1 while there is none
    char level[64];
    std::array<Fighter, Places> fighters;
};

struct Seat {
    static constexpr size_t Room = 1 << 20;
    enum class Event { None, Sleeps, Wakes, Leaves }; // Sleeps: the app goes to the background

    sem_t play, played;
    bool isLast;   // the client ends
    Event event;   // befalls it in this frame
    int64_t key;   // to the gate
    double passed; // real seconds since its last frame
    size_t sizeIn, sizeOut;
    char bytesIn[Room], bytesOut[Room];
    Glimpse glimpse;
};

// Plays one match in this process, as the seat says. Never returns.
struct ClientPlan {
    int mode;
    int seed;
    int number; // of this client
};
[[noreturn]] void PlayAsClient(Seat& seat, const ClientPlan& plan);
