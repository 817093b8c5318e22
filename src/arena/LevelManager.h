// The arena's one manager: which levels a match plays, the level that is loaded, and every question about a
// place in it.
//
// By topic: LevelManager.cpp (set-up and each frame), LevelPlaylist.cpp, LevelLoading.cpp, LevelProbes.cpp
// (bounds, pits, respawn points), LevelPowerups.cpp (pace, place and kind of pickups), LevelBoundary.cpp (the
// boundary and its shrinking), LevelPaths.cpp (the bots' path graphs).
#pragma once

#include "arena/LevelAsset.h"
#include "engine/animation/Easing.h"
#include "engine/navigation/GridPaths.h"
#include "engine/object/Singleton.h"
#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "protocol/PowerupType.h"
#include "services/WebResult.h"

class Hill;
class Level;
class LevelBoundaryLine;
class Particles;
class Player;
class Powerup;

class LevelManager : public Singleton<LevelManager> {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Managers;

    void OnCreated() override;
    void OnFrame() override;

    // The playlist of a match.
    void BuildMatchPlaylist(bool rematch);
    static void ShufflePlaylist(std::vector<const LevelAsset*>& list);
    static void MoveItemInPlaylist(std::vector<const LevelAsset*>& list, int oldIndex, int newIndex);
    void InsertLevelNextInPlaylist(const LevelAsset& asset);
    const LevelAsset* GetLevelAssetByIndex(int index) const; // none for 0
    int GetCurrentLevelIndex() const;                        // -1: none is loaded

    // The level of a round: loaded, then made ready, then set in motion.
    Sequence LoadNewLevel();
    Sequence InitNewLevel(int spawnPointOffset);
    void StartMovingObjects();
    void UnloadCurrentLevel(); // goes on after the call
    Sequence UnloadCurrentLevelAsync();

    // Bounds.
    bool IsInBounds(Vec2 point) const; // true without a level
    bool IsCloseToBoundaryEdge(Vec2 point) const;
    Vec3 ClampPositionInBounds(Vec3 pos, Vec2 padding) const;
    Vec2 GetRandomPointInLevelBounds(bool force) const; // `force`: the same on every client
    static std::array<Vec2, 4> GetBoxCorners(Vec3 worldPos, Vec3 eulerAngles, Vec2 size);
    static Vec2 GetBoxCenterFromCorners(Vec2 minCorner, Vec2 maxCorner)
    {
        return (minCorner + maxCorner) * 0.5f;
    }

    // Pits, for a round body: how many of nine points on it have no floor, walls counted as well where the
    // centre has none.
    int HazardContactPoints(Vec2 position, float radius, bool includeObstacles) const;
    bool IsPositionOverHazard(Vec2 position, float radius) const; // nothing holds it
    bool IsPositionTouchingHazard(Vec2 position, float radius, int minContactPoints) const;
    bool IsPointOnHazard(Vec2 point) const;
    bool CanFireSpawnAt(Vec2 point) const;
    bool CanIceSpawnAt(Vec2 point) const;
    bool IsPositionOffCliff(Vec2 pos) const; // what falls there drops through clouds, not into water

    // Where fighters return.
    Vec3 FindRandomPlayerRespawnPoint() const; // far from everybody
    Vec3 FindNearestRespawnPoint(Vec3 pos) const;

    // The tutorial level opens once all humans have learnt, or after a while.
    bool HaveAllHumansCompletedTutorial() const;
    void OnTutorialSwitchFlipped();
    void OnTutorialSwitchFlippedOpen();

    // Pickups.
    void BuildPossiblePowerups();
    void StartSpawningPowerups();
    double GetRandomisedTimeOfLastPowerupSpawnAttempt() const;
    void AttemptToSpawnPowerup(bool force); // `force`: the server orders it
    bool FindSuitablePowerupSpawnPoint(Vec2& point);
    bool IsSpawnPointClear(Vec2 point) const;
    PowerupType SelectRandomPower(Player* player, Powerup* collectedPowerup);
    bool IsShrinkingBoundsPowerupAllowed(const Powerup* collectedPowerup) const;
    void CyclePossiblePowerups(PowerupType power); // the latest kinds rest for a while

    // The shrinking boundary. Its owner gets the credit for deaths outside.
    // `ago`: on another client, so many seconds.
    void StartShrinkingLevelBoundary(Vec3 targetPos, bool showMarker, Player* boundaryOwner,
                                     float ago = 0.0f);
    void StopShrinkingLevelBoundary();

    // The bots' path graphs: graph 0 is the still floor, each moving floor has its own. A mask is a set of
    // graphs.
    bool FindSuitableDiscSpawnPoint(Vec3& point) const;
    void LoadPathfindingGraph();
    void SetOutOfBoundsTags();
    void TagAreaAsOutOfBounds(Vec3 worldPosition, Vec2 extents, Quat rotation);
    void RescanGraphArea(const Box2D& bounds, bool forceAIsToRecreatePaths);
    void RescanLocalGraphArea(const Box2D& bounds, int graphMask);
    void RecreatePaths();
    int GetBestGraphForTarget(Vec3 point, Vec3 targetPosition); // 0: no graph near the point

    std::string currentScene; // empty: no level
    Ref<Level> level;
    std::vector<LevelAsset> levelAssets; // the place in it is a level's number
    bool nextLevelLoaded = true;
    std::vector<const LevelAsset*> matchPlaylist;
    int matchIndex = 0; // the next level; in local play also the count of rounds

    // The boundary.
    Ref<BoxCollider> levelBoundary;
    Ref<LevelBoundaryLine> levelBoundaryLine;
    Ref<Particles> shrinkingBoundsMarker;
    bool isLevelBoundaryShrinking = false;
    Ref<Player> levelBoundaryOwner;
    Curve shrinkCurve;
    Vec2 levelBoundaryStartSize{0.0f}, levelBoundaryShrunkSize{0.0f};
    std::array<Vec2, 4> levelBoundaryStartCorners{}, levelBoundaryShrunkCorners{};
    float levelBoundaryShrinkTimer = 0.0f;
    std::optional<double> shrinkIsDueAt; // by the rules, in real time: the word of it may come late
    static constexpr float levelBoundaryShrinkSpeed = 7.0f; // units of width a second
    float levelBoundaryShrinkDuration = 6.0f;
    static constexpr float levelBoundaryShrunkWidth = 10.0f;

    // Paths.
    bool recreatePathsNextOpportunity = false;
    KeptVector<GridNode> teleportalNodeLinks; // cells with links of their own
    int numEnemies = 0;                       // that are no players

    // What lies underfoot.
    LayerMask floorLayers, extinguishingLayers;
    mutable std::array<Vec2, 9> hazardCollisionPoints{}; // of the last probe

    // Pickups.
    std::vector<PowerupType> powerupProbabilities;
    KeptVector<PowerupType> possiblePowerups, usefulPowerups;
    KeptVector<PowerupType> removedPowerups; // resting, oldest first
    TemplateRef powerupPrefab;
    LayerMask powerupSpawnAvoidLayersClose, powerupSpawnAvoidLayersFar; // 3 and 8 units away
    float powerupSpawnDelay = 0.0f;
    int maxSpawnedPowerups = 1;
    int lastMatchIndexBeforePowerupsSpawn = 3;
    int powerupsCollectedSoFar = 0;
    int powerupsSpawnedThisRound = 0;
    int powerupSpawnAttemptsThisRound = 0;
    float powerupsCollectedThreshold = 0.0f;
    double timeOfLastPowerupSpawnAttempt = 0.0;
    Vec2 powerupSpawnPoint{0.0f};

    std::vector<TemplateRef> levelChunks; // of which levels put themselves together
    TemplateRef theHillPrefab;
    Ref<Hill> theHill;
    float mUseTime = 0.0f; // real seconds on this level

    FIELDS(LevelManager, levelAssets, levelBoundary, levelBoundaryLine, shrinkingBoundsMarker, shrinkCurve,
           numEnemies, floorLayers, extinguishingLayers, powerupPrefab, powerupSpawnAvoidLayersClose,
           powerupSpawnAvoidLayersFar, levelChunks, theHillPrefab)

    LevelManager();

private:
    void loadLevelOK(WebResult result, const WebAnswer& answer);
    void InstantiateLevel(const Template& content);
    bool IsPlayable(const LevelAsset& asset) const;
    void OrderDeathMatchPlaylist(bool rematch);
    void MoveForcedLevelsToFront();
    const LevelAsset* ChooseLevel();
    void SetPowerupPace();
    void PreparePowerups();
    void PlaceStartingDiscs();
    void ResetBoundary();
    void RunTutorialClock();
    void ConnectTeleportalPaths();
    void RecreatePathsWhenDue();
    bool HasPowerToGive() const; // no: pickups may only shrink the boundary, which shrinks already
    void RunPowerupClock();
    void RunShrink();
    void PlaceShrinkingBoundary(BoxCollider& boundary);
    void RedrawBoundary();
    bool HasBots() const;
};
