// The memory that the tool shares with the process of one client. The tool lets the client play some frames,
// passes on its messages, and compares what its arena shows. Several frames are played at once, since waiting
// for each other takes longer than playing, but never more than the shortest time that a message takes.
#pragma once

#include "engine/data/Fields.h"
#include "protocol/GameMode.h"
#include "protocol/PowerupType.h"

#include <semaphore.h>

constexpr int Places = 6;

// The arena as one client shows it. A fighter's index is its place: its player's index in the online room.
struct Snapshot {
    enum class Act { Dash, Swing, Aim, Throw, Fall, Jump };
    static constexpr int Acts = 6;

    struct Fighter {
        bool isThere, isDead, isOwn, isSpawning;
        float x, y;
        int discs, powerups, total; // total: score of its row
        int deaths, killer;         // deaths in this round; place of the last killer, -1: nobody
        bool isFrozen, isOnFire, isShielded, isDisguised, isFalling, isHidden;
        bool isOpen;                 // can be hit: not dashing, swinging, shielded or invulnerable
        int golden;                  // GoldenDiscState, but No instead of IsDropped
        int cut, pierced;            // places of the opponents that its swing and its discs touch, as bits
        std::array<int, Acts> begun; // how often each act has begun in the whole match
        char awards[256];            // names of its awards; empty before the match is over
    };
    // Anything else in the arena that clients must show alike.
    struct Thing {
        enum class Kind { Disc, GoldenDisc, Powerup, Block, Tile, Scenery, Boundary };
        Kind kind;
        int name;   // the same on all clients; for a disc, its owner's place
        int number; // distinguishes things with the same name on this client
        float x, y;
    };

    int round;      // 1 is the first
    int state;      // GameState
    int phase;      // the last ServerGameState that it received
    bool isSettled; // it has received the server's message that the round is over
    bool isOver;
    int winner; // place, or team; -1 while there is none
    int best;   // place of the best player on the last screen
    char title[64];
    char level[64];
    std::array<Fighter, Places> fighters;
    int focus; // place of the fighter on whom the circle wipe closes after the round; -1: nobody; -2: not yet
    std::array<int, Places> points; // on the scores between rounds, by place or team; -1: none
    int goldenDiscs;                // number of them, held by fighters or in the arena
    size_t thingCount;
    std::array<Thing, 256> things;

    std::span<const Thing> Things() const { return {things.data(), thingCount}; }
};
ENUM_NAMES(Snapshot::Act, Dash, Swing, Aim, Throw, Fall, Jump)
ENUM_NAMES(Snapshot::Thing::Kind, Disc, GoldenDisc, Powerup, Block, Tile, Scenery, Boundary)

struct SharedMemory {
    static constexpr size_t Capacity = 1 << 20;       // bytes of messages in a frame, each way
    static constexpr int MostFrames = 4;              // frames that can be played at once
    enum class Event { None, Sleeps, Wakes, Leaves }; // Sleeps: the app goes into the background

    struct Frame {
        double seconds; // since the client's last frame; 0: it has none now, and still shows that one
        size_t sizeIn, sizeOut;
        char bytesIn[Capacity], bytesOut[Capacity];
        Snapshot snapshot;

        std::string_view Sent() const { return {bytesOut, sizeOut}; }
    };

    sem_t play, played;
    int tool;         // process id of the tool
    bool mustExit;    // the client ends instead of playing more frames
    Event event;      // happens to the client in the next frame
    int64_t loginKey; // for the client's login at the gate
    int count;        // number of frames to play
    Frame frames[MostFrames];

    const Snapshot& Latest() const { return frames[std::max(count, 1) - 1].snapshot; }
};

struct ClientPlan {
    GameMode mode;
    int seed;
    int number;         // of this client, from 0
    int friends;        // number of players at this client
    std::string ignore; // kind of message that it ignores, see IgnoredMessage.h; empty: none
    PowerupType power;  // given to all fighters
};
// Plays one match in this process, driven by the tool through `memory`. Returns when the tool says so or has
// ended.
void PlayAsClient(SharedMemory& memory, const ClientPlan& plan);
