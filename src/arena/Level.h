// The root of a level, with its bounds, spawn points, markers, light and hazards. Created anew for every
// round.
//
// What changes over time (day and night, storms, falling apart) is in LevelAtmosphere.cpp.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/physics/Physics.h"
#include "fighters/DisguiseType.h"
#include "fighters/FacialExpression.h"

class CameraMagnet;
class FallingFloor;
class FoliagePatch;
class GoldenDiscPosition;
class GoldenTotem;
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

    virtual void Init(int spawnPointOffset); // called once per round, after all its parts have started

    void UpdateObstacles(); // call it after obstacles have moved or broken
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
    Ref<BoxCollider> box;                 // bounds; by default the collider on this object
    bool allowPlayersOutOfBounds = false; // until the boundary starts to shrink

    // Spawn points for players and discs, in the order in which they are used. Unless content lists them,
    // they are found by the tag SpawnPoint and the name "DiscSpawnPoint".
    std::vector<Ref<GameObject>> playerSpawnPoints, discSpawnPoints;
    std::vector<Ref<GoldenDiscPosition>> goldenDiscPositionPoints;
    std::vector<Ref<PowerupPosition>> powerupPositionPoints;

    // Light.
    Ref<GameObject> lightingRigDay, lightingRigNight;
    Color fogColor, globalTintColorLight;
    Color globalTintColorDark{0.592f, 0.909f, 1.0f};
    Color globalTintColorFlash{0.8f, 1.0f, 1.0f};

    // The parts of the level, in the order of the object tree.
    std::vector<Ref<BoxCollider>> allMeshes;
    std::vector<Vec3> allCorners; // corners of its obstacles, for explosions
    std::vector<Ref<Switch>> allSwitches;
    std::vector<Ref<MovingObstacle>> allMovingObstacles;
    std::vector<Ref<MovingFloor>> allMovingFloors;
    std::vector<Ref<Teleportal>> allTeleportals;
    std::vector<Ref<FallingFloor>> allFallingFloors;
    std::vector<Ref<FoliagePatch>> allFoliagePatches;
    std::vector<Ref<FallingFloor>> fallingFloorPlaylist; // the last one falls first
    std::vector<Ref<InteractiveObstacle>> allInteractiveObstacles;
    std::vector<Ref<CameraMagnet>> allCameraMagnets;
    Ref<GoldenTotem> goldenTotem; // null in most levels

    bool isTutorialLevel = false;
    bool isFallingApart = false;
    float fallingApartTimer = 0.0f;
    int fallingApartSteps = 0;         // number of steps that RunFallingApart has simulated
    float fallingApartDuration = 0.5f; // seconds between two tiles
    bool isCloudLevel = false;         // clouds below the level instead of water
    bool isDarkLevel = false;          // can be played at night; after Init: is played at night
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
    void RestoreDaylight();
    void RunFallingApart();
    void RunStorm();
};

// Positions for powerups and the golden disc in online matches.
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
