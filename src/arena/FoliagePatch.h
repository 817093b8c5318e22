// A patch of grass in one mesh, which is generated when the level loads. Blades bend away from fighters who
// run past, and spring back. Only the tips' vertices change after loading.
#pragma once

#include "engine/render/Renderer.h"

class FoliagePatch : public Component {
public:
    struct FoliageCell {
        int cluster = 0;
        Vec3 center{0.0f}; // relative to the patch
        Vec3 pushDirection{0.0f}, prevPushDirection{0.0f};
        float pushStrength = 0.0f;
        float activation = 0.0f;
        int firstVertex = -1; // -1: a tile without grass
    };
    struct Influencer {
        Ref<GameObject> transform;
        Vec3 position{0.0f}, prevPos{0.0f}, velocity{0.0f};
        float sqrSpeed = 0.0f, speedRatio = 0.0f;
    };
    struct Cluster {
        Vec2 low{0.0f}, high{0.0f};
        bool isActivated = false; // whether a fighter is in it
    };

    void OnCreated() override;
    void OnStep() override;
    void OnFrame() override;

    void SetInfluencers(std::span<GameObject* const> transforms);
    void GeneratePatch();
    // Adds or removes the grass of a tile. The next GeneratePatch shows it.
    void ToggleActivePoint(int pointIndex);

    float meshScale = 0.5f;
    int bladesPerTile = 7;
    Color rootColor{0.30f, 0.56f, 0.32f}, tipColor{0.62f, 0.84f, 0.42f};
    int randomSeed = 0;
    int xTileCount = 5, yTileCount = 5;
    float xSpacing = 1.0f, ySpacing = 1.0f;
    float yOffset = 0.5f; // shifts every second row along x
    float effectDistance = 1.5f;
    float influenceMinSpeed = 0.005f, influenceMaxSpeed = 2.0f; // units per physics step
    float activationIncreaseRate = 6.0f, activationDecreaseRate = 1.25f;
    float cellBounciness = 14.0f;
    int clusterSize = 6;
    std::vector<bool> activePoints; // which tiles have grass; empty: all of them
    std::vector<FoliageCell> cells;
    int numActiveCells = 0;
    std::vector<Influencer> influencers;
    float groundHeight = 0.0f;
    std::vector<Cluster> clusters;

    FIELDS(FoliagePatch, meshScale, bladesPerTile, rootColor, tipColor, randomSeed, xTileCount, yTileCount,
           xSpacing, ySpacing, yOffset, effectDistance, influenceMinSpeed, influenceMaxSpeed,
           activationIncreaseRate, activationDecreaseRate, cellBounciness, clusterSize, activePoints,
           groundHeight)

private:
    void MakeClusters();
    void AddTile(FoliageCell& cell, class Random& random);
    void BendTile(FoliageCell& cell);
    void ShowTile(const FoliageCell& cell, Vec3 push);

    Ref<MeshRenderer> mesh;
    std::vector<Vec3> tips; // their positions at rest
    Vec2 rootPos{0.0f};
    Vec2 boundsLow{0.0f}, boundsHigh{0.0f};
    int clusterTotalX = 0, clusterTotalY = 0;
    bool hasFighters = false;
};
