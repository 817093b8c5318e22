#include "throwables/Explosion.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/CellManager.h"
#include "arena/FallingFloor.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/WobblyObstacle.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "core/TimeKeeper.h"
#include "core/VectorExt.h"
#include "engine/data/Random.h"
#include "engine/render/Renderer.h"
#include "fighters/Player.h"
#include "settings/SettingsManager.h"

COMPONENT(Explosion)

namespace {

Level* CurrentLevel()
{
    LevelManager* levels = LevelManager::Find();
    return levels ? levels->level.Get() : nullptr;
}

} // namespace

void Explosion::Init(bool isMini)
{
    hasSpawnedFireCells = false;
    isMiniExplosion = isMini;
    explosionStartTime = TimeKeeper::Instance().timeCounter;
    targetRadius = isMini ? radiusFinal * 0.5f : radiusFinal;
    segments = isMini ? 32 : 48;
    if (SettingsManager::Instance().currentPlatform == SettingsManager::Platform::Switch)
        segments /= 2;

    AudioManager::PlayOneShotAt(isMini ? explosionSoundMini : explosionSoundBig, Position());
    if (Camera3D* camera = Camera3D::Find()) {
        camera->Shake(isMini ? 1.0f : 2.0f, 0.75f);
        if (GameManager::Instance().OpponentsLeftStandingNow() > 0)
            camera->AddCameraTarget(gameObject(), 0.4f, 0.25f);
    }
    radius = 0.1f;
    isExploding = true;
    UpdateExplosionMesh();
    WobbleInteractiveObstaclesInRange();
}

void Explosion::OnFrame()
{
    float passed = TimeKeeper::Instance().TimeSince(explosionStartTime),
          share = Clamp01(passed / explosionDuration);
    if (explosionRenderer)
        explosionRenderer->SetColor("_TintColor", TintAt(share));
    bool isBuried = Physics::AtPoint(Position2D(), obstacleLayer, &gameObject());
    if (isBuried || !isExploding || passed >= explosionDuration) {
        End();
        return;
    }
    radius = std::max(radiusCurve.At(share) * targetRadius, 0.01f);
    UpdateExplosionMesh();
    if (passed < explosionDuration - fadeDuration)
        KillPlayersInRange();
    if (isFireExplosion && isExploding && !hasSpawnedFireCells && passed >= fireDelay)
        LayFireRing();
}

void Explosion::End()
{
    isExploding = false;
    if (Camera3D* camera = Camera3D::Find())
        camera->RemoveCameraTarget(gameObject(), 1.5f);
    std::erase_if(GameManager::Instance().activeExplosives,
                  [this](auto& one) { return !one || one == &gameObject(); });
    ObjectPool::Recycle(gameObject());
}

Color Explosion::TintAt(float share) const
{
    if (gradient.empty())
        return {};
    float place = share * float(gradient.size() - 1);
    size_t index = std::min(size_t(place), gradient.size() - 1);
    return Lerp(gradient[index], gradient[std::min(index + 1, gradient.size() - 1)], place - float(index));
}

void Explosion::UpdateExplosionMesh()
{
    Vec2 centre = Position2D();
    if (Physics::AtPoint(centre, Layers::Obstacle, &gameObject())) {
        isExploding = false;
        return;
    }
    vertices.clear();
    auto reach = [&](Vec2 way, float distance) {
        Hit wall = Physics::Ray(centre, way, distance, obstacleLayer, &gameObject());
        Vec2 point = wall ? wall.Point() - centre : Normalized(way) * distance;
        vertices.push_back({std::atan2(point.y, point.x), point});
    };
    if (Level* level = CurrentLevel()) {
        if (!level->allMovingFloors.empty() || level->isFallingApart)
            level->UpdateObstacles();
        for (const Vec3& corner : level->allCorners) {
            Vec2 way = Flat(corner) - centre;
            if (way != Vec2(0.0f))
                reach(way, std::min(glm::length(way), radius));
        }
    }
    for (int i = 0; i < segments; ++i)
        reach(VectorExt::VectorFromAngle(360.0f / float(segments) * float(i)), radius);
    std::sort(vertices.begin(), vertices.end(),
              [](const Vertex& a, const Vertex& b) { return a.angle > b.angle; });
    if (explosionRenderer)
        BuildMesh();
}

// Builds a fan of triangles around the centre.
void Explosion::BuildMesh()
{
    MeshData& mesh = explosionRenderer->Edit();
    mesh.positions.assign(1, Vec3(0.0f));
    mesh.uvs.assign(1, Vec2(0.5f));
    mesh.triangles.clear();
    uint16_t count = uint16_t(vertices.size());
    for (uint16_t i = 0; i < count; ++i) {
        mesh.positions.push_back(ToVec3(vertices[i].point));
        mesh.uvs.push_back(vertices[i].point / (2.0f * radius) + 0.5f);
        mesh.triangles.insert(mesh.triangles.end(),
                              {0, uint16_t(i + 1), uint16_t(i + 1 == count ? 1 : i + 2)});
    }
}

void Explosion::KillPlayersInRange()
{
    Vec2 centre = Position2D();
    std::array<Collider*, 512> inRange;
    for (Collider* volume : Physics::InCircle(centre, radius, killLayers, inRange, &gameObject())) {
        if (!volume->IsActiveAndEnabled())
            continue; // an earlier hit in this loop has disabled it
        if (Physics::Line(centre, volume->Position2D(), obstacleLayer, &gameObject()))
            continue;
        GameObject& object = volume->gameObject();
        auto notify = [&](auto hook) {
            auto& components = object.Components();
            for (size_t c = 0; c < components.size(); ++c)
                if (components[c] && components[c]->IsActiveAndEnabled())
                    (components[c]->*hook)(*explosionCollider);
        };
        if (object.Is(Tags::DamageCollider) || object.Is(Tags::ShieldCollider) || object.Is(Tags::Plant))
            notify(&Component::OnTriggerStay);
        else if (object.Is(Tags::Powerup))
            notify(&Component::OnTriggerEnter);
    }
}

void Explosion::LayFireRing()
{
    hasSpawnedFireCells = true;
    CellManager* cells = CellManager::Find();
    if (!cells)
        return;
    int rays = isMiniExplosion ? 40 : 80;
    float reach = targetRadius - 1.0f;
    for (int i = 0; i < rays; ++i) {
        Vec2 way = VectorExt::VectorFromAngle(360.0f / float(rays) * float(i));
        Hit wall = Physics::Ray(Position2D(), way, reach, Layers::Obstacle, &gameObject());
        Vec2 place = wall ? wall.Point() - way : Position2D() + way * reach;
        cells->RegisterCell(CellManager::CellType::Fire, place, Random::Synced().Range(1.6f, 1.9f), owner,
                            true);
    }
}

void Explosion::WobbleInteractiveObstaclesInRange()
{
    Level* level = CurrentLevel();
    if (!level)
        return;
    for (InteractiveObstacle* obstacle : level->allInteractiveObstacles) {
        auto* wobbly = As<WobblyObstacle>(obstacle);
        if (wobbly && glm::distance(wobbly->Position2D(), Position2D()) <= targetRadius)
            wobbly->Interact(Normalized(Position2D() - wobbly->Position2D()) * 50.0f);
    }
}
