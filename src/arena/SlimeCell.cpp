#include "arena/SlimeCell.h"

#include "arena/LevelManager.h"
#include "arena/Plant.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Easing.h"
#include "engine/data/Random.h"
#include "engine/object/ObjectPool.h"
#include "fighters/Player.h"

COMPONENT(SlimeCell)

namespace {
constexpr Vec3 startScale{0.3f, 0.3f, 0.3f};
} // namespace

void SlimeCell::OnCreated()
{
    if (collider)
        colliderRadius = collider->radius;
}

void SlimeCell::Init(float newLifetime, Player* newSlimeOwner)
{
    lifetime = newLifetime;
    slimeOwner = newSlimeOwner;
    isFloor = false;
    if (bigSlime)
        bigSlime->SetLocalScale(Vec3(1.0f));
    Paint(colorDefault);
    float size = Random::Local().Range(1.4f, 2.0f);
    gameObject().SetLocalScale({size, size, 1.0f});
    ScatterMiniSlimes();
    isActive = true;
    if (collider) {
        collider->radius = colliderRadius;
        collider->Reshape();
        collider->SetEnabled(true);
    }
    GameManager::Instance().activeSlimes.emplace_back(gameObject());
    FindFloor();
    CutPlants();
    gameObject().SetLocalRotation(gameObject().LocalRotation() *
                                  TurnZ(Random::Effects().Range(0.0f, 359.0f)));
    appearTimer = 0.0f;
}

void SlimeCell::ScatterMiniSlimes()
{
    Random& random = Random::Effects();
    miniSlimeScales.clear();
    for (GameObject* mini : miniSlimes) {
        float size = random.Range(0.4f, 1.0f);
        miniSlimeScales.push_back({size, size, 1.0f});
        if (!mini)
            continue;
        Vec2 place(random.Range(-0.3f, 0.3f), 0.0f);
        place.y = random.Range(-0.3f, 0.3f);
        mini->SetLocalPosition(ToVec3(place));
        mini->SetLocalScale(startScale);
    }
}

void SlimeCell::FindFloor()
{
    std::array<Collider*, 3> buffer;
    const std::span<Collider*> floors =
        Physics::AtPoint(Position2D(), LevelManager::Instance().floorLayers, buffer, &gameObject());
    for (Collider* floor : floors) {
        if (floor->gameObject().Is(Tags::MovingFloor)) {
            gameObject().SetParent(&floor->gameObject());
            return;
        }
    }
    if (!floors.empty())
        return;
    isFloor = true;
    SetPosition(Position() + Vec3(0.0f, 0.0f, 0.5f));
    gameObject().SetLayer(Layers::Floor);
    Paint(colorFloor);
    gameObject().SetLocalScale(gameObject().LocalScale() * 1.25f);
    if (collider) {
        collider->radius *= 1.25f;
        collider->Reshape();
    }
}

void SlimeCell::CutPlants()
{
    std::array<Collider*, 4> found;
    for (Collider* leaves : Physics::InCircle(Position2D(), colliderRadius, Layers::Plant, found))
        if (auto* plant = leaves->Get<Plant>())
            plant->Cut(true);
}

void SlimeCell::Paint(Color colour)
{
    for (SpriteRenderer* renderer : renderers)
        if (renderer)
            renderer->colour = colour;
}

void SlimeCell::OnFrame()
{
    float frame = GameClock().delta;
    if (appearTimer < 1.0f) {
        appearTimer += frame;
        for (size_t i = 0; i < std::min(miniSlimes.size(), miniSlimeScales.size()); ++i)
            if (miniSlimes[i])
                miniSlimes[i]->SetLocalScale(
                    Lerp(startScale, miniSlimeScales[i], growthCurve.At(appearTimer)));
    }
    if (lifetime > 0.0f)
        lifetime -= frame;
    if (lifetime <= 0.0f && std::exchange(isActive, false))
        Start(Extinguish());
}

Sequence SlimeCell::Extinguish()
{
    constexpr float seconds = 0.2f;
    for (float t = 0.0f; t < seconds;) {
        co_await NextFrame();
        t += GameClock().delta;
        if (bigSlime)
            bigSlime->SetLocalScale(Vec3(1.0f - Easing::EaseIn(Clamp01(t / seconds))));
        if (t >= seconds * 0.5f && collider)
            collider->SetEnabled(false);
    }
    RemoveCell();
}

void SlimeCell::ExtinguishImmediately()
{
    isActive = false;
    if (collider)
        collider->SetEnabled(false);
    Start(Extinguish());
}

void SlimeCell::RemoveCell()
{
    std::erase(GameManager::Instance().activeSlimes, &gameObject());
    gameObject().SetParent(nullptr);
    gameObject().SetLayer(Layers::Default);
    ObjectPool::Recycle(gameObject());
}

void SlimeCell::OnTriggerEnter(Collider& other)
{
    if (isFloor && other.gameObject().Is(Tags::MovingFloor))
        lifetime = 0.0f;
}
