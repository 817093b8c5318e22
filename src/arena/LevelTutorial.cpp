#include "arena/LevelTutorial.h"

#include "core/GameManager.h"

COMPONENT(LevelTutorial)

void LevelTutorial::Init(int spawnPointOffset)
{
    int players = int(GameManager::Instance().players.size());
    for (int i = 0; i < int(playerSpawnPods.size()); ++i) {
        GameObject* pod = playerSpawnPods[size_t(i)];
        if (!pod)
            continue;
        // One or two players get pods that aren't next to each other.
        bool isUsed =
            players < 3 ? (i - spawnPointOffset) % 2 == 0 && i - spawnPointOffset <= players : i < players;
        if (!isUsed)
            pod->SetActive(false);
        else if (GameObject* spawn = pod->Find("PlayerSpawn"))
            playerSpawnPoints.emplace_back(spawn);
    }
    Level::Init(spawnPointOffset);
}
