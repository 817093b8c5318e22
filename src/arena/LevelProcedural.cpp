#include "arena/LevelProcedural.h"

#include "arena/LevelManager.h"
#include "core/Chance.h"
#include "core/GameManager.h"
#include "core/Tags.h"
#include "online/ServerConfig.h"

COMPONENT(LevelProcedural)
COMPONENT(LevelRandomChunk)

namespace {

constexpr Vec2 chunkCentre{7.0f, -7.0f}; // relative to its origin
constexpr int seedOfLayout = 6, seedOfChunks = 1000;

} // namespace

void LevelProcedural::Init(int spawnOffset)
{
    Level::Init(spawnOffset);
    GenerateNewLevel();
    World::Current().RunStarts();
    CollectParts();
}

void LevelProcedural::GenerateNewLevel()
{
    if (chunkPrefabs.size() < 6) {
        Log::Error("{0} has {1} chunkPrefabs, but needs at least 6", gameObject().Name(),
                   chunkPrefabs.size());
        return;
    }
    // All clients of a match must build the same level.
    ServerConfig::ins.SeedOnline(seedOfLayout);
    Random::Synced().Shuffle(chunkPrefabs);
    for (int i = 0; i < 6; ++i) {
        const Template* chunk = chunkPrefabs[size_t(i)];
        float angle = -90.0f * float(Random::Synced().Range(0, 3));
        Vec2 corner(-21.0f + 14.0f * float(i % 3), i < 3 ? 14.0f : 0.0f);
        if (!chunk)
            continue;
        Vec2 place = corner + chunkCentre - Rotated(chunkCentre, angle);
        nextChunk = chunk->Make(&gameObject(), ToVec3(place), TurnZ(angle));
        nextChunk->SetPosition(ToVec3(place));
        nextChunk->SetRotation(TurnZ(angle));
        if (arena)
            nextChunk->SetParent(arena);
        // No player starts in the middle column.
        if (GameObject* spawn = i % 3 == 1 ? nextChunk->Find("SpawnPoint") : nullptr)
            spawn->DestroyNow();
    }

    World& world = World::Current();
    hazards.clear();
    ices.clear();
    for (GameObject* hazard : world.FindAllWithTag(Tags::Hazard))
        hazards.emplace_back(hazard);
    for (GameObject* ice : world.FindAllWithTag(Tags::Ice))
        ices.emplace_back(ice);
    for (auto* list : {&hazards, &ices}) {
        for (GameObject* hazard : *list) {
            if (Chance::PercentageTrue(50.0f))
                DisableHazard(*hazard);
            else
                EnableHazard(*hazard);
        }
    }

    playerSpawnPoints.clear();
    for (GameObject* point : world.FindAllWithTag(Tags::SpawnPoint))
        playerSpawnPoints.emplace_back(point);
    if (GameManager::Instance().players.size() > 2)
        Random::Synced().Shuffle(playerSpawnPoints);
    gameObject().SetRotation(gameObject().Rotation() * TurnZ(45.0f));
}

void LevelProcedural::DisableHazard(GameObject& hazard)
{
    GameObject* floor = hazard.Find("Floor");
    if (!floor) {
        Log::Info("ALERT: Hazard had no child floor tile!");
        return;
    }
    GameObject* parent = hazard.Parent();
    floor->SetParent(parent ? parent->Parent() : nullptr);
    hazard.SetActive(false);
}

void LevelProcedural::EnableHazard(GameObject& hazard)
{
    if (GameObject* floor = hazard.Find("Floor"))
        floor->SetActive(false);
    else
        Log::Info("ALERT: Hazard had no child floor tile!");
}

void LevelRandomChunk::OnStart()
{
    if (placeholder)
        placeholder->SetActive(false);
    auto& chunks = LevelManager::Instance().levelChunks;
    if (chunks.empty())
        return;
    ServerConfig::ins.SeedOnline(seedOfChunks + gameObject().SiblingIndex());
    if (const Template* chunk = chunks[size_t(Random::Synced().Range(0, int(chunks.size())))])
        chunk->Make(&gameObject());

    int quarters = 0;
    switch (chunkRotation) {
    case ChunkRotation::None:
        quarters = Random::Synced().Range(0, 4);
        break;
    case ChunkRotation::BottomLeft:
        quarters = 0;
        break;
    case ChunkRotation::TopLeft:
        quarters = 1;
        break;
    case ChunkRotation::TopRight:
        quarters = 2;
        break;
    case ChunkRotation::BottomRight:
        quarters = 3;
        break;
    }
    gameObject().SetRotation(gameObject().Rotation() * TurnZ(-90.0f * float(quarters)));
}
