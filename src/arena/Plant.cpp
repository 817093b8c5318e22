#include "arena/Plant.h"

#include "arena/CellManager.h"
#include "arena/LevelManager.h"
#include "core/Chance.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Easing.h"
#include "engine/render/Renderer.h"
#include "fighters/Player.h"
#include "throwables/Explosion.h"
#include "throwables/Projectile.h"

COMPONENT(Plant)

void Plant::OnStart()
{
    if (!plantCollider)
        plantCollider = Get<Collider>();
    if (!meshRenderer && trunkTransform)
        meshRenderer = trunkTransform->GetInChildren<MeshRenderer>(true);
    if (meshRenderer && !plantMeshes.empty())
        meshRenderer->mesh = plantMeshes[size_t(Random::Effects().Range(0, int(plantMeshes.size())))];
    currentFrame = Random::Local().Range(1, cellUpdateFrame);
}

void Plant::OnFrame()
{
    currentFrame = currentFrame == std::numeric_limits<int>::max() ? 1 : currentFrame + 1;
    if (isCut)
        return;
    if (currentFrame % cellUpdateFrame == 0)
        CheckCells();
    if (burnHealth <= 0.0f && !isCut) // CheckCells may just have cut it
        CatchFire();
    if (!isCut && !isAtRest && (tiltFactor != 0.0f || currentFrame % plantUpdateFrame == 0))
        Sway();
}

void Plant::CheckCells()
{
    float passed = float(cellUpdateFrame) * GameClock().delta;
    CellManager& cells = CellManager::Instance();
    if (cells.IsPositionTouchingCellType(Position2D(), CellManager::CellType::Fire, false))
        burnTime += passed;
    else if (cells.IsPositionTouchingCellType(Position2D(), CellManager::CellType::Ice, false))
        Cut(true);
    if (burnTime > 0.0f) {
        burnHealth -= passed;
        burnTime -= passed;
    }
}

// Burns the plant down. It leaves burning ground, which can set fire to the plants next to it.
void Plant::CatchFire()
{
    if (!GameManager::IsPlaying())
        return;
    CellManager& cells = CellManager::Instance();
    Actor* owner = nullptr;
    // Without burning ground nearby, an explosion has set fire to the plant, and fireOwner is already set.
    if (cells.IsPositionTouchingCellType(Position2D(), CellManager::CellType::Fire, owner, false))
        fireOwner = owner;

    Random& random = Random::Local();
    auto near = [&](float reach) {
        Vec2 place = Position2D();
        place.x += random.Range(-reach, reach);
        place.y += random.Range(-reach, reach);
        return place;
    };
    cells.RegisterCell(CellManager::CellType::Fire, near(0.25f), random.Range(1.25f, 1.5f), fireOwner, false);
    cells.PlayFirePFXAt(Position() - Vec3(0.0f, 0.0f, 3.0f));
    cells.SetPlantOnFire();
    if (Chance::PercentageTrue(60.0f, random)) {
        int more = random.Range(0, fireSpread - 1);
        for (int i = 0; i < more; ++i) {
            Vec2 place = near(0.5f);
            if (!Physics::AtPoint(place, Layers::Fire) && LevelManager::Instance().CanFireSpawnAt(place))
                cells.RegisterCell(CellManager::CellType::Fire, place, random.Range(1.25f, 1.5f), fireOwner,
                                   true);
        }
    }
    Cut(false);
}

void Plant::Burn(float lifetime)
{
    if (!isCut)
        burnTime += lifetime;
}

void Plant::Burn(float lifetime, Actor* newFireOwner)
{
    if (!isCut)
        fireOwner = newFireOwner;
    Burn(lifetime);
}

void Plant::Cut(bool spawnLeafLitter)
{
    if (std::exchange(isCut, true))
        return;
    if (spawnLeafLitter)
        CellManager::Instance().PlayLeafBurstPFXAt(
            (trunkTransform ? trunkTransform->Position() : Position()) + Vec3(0.0f, 0.0f, -3.0f),
            isAutumnPlant);
    if (trunkTransform)
        trunkTransform->SetActive(false);
    if (plantCollider)
        plantCollider->SetEnabled(false);
}

void Plant::Sway()
{
    float frame = GameClock().delta;
    float rate = 20.0f;
    if (tiltFactor < disturbAmt) {
        maxDisturbAmt = tiltFactor = disturbAmt;
        switch (disturberType) {
        case DisturberType::projectile:
        case DisturberType::dash:
            tiltDuration = 0.4f * disturbAmt;
            rate = 50.0f;
            break;
        case DisturberType::player:
            tiltDuration = 0.25f * disturbAmt;
            break;
        case DisturberType::melee:
            tiltDuration = 0.2f * disturbAmt;
            rate = 35.0f;
            break;
        case DisturberType::death:
            tiltDuration = disturbAmt;
            rate = 50.0f;
            break;
        case DisturberType::none:
            break;
        }
        tiltTimer = 0.0f;
        lastDisturbDirection = disturbDirection;
    } else {
        disturbAmt = 0.0f;
        if (tiltTimer <= tiltDuration) {
            tiltTimer += frame;
            tiltFactor = Lerp(maxDisturbAmt, 0.0f, Easing::EaseOut(tiltTimer / tiltDuration));
        } else {
            tiltFactor = 0.0f;
            isAtRest = true;
        }
        if (tiltTimer >= tiltDuration)
            maxDisturbAmt = 0.0f;
    }
    targetRotation = Vec3(-lastDisturbDirection.y, lastDisturbDirection.x, 0.0f) * (tiltFactor * maxTilt);
    if (trunkTransform) {
        Quat now = trunkTransform->LocalRotation(), wanted = FromEuler(targetRotation);
        if (glm::dot(now, wanted) < 0.0f)
            wanted = -wanted;
        trunkTransform->SetLocalRotation(glm::normalize(glm::lerp(now, wanted, Clamp01(rate * frame))));
    }
    disturberType = DisturberType::none;
}

void Plant::OnTriggerStay(Collider& collider)
{
    if (isCut)
        return;
    const GameObject& object = collider.gameObject();
    if (object.Is(Tags::ExplosionFire)) {
        const auto* explosion = collider.GetInParents<Explosion>();
        if (explosion && explosion->owner) {
            burnTime += 2.66f;
            fireOwner = explosion->owner;
        }
        return;
    }
    if (object.Is(Tags::Explosion) || object.Is(Tags::ExplosionFreeze)) {
        Cut(true);
        return;
    }

    DisturberType type = DisturberType::none;
    if (object.Is(Tags::MeleeCollider)) {
        type = DisturberType::melee;
    } else if (object.Is(Tags::Player) || object.Is(Tags::Enemy)) {
        disturberActor = collider.GetInParents<Actor>();
        bool isFast = disturberActor && (disturberActor->IsDashing() || disturberActor->isLunging);
        type = isFast ? DisturberType::dash : DisturberType::player;
    } else if (object.GetLayer() == Layers::Projectile) {
        type = DisturberType::projectile;
    }
    if (type >= disturberType)
        Disturb(type, collider);
}

void Plant::Disturb(DisturberType type, Collider& collider)
{
    disturberType = type;
    if (!trunkTransform) {
        isAtRest = true;
        return;
    }
    Vec3 away = collider.Position() - Position();
    Quat frame = glm::conjugate(trunkTransform->Rotation());
    switch (type) {
    case DisturberType::projectile: {
        disturberProjectile = collider.GetInParents<Projectile>();
        const Projectile* disc = disturberProjectile;
        bool isFlying = disc && disc->movement != Projectile::Movement::Dropped &&
                        disc->movement != Projectile::Movement::Squished;
        disturbAmt = isFlying ? 1.0f : 0.0f;
        if (isFlying)
            disturbDirection = Normalized(frame * away);
        break;
    }
    case DisturberType::player: {
        float speed = disturberActor ? glm::length(disturberActor->velocity) : 0.0f;
        disturbAmt = speed > 5.0f ? Clamp01(speed / disturberActor->walkVelocity) : 0.0f;
        disturbDirection = Normalized(frame * away);
        break;
    }
    case DisturberType::dash:
        disturbAmt = 1.0f;
        disturbDirection = frame * away;
        break;
    case DisturberType::melee:
        disturbAmt = 1.333f;
        disturbDirection = frame * Normalized(away);
        break;
    default:
        break;
    }
    isAtRest = false;
}

void Plant::DetectDeath(Vec3 position)
{
    if (!trunkTransform)
        return;
    isAtRest = false;
    disturberType = DisturberType::death;
    disturbDirection = glm::conjugate(trunkTransform->Rotation()) * Normalized(position - Position());
    disturbAmt = 1.75f;
}
