// Levels that put themselves together: a whole arena of six chunks, or one chunk within an authored level.
#pragma once

#include "arena/Level.h"
#include "engine/object/Template.h"

class LevelProcedural : public Level {
public:
    void Init(int spawnOffset) override;
    void GenerateNewLevel();
    void DisableHazard(GameObject& hazard); // its plain floor stays
    void EnableHazard(GameObject& hazard);

    std::vector<TemplateRef>
        chunkPrefabs;          // at least six, 14 units square, their origin in the top left corner
    Ref<GameObject> arena;     // holds the chunks
    Ref<GameObject> nextChunk; // the one placed last
    std::vector<Ref<GameObject>> hazards, ices;

    FIELDS_AFTER(Level, LevelProcedural, chunkPrefabs, arena)
};

class LevelRandomChunk : public Component {
public:
    enum class ChunkRotation { None, BottomLeft, TopLeft, TopRight, BottomRight };

    void OnStart() override;

    Ref<GameObject> placeholder;
    ChunkRotation chunkRotation = ChunkRotation::None; // none: any quarter turn

    FIELDS(LevelRandomChunk, placeholder, chunkRotation)
};
ENUM_NAMES(LevelRandomChunk::ChunkRotation, None, BottomLeft, TopLeft, TopRight, BottomRight)
