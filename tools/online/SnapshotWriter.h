// Writes into a Snapshot what this client shows at the moment.
#pragma once

#include "tools/online/SharedMemory.h"

class SnapshotWriter {
public:
    void Write(Snapshot& snapshot);

private:
    void WriteFighters(Snapshot& snapshot);
    void WriteThings(Snapshot& snapshot);
    void WriteScores(Snapshot& snapshot);
    void WriteRoundEnd(Snapshot& snapshot);

    struct ActState {
        std::array<bool, Snapshot::Acts> now{};
        std::array<int, Snapshot::Acts> begun{};
        int throws = 0;
        bool isLunging = false;
    };
    std::array<ActState, Places> actStates;
    int focus = -2;
};
