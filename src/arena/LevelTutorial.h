// The level where newcomers learn: each learner starts in a pod of its own.
#pragma once

#include "arena/Level.h"

class LevelTutorial : public Level {
public:
    void Init(int spawnPointOffset) override;

    std::vector<Ref<GameObject>> playerSpawnPods; // each with a part "PlayerSpawn"

    FIELDS_AFTER(Level, LevelTutorial, playerSpawnPods)
};
