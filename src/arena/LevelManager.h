// Manages the levels of a match: the playlist, loading and unloading, the boundary, powerups and the bots'
// path graphs. Also answers questions about positions in the current level.
//
// By topic: LevelManager.cpp (set-up and frame update), LevelPlaylist.cpp, LevelLoading.cpp, LevelProbes.cpp
// (bounds, pits, respawn points), LevelPowerups.cpp (when and where powerups appear, and which),
// LevelBoundary.cpp (the boundary and its shrinking), LevelPaths.cpp (the bots' path graphs).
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
    const LevelAsset* GetLevelAssetByIndex(int index) const; // null for 0 and unknown numbers
    int GetCurrentLevelIndex() const;                        // -1 if none is loaded

    // The level of a round. Call LoadNewLevel, then InitNewLevel, then StartMovingObjects.
    Sequence LoadNewLevel();
    Sequence InitNewLevel(int spawnPointOffset);
    void StartMovingObjects();
    void UnloadCurrentLevel(); // returns at once; unloading takes some frames
    Sequence UnloadCurrentLevelAsync();

    // Bounds.
    bool IsInBounds(Vec2 point) const; // true without a level
    bool IsCloseToBoundaryEdge(Vec2 point) const;
    Vec3 ClampPositionInBounds(Vec3 pos, Vec2 padding) const;
    Vec2 GetRandomPointInLevelBounds(bool force) const; // `force`: the same point on all clients
    static std::array<Vec2, 4> GetBoxCorners(Vec3 worldPos, Vec3 eulerAngles, Vec2 size);
    static Vec2 GetBoxCenterFromCorners(Vec2 minCorner, Vec2 maxCorner)
    {
        return (minCorner + maxCorner) * 0.5f;
    }

    // Pits. HazardContactPoints checks nine points of a circle and returns how many have no floor. If the
    // centre has none and `includeObstacles` is set, points on obstacles count as well.
    int HazardContactPoints(Vec2 position, float radius, bool includeObstacles) const;
    bool IsPositionOverHazard(Vec2 position, float radius) const; // at least nine contact points
    // Whether there are more contact points than `minContactPoints`.
    bool IsPositionTouchingHazard(Vec2 position, float radius, int minContactPoints) const;
    bool IsPointOnHazard(Vec2 point) const;
    bool CanFireSpawnAt(Vec2 point) const;
    bool CanIceSpawnAt(Vec2 point) const;
    bool IsPositionOffCliff(Vec2 pos) const; // whether there are clouds below instead of water

    // Respawn points.
    Vec3 FindRandomPlayerRespawnPoint() const; // as far as possible from living players
    Vec3 FindNearestRespawnPoint(Vec3 pos) const;

    // The tutorial level opens when all human players have flipped their lever, or after some time.
    bool HaveAllHumansCompletedTutorial() const;
    void OnTutorialSwitchFlipped();
    void OnTutorialSwitchFlippedOpen();

    // Powerups.
    void BuildPossiblePowerups();
    void StartSpawningPowerups();
    double GetRandomisedTimeOfLastPowerupSpawnAttempt() const;
    void AttemptToSpawnPowerup(bool force); // `force`: requested by the server
    bool FindSuitablePowerupSpawnPoint(Vec2& point);
    bool IsSpawnPointClear(Vec2 point) const;
    PowerupType SelectRandomPower(Player* player, Powerup* collectedPowerup);
    bool IsShrinkingBoundsPowerupAllowed(const Powerup* collectedPowerup) const;
    void CyclePossiblePowerups(PowerupType power); // excludes `power` for a while

    // The shrinking boundary. `boundaryOwner` gets the kill credit for deaths outside. `secondsAgo` is how
    // many seconds earlier the shrinking has begun on the client that caused it.
    void StartShrinkingLevelBoundary(Vec3 targetPos, bool showMarker, Player* boundaryOwner,
                                     float secondsAgo = 0.0f);
    void StopShrinkingLevelBoundary();

    // The bots' path graphs: graph 0 covers the static floor, and each moving floor has its own. A mask has
    // one bit per graph.
    bool FindSuitableDiscSpawnPoint(Vec3& point) const;
    void LoadPathfindingGraph();
    void SetOutOfBoundsTags();
    void TagAreaAsOutOfBounds(Vec3 worldPosition, Vec2 extents, Quat rotation);
    void RescanGraphArea(const Box2D& bounds, bool forceAIsToRecreatePaths);
    void RescanLocalGraphArea(const Box2D& bounds, int graphMask);
    void RecreatePaths();
    int GetBestGraphForTarget(Vec3 point, Vec3 targetPosition); // returns a mask; 0: none near `point`

    std::string currentScene; // empty if no level is loaded
    Ref<Level> level;
    std::vector<LevelAsset> levelAssets; // a level's number is its index in this list
    bool nextLevelLoaded = true;
    std::vector<const LevelAsset*> matchPlaylist;
    int matchIndex = 0; // index of the next level in matchPlaylist, which wraps around; stays 0 online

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
    // Real time at which the shrinking was due on all clients; the server's message may arrive later.
    std::optional<double> shrinkIsDueAt;
    static constexpr float levelBoundaryShrinkSpeed = 7.0f; // units of width per second
    float levelBoundaryShrinkDuration = 6.0f;
    static constexpr float levelBoundaryShrunkWidth = 10.0f;

    // Paths.
    bool recreatePathsNextOpportunity = false;
    PoolVector<GridNode> teleportalNodeLinks; // cells linked by ConnectTeleportalPaths
    int numEnemies = 0;                       // opponents that aren't players

    // Floors and hazards.
    LayerMask floorLayers, extinguishingLayers;
    mutable std::array<Vec2, 9> hazardCollisionPoints{}; // points of the last HazardContactPoints call

    // Powerups.
    std::vector<PowerupType> powerupProbabilities;
    PoolVector<PowerupType> possiblePowerups, usefulPowerups;
    PoolVector<PowerupType> removedPowerups; // excluded for a while, oldest first
    TemplateRef powerupPrefab;
    LayerMask powerupSpawnAvoidLayersClose, powerupSpawnAvoidLayersFar; // kept clear within 3 and 8 units
    float powerupSpawnDelay = 0.0f;
    int maxSpawnedPowerups = 1;
    int lastMatchIndexBeforePowerupsSpawn = 3;
    int powerupsCollectedSoFar = 0;
    int powerupsSpawnedThisRound = 0;
    int powerupSpawnAttemptsThisRound = 0;
    float powerupsCollectedThreshold = 0.0f;
    double timeOfLastPowerupSpawnAttempt = 0.0;
    Vec2 powerupSpawnPoint{0.0f};

    std::vector<TemplateRef> levelChunks; // LevelRandomChunk chooses from these
    TemplateRef theHillPrefab;
    Ref<Hill> theHill;
    float mUseTime = 0.0f; // real seconds played on this level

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
    // False if powerups could only contain ShrinkingBounds, which isn't possible at the moment.
    bool IsAnyPowerupAllowed() const;
    void RunPowerupClock();
    void RunShrink();
    void PlaceShrinkingBoundary(BoxCollider& boundary);
    void RedrawBoundary();
    bool HasBots() const;
};
