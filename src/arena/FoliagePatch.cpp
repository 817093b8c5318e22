#include "arena/FoliagePatch.h"

#include "engine/data/Random.h"

COMPONENT(FoliagePatch)

namespace {

constexpr float totalBoundsPadding = 0.5f, clusterBoundsPadding = 1.0f;
constexpr float minPush = 0.0125f;
constexpr float bendOfTips = 1.3f; // maximum movement of a tip, as a multiple of meshScale

uint32_t Packed(Color colour)
{
    auto byte = [](float share) { return uint32_t(Clamp01(share) * 255.0f); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a) << 24;
}

bool Contains(Vec2 low, Vec2 high, Vec2 point)
{
    return point.x >= low.x && point.x <= high.x && point.y >= low.y && point.y <= high.y;
}

} // namespace

void FoliagePatch::OnCreated()
{
    mesh = Get<MeshRenderer>();
    if (!mesh) {
        mesh = gameObject().Add<MeshRenderer>();
        mesh->material = "Leaves";
        mesh->castsShadow = false;
    }
    GeneratePatch();
}

void FoliagePatch::GeneratePatch()
{
    rootPos = Position2D();
    MakeClusters();
    mesh->Edit() = {};
    tips.clear();
    cells.clear();
    numActiveCells = 0;

    Random random(randomSeed); // the same grass at every load
    Vec2 last(0.0f);
    for (int x = 0; x < xTileCount; ++x) {
        for (int y = 0; y < yTileCount; ++y) {
            FoliageCell& cell = cells.emplace_back();
            cell.center = {xSpacing * float(x) + (y % 2 == 1 ? yOffset : 0.0f), ySpacing * float(y), 0.0f};
            last = rootPos + Flat(cell.center);
            size_t index = cells.size() - 1;
            if (!activePoints.empty() && !(index < activePoints.size() && activePoints[index]))
                continue;
            cell.cluster = x * clusterTotalX / xTileCount + y * clusterTotalY / yTileCount * clusterTotalX;
            AddTile(cell, random);
        }
    }
    Vec2 border = Vec2(xSpacing, ySpacing) * 0.5f + totalBoundsPadding;
    boundsLow = rootPos - border;
    boundsHigh = last + border;
}

void FoliagePatch::ToggleActivePoint(int pointIndex)
{
    activePoints.resize(size_t(xTileCount * yTileCount), activePoints.empty());
    if (pointIndex >= 0 && pointIndex < int(activePoints.size()))
        activePoints[size_t(pointIndex)].flip();
}

void FoliagePatch::MakeClusters()
{
    clusterTotalX = (xTileCount + clusterSize - 1) / clusterSize;
    clusterTotalY = (yTileCount + clusterSize - 1) / clusterSize;
    clusters.clear();
    Vec2 size = Vec2(xSpacing, ySpacing) * float(clusterSize) + clusterBoundsPadding;
    for (int row = 0; row < clusterTotalY; ++row) {
        for (int column = 0; column < clusterTotalX; ++column) {
            Vec2 centre = rootPos +
                          Vec2(xSpacing * float(column), ySpacing * float(row)) * float(clusterSize) +
                          (float(clusterSize) * 0.5f - 0.5f);
            clusters.push_back({centre - size * 0.5f, centre + size * 0.5f, false});
        }
    }
}

// Each blade is a triangle: two corners on the ground, and a tip that bends.
void FoliagePatch::AddTile(FoliageCell& cell, Random& random)
{
    MeshData& grass = mesh->Edit();
    cell.firstVertex = int(grass.positions.size());
    for (int blade = 0; blade < bladesPerTile; ++blade) {
        Vec2 root = Flat(cell.center) + random.InCircle() * meshScale;
        Vec2 side = random.OnCircle() * (0.16f * meshScale);
        Vec2 lean = random.InCircle() * (0.5f * meshScale);
        float height = meshScale * random.Range(1.1f, 1.9f);
        auto first = uint16_t(grass.positions.size());
        for (Vec3 corner : {ToVec3(root - side), ToVec3(root + side), ToVec3(root + lean, -height)})
            grass.positions.push_back(corner);
        tips.push_back(grass.positions.back());
        Color tip = Lerp(rootColor, tipColor, random.Range(0.75f, 1.0f));
        grass.colours.insert(grass.colours.end(), {Packed(rootColor), Packed(rootColor), Packed(tip)});
        for (uint16_t corner : {0, 1, 2})
            grass.triangles.push_back(uint16_t(first + corner));
    }
}

void FoliagePatch::SetInfluencers(std::span<GameObject* const> transforms)
{
    influencers.clear();
    for (GameObject* object : transforms)
        influencers.push_back({object});
}

// Measures the fighters' speed per physics step. In slow motion most frames have no step, and in OnFrame
// they would seem to stand still.
void FoliagePatch::OnStep()
{
    for (Cluster& cluster : clusters)
        cluster.isActivated = false;
    hasFighters = false;
    for (Influencer& fighter : influencers) {
        const GameObject* object = fighter.transform;
        fighter.sqrSpeed = 0.0f;
        if (!object || !Contains(boundsLow, boundsHigh, object->Position2D()))
            continue;
        fighter.position = ToVec3(object->Position2D(), groundHeight);
        fighter.velocity = fighter.position - fighter.prevPos;
        fighter.prevPos = fighter.position;
        fighter.sqrSpeed = LengthSquared(Flat(fighter.velocity));
        fighter.speedRatio = Clamp01(fighter.sqrSpeed / (influenceMaxSpeed * influenceMaxSpeed));
        hasFighters = true;
        for (Cluster& cluster : clusters) {
            if (Contains(cluster.low, cluster.high, Flat(fighter.position))) {
                cluster.isActivated = true;
                break;
            }
        }
    }
}

void FoliagePatch::OnFrame()
{
    if (influencers.empty())
        return;
    rootPos = Position2D();
    if (!hasFighters && numActiveCells <= 0) {
        numActiveCells = 0;
        return;
    }
    for (FoliageCell& cell : cells)
        if (cell.firstVertex >= 0 && clusters[size_t(cell.cluster)].isActivated)
            BendTile(cell);
}

void FoliagePatch::BendTile(FoliageCell& cell)
{
    Vec2 place = rootPos + Flat(cell.center);
    cell.pushDirection = Vec3(0.0f);
    cell.pushStrength = 0.0f;
    for (const Influencer& fighter : influencers) {
        if (fighter.sqrSpeed < influenceMinSpeed * influenceMinSpeed)
            continue;
        Vec2 away = place - Flat(fighter.position);
        float closeness = 1.0f - Clamp01(LengthSquared(away) / (effectDistance * effectDistance));
        cell.pushDirection += ToVec3(Normalized(away) * closeness);
        cell.pushStrength += closeness * fighter.speedRatio;
    }
    cell.pushStrength = Clamp01(cell.pushStrength);

    float frame = GameClock().delta;
    if (cell.pushStrength > minPush) {
        if (cell.activation >= 1.0f)
            return;
        cell.prevPushDirection = cell.pushDirection;
        numActiveCells += cell.activation <= 0.0f;
        cell.activation += activationIncreaseRate * frame * (1.0f - cell.pushStrength);
        cell.activation = std::min(cell.activation, 1.0f);
        ShowTile(cell, cell.pushDirection);
    } else if (cell.activation > 0.0f) {
        cell.activation -= activationDecreaseRate * frame;
        if (cell.activation <= 0.0f) {
            cell.activation = 0.0f;
            --numActiveCells;
        }
        ShowTile(cell, cell.prevPushDirection * (std::cos(cellBounciness * cell.activation) * 0.25f + 0.5f));
    }
}

void FoliagePatch::ShowTile(const FoliageCell& cell, Vec3 push)
{
    MeshData& grass = mesh->Edit();
    if (glm::length(push) > 1.0f) // two fighters push in the same direction
        push = Normalized(push);
    for (int blade = 0; blade < bladesPerTile; ++blade) {
        size_t corner = size_t(cell.firstVertex + blade * 3);
        Vec3 rest = tips[corner / 3];
        Vec3 bend = push * (cell.activation * bendOfTips * meshScale);
        bend.z = -0.45f * glm::length(push) * cell.activation * rest.z; // bent blades are lower
        grass.positions[corner + 2] = rest + bend;
    }
}
