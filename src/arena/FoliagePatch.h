// Grass in one mesh, made when the level loads. Blades near a running fighter bend away and spring back; only
// their tips are ever written again.
#pragma once

#include "engine/render/Renderer.h"

class FoliagePatch : public Component {
public:
    struct FoliageCell {
        int cluster = 0;
        Vec3 center{0.0f}; // in the patch's frame
        Vec3 pushDirection{0.0f}, prevPushDirection{0.0f};
        float pushStrength = 0.0f;
        float activation = 0.0f;
        int firstVertex = -1; // none: a bare tile
    };
    struct Influencer {
        Ref<GameObject> transform;
        Vec3 position{0.0f}, prevPos{0.0f}, velocity{0.0f};
        float sqrSpeed = 0.0f, speedRatio = 0.0f;
    };
    struct Cluster {
        Vec2 low{0.0f}, high{0.0f};
        bool isActivated = false; // a fighter is in it
    };

    void OnCreated() override;
    void OnStep() override;
    void OnFrame() override;

    void SetInfluencers(std::span<GameObject* const> transforms);
    void GeneratePatch();
    void ToggleActivePoint(int pointIndex); // grass or none, once the patch is generated again

    float meshScale = 0.5f;
    int bladesPerTile = 7;
    Color rootColor{0.30f, 0.56f, 0.32f}, tipColor{0.62f, 0.84f, 0.42f};
    int randomSeed = 0;
    int xTileCount = 5, yTileCount = 5;
    float xSpacing = 1.0f, ySpacing = 1.0f;
    float yOffset = 0.5f; // of every other row
    float effectDistance = 1.5f;
    float influenceMinSpeed = 0.005f, influenceMaxSpeed = 2.0f; // units a step
    float activationIncreaseRate = 6.0f, activationDecreaseRate = 1.25f;
    float cellBounciness = 14.0f;
    int clusterSize = 6;
    std::vector<bool> activePoints; // tiles with grass; empty: all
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
    std::vector<Vec3> tips; // at rest
    Vec2 rootPos{0.0f};
    Vec2 boundsLow{0.0f}, boundsHigh{0.0f};
    int clusterTotalX = 0, clusterTotalY = 0;
    bool isAnybodyHere = false;
};
