// Randomly generated levels: LevelProcedural builds a whole arena from six chunks, LevelRandomChunk adds one
// chunk to a designed level.
#pragma once

#include "arena/Level.h"
#include "engine/object/Template.h"

class LevelProcedural : public Level {
public:
    void Init(int spawnOffset) override;
    void GenerateNewLevel();
    void DisableHazard(GameObject& hazard); // leaves only its floor tile
    void EnableHazard(GameObject& hazard);

    // The templates of the chunks, at least six. Each chunk is 14 by 14 units, with its origin in the top
    // left corner.
    std::vector<TemplateRef> chunkPrefabs;
    Ref<GameObject> arena;     // parent of the chunks
    Ref<GameObject> nextChunk; // the chunk placed last
    std::vector<Ref<GameObject>> hazards, ices;

    FIELDS_AFTER(Level, LevelProcedural, chunkPrefabs, arena)
};

class LevelRandomChunk : public Component {
public:
    enum class ChunkRotation { None, BottomLeft, TopLeft, TopRight, BottomRight };

    void OnStart() override;

    Ref<GameObject> placeholder;
    ChunkRotation chunkRotation = ChunkRotation::None; // None: a random multiple of 90 degrees

    FIELDS(LevelRandomChunk, placeholder, chunkRotation)
};
ENUM_NAMES(LevelRandomChunk::ChunkRotation, None, BottomLeft, TopLeft, TopRight, BottomRight)
