// What one client and the tool share: memory that both see. The tool lets the client play, passes on
// what it says, and looks at its arena. Several frames at once, as long as nothing can arrive meanwhile that
// isn't under way already: to wait for each other takes longer than to play.
#pragma once

#include "engine/data/Fields.h"
#include "protocol/PowerupType.h"

#include <semaphore.h>

constexpr int Places = 6;

// The arena as a client shows it. Fighters stand at their room's places.
struct Glimpse {
    enum class Act { Dash, Swing, Aim, Throw, Fall, Jump };
    static constexpr int Acts = 6;

    struct Fighter {
        bool isThere, isDead, isOwn, isSpawning;
        float x, y;
        int discs, powerups, total; // total: of his score row
        int deaths, killer;         // in this round; place of whoever did the last one
        bool isFrozen, isOnFire, isShielded, isDisguised, isFalling, isHidden;
        bool isOpen;                 // to a blow: he neither dashes nor swings, and nothing shields him
        int golden;                  // GoldenDiscState; who has let go of the disc has it no more
        int cut, pierced;            // places of those whom his swing and his discs touch, as bits
        std::array<int, Acts> begun; // how often he has done what, in the whole match
        char praise[256];            // after the match
    };
    // What lies, stands or moves in the arena.
    struct Thing {
        enum class Kind { Disc, GoldenDisc, Powerup, Block, Tile, Scenery, Boundary };
        Kind kind;
        int name;   // the same on all clients; of a disc: its owner's place
        int number; // tells it from others of this name, on this client
        float x, y;
    };

    int round;      // 1 is the first
    int state;      // GameState
    int phase;      // ServerGameState that it last heard of
    bool isSettled; // the server counts the round no more
    bool isOver;
    int winner; // place, or team; -1 while there is none
    int best;   // whom the last screen crowns: his place
    char title[64];
    char level[64];
    std::array<Fighter, Places> fighters;
    int focus;                      // onto whom the round's end closes: his place; -1: nobody; -2: not yet
    std::array<int, Places> points; // that the scores between rounds show, by place or team; -1: none
    int goldenDiscs;                // that somebody holds, or that are anywhere else
    size_t thingCount;
    std::array<Thing, 256> things;

    std::span<const Thing> Things() const { return {things.data(), thingCount}; }
};
ENUM_NAMES(Glimpse::Act, Dash, Swing, Aim, Throw, Fall, Jump)
ENUM_NAMES(Glimpse::Thing::Kind, Disc, GoldenDisc, Powerup, Block, Tile, Scenery, Boundary)

struct Seat {
    static constexpr size_t Room = 1 << 20;
    static constexpr int Most = 4;                    // frames at once
    enum class Event { None, Sleeps, Wakes, Leaves }; // Sleeps: the app goes to the background

    struct Frame {
        double passed; // real seconds since the last one
        size_t sizeIn, sizeOut;
        char bytesIn[Room], bytesOut[Room];
        Glimpse glimpse;

        std::string_view Said() const { return {bytesOut, sizeOut}; }
    };

    sem_t play, played;
    int tool;    // its process
    bool isLast; // the client ends
    Event event; // befalls it now
    int64_t key; // to the gate
    int count;   // of frames to play
    Frame frames[Most];

    const Glimpse& Latest() const { return frames[std::max(count, 1) - 1].glimpse; }
};

struct ClientPlan {
    int mode;
    int seed;
    int number;         // of this client
    int friends;        // who play on it, the first included
    std::string ignore; // a kind of message that it doesn't hear: see Deafness.h
    PowerupType power;  // that all fighters have
};
// Plays one match in this process, as the seat says, until the match is over or the tool is gone.
void PlayAsClient(Seat& seat, const ClientPlan& plan);
