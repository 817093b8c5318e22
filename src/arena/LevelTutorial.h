// The tutorial level. Each player starts in a separate booth, which the code calls a pod.
#pragma once

#include "arena/Level.h"

class LevelTutorial : public Level {
public:
    void Init(int spawnPointOffset) override;

    std::vector<Ref<GameObject>> playerSpawnPods; // each has a child named "PlayerSpawn"

    FIELDS_AFTER(Level, LevelTutorial, playerSpawnPods)
};
