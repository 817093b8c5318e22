// The root of a level: its bounds, spawn points, markers, light and dangers. Made afresh for every round.
//
// What a level does over time (day and night, storms, falling apart) stands in LevelAtmosphere.cpp.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/physics/Physics.h"
#include "fighters/DisguiseType.h"
#include "fighters/FacialExpression.h"

class CameraMagnet;
class FallingFloor;
class FoliagePatch;
class GoldenDiscPosition;
class InteractiveObstacle;
class MovingFloor;
class MovingObstacle;
class PowerupPosition;
class Switch;
class Teleportal;

class Level : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

    virtual void Init(int spawnPointOffset); // once a round, when all that it holds has started

    void UpdateObstacles(); // some of them moved or broke
    DisguiseType GetNearestDisguse(Vec3 pos, float maxRadius) const;
    void MakeStatuesReactToKill();
    PowerupPosition* getPowerupPositionFromId(int index) const;
    GoldenDiscPosition* getGoldenDiscPositionFromId(int index) const;

    void SetAmbientLight();
    void SetAmbientDark();
    Sequence LightningStrike();
    void LightningOn(float duration);
    void LightningOff();

    bool destroyDiscsOOB = false;
    Ref<BoxCollider> box;                 // the bounds; its own collider unless the template says otherwise
    bool allowPlayersOutOfBounds = false; // until the boundary shrinks

    // In the order in which players get them; all that are tagged so, unless the template lists them.
    std::vector<Ref<GameObject>> playerSpawnPoints, discSpawnPoints;
    std::vector<Ref<GoldenDiscPosition>> goldenDiscPositionPoints;
    std::vector<Ref<PowerupPosition>> powerupPositionPoints;

    // Light.
    Ref<GameObject> lightingRigDay, lightingRigNight;
    Color fogColor, globalTintColorLight;
    Color globalTintColorDark{0.592f, 0.909f, 1.0f};
    Color globalTintColorFlash{0.8f, 1.0f, 1.0f};

    // What it holds, in tree order.
    std::vector<Ref<BoxCollider>> allMeshes;
    std::vector<Vec3> allCorners; // of its obstacles
    std::vector<Ref<Switch>> allSwitches;
    std::vector<Ref<MovingObstacle>> allMovingObstacles;
    std::vector<Ref<MovingFloor>> allMovingFloors;
    std::vector<Ref<Teleportal>> allTeleportals;
    std::vector<Ref<FallingFloor>> allFallingFloors;
    std::vector<Ref<FoliagePatch>> allFoliagePatches;
    std::vector<Ref<FallingFloor>> fallingFloorPlaylist; // the last falls first
    std::vector<Ref<InteractiveObstacle>> allInteractiveObstacles;
    std::vector<Ref<CameraMagnet>> allCameraMagnets;

    bool isTutorialLevel = false;
    bool isFallingApart = false;
    float fallingApartTimer = 0.0f;
    int fallingApartSteps = 0;         // of the round that it has lived
    float fallingApartDuration = 0.5f; // between two tiles
    bool isCloudLevel = false;         // no water below
    bool isDarkLevel = false;          // may be played at night
    float stormTimer = 0.0f;
    std::array<float, 2> stormDurations{2.0f, 4.0f};
    std::array<float, 2> lightningDuration{0.032f, 0.166f};

    Color dustColor{0.412f, 0.4f, 0.365f};
    Color waterColor{0.289f, 0.908f, 0.984f};
    Color movingPlatformColor{0.688f, 0.598f, 0.461f};
    std::vector<DisguiseType> availableDisguiseTypes;
    std::string ambientSound = "event:/atmos/mountains";
    SoundInstance ambientSoundInstance;

    FIELDS(Level, destroyDiscsOOB, box, allowPlayersOutOfBounds, playerSpawnPoints, discSpawnPoints,
           lightingRigDay, lightingRigNight, fogColor, globalTintColorLight, globalTintColorDark,
           globalTintColorFlash, isTutorialLevel, isFallingApart, fallingApartDuration, isCloudLevel,
           isDarkLevel, stormDurations, lightningDuration, dustColor, waterColor, movingPlatformColor,
           availableDisguiseTypes, ambientSound)

protected:
    void CollectParts();

private:
    void ShuffleSpawnPoints();
    void PrepareFallingApart();
    void PrepareLight();
    void LeaveLight();
    void RunFallingApart();
    void RunStorm();
};

// Markers for what the server places.
class PowerupPosition : public Component {
public:
    int id = 0;
    FIELDS(PowerupPosition, id)
};
class GoldenDiscPosition : public Component {
public:
    int id = 0;
    FIELDS(GoldenDiscPosition, id)
};
