// Debris moves in two ways at once: its object slides along the floor, and its visible part moves up and
// down. Larger z is lower.
#include "arena/Debris3D.h"

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingObstacle.h"
#include "arena/ParticleManager.h"
#include "core/ColorManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Easing.h"
#include "engine/data/Random.h"
#include "fighters/Actor.h"

COMPONENT(Debris3D)

namespace {

// Returns the rotation axis of an object that rolls at this velocity.
Vec3 TumbleAxis(Vec2 velocity)
{
    Vec2 direction = Normalized(velocity);
    return {direction.y, -direction.x, 0.0f};
}

} // namespace

void Debris3D::OnCreated()
{
    if (!rb)
        rb = Get<LightBody>();
    if (const auto* circle = Get<CircleCollider>())
        colliderRadius = 0.66f * circle->radius * gameObject().LocalScale().x;
    if (rb)
        rb->onContact = [this](const Hit& hit) { OnSolidContact(hit); };
}

void Debris3D::InitDebris()
{
    initPos = gameObject().LocalPosition();
    if (debris) {
        debrisInitZ = debris->LocalPosition().z;
        debrisInitRotation = debris->LocalRotation();
    }
}

void Debris3D::ApplyForce(Vec3 direction)
{
    gameObject().SetActive(true);
    if (rb) {
        rb->isSimulated = true;
        rb->velocity = Flat(direction) * speed;
    }
    isLanded = false;
    velocityZ = -speedZ;
    spinAxis = TumbleAxis(Flat(direction));
    hasJustBounced = readyToBounce = false;
    spinSpeed = spinSpeedStart;
    numBounces = 0;
}

// Finds moving blocks that overlap the debris. Its body only reports contacts that it causes by its own
// movement.
void Debris3D::OnStep()
{
    if (const Collider* wall = rb ? Physics::InCircle(Position2D(), rb->radius, rb->solids) : nullptr)
        OnBlockContact(*wall, wall->NearestOnEdge(Position2D()));
}

void Debris3D::OnFrame()
{
    if (!debris || !rb)
        return;
    if (!isLanded)
        Fly();
    if (!gameObject().IsActive())
        return;
    Spin();
    FadeIntoFloor();
    if (glm::length(rb->velocity) > speedLimit)
        rb->velocity = Normalized(rb->velocity) * speedLimit;

    const Level* level = LevelManager::Instance().level;
    if (isLanded && (glm::length(rb->velocity) > 0.1f || (level && level->isFallingApart)))
        CheckForHazards();
    if (lifetimeDuration > 0.0f && isLanded && !isVanishing &&
        GameClock().game - landedTime >= lifetimeDuration)
        Vanish();
}

void Debris3D::Fly()
{
    float frame = GameClock().delta;
    float z = debris->Position().z;
    if (!readyToBounce && z > floorThreshold)
        readyToBounce = true;
    if (z <= floorThreshold) {
        velocityZ -= gravity * gravityMod * frame;
        hasJustBounced = false;
    } else {
        CheckForHazards();
        if (!gameObject().IsActive())
            return;
        if (readyToBounce && !std::exchange(hasJustBounced, true))
            OnBounce();
    }
    velocityZ *= Clamp01(1.0f - rb->drag * frame);
    debris->SetPosition(debris->Position() + Vec3(0.0f, 0.0f, velocityZ * frame));

    // Debris is also slow at the top of its flight, so it has only landed if it is near the floor.
    if (std::abs(debris->Position().z - floorThreshold) < 0.2f && std::abs(velocityZ) < 1.0f) {
        velocityZ = 0.0f;
        isLanded = true;
        landedTime = GameClock().game + Random::Effects().Range(0.0f, 0.5f);
        OnLanded();
    }
}

void Debris3D::Spin()
{
    if (numBounces > 0)
        spinSpeed = spinSpeedBounce * glm::length(Vec3(rb->velocity.x, rb->velocity.y, velocityZ));
    if (std::abs(spinSpeed) > 15.0f && spinAxis != Vec3(0.0f))
        debris->SetRotation(glm::angleAxis(spinSpeed * GameClock().delta * DegreesToRadians, spinAxis) *
                            debris->Rotation());
}

// Fades landed debris into the floor's colour, so that nobody mistakes it for a fighter.
void Debris3D::FadeIntoFloor()
{
    float share = isLanded ? Clamp01(float(GameClock().game - landedTime) * 2.5f) : 0.0f;
    const ColorManager* colours = share != fadedShare ? ColorManager::Find() : nullptr;
    if (!colours)
        return;
    fadedShare = share;
    colours->BlendIntoFloor(gameObject(), share);
}

void Debris3D::OnBounce()
{
    velocityZ = -velocityZ * bounciness;
    ++numBounces;
}

void Debris3D::CheckForHazards()
{
    if (!Physics::InCircle(Position2D(), 0.75f * colliderRadius, LevelManager::Instance().floorLayers))
        FallInHazard();
}

void Debris3D::FallInHazard()
{
    if (LevelManager::Instance().IsPositionOffCliff(Position2D()))
        ParticleManager::PlayPFX(PFXType::CloudPuffMini, Position() + Vec3(0.0f, 0.0f, 12.0f));
    else
        ParticleManager::PlayPFX(PFXType::SplashMini, Position());
    Reset();
}

void Debris3D::Vanish()
{
    if (!gameObject().IsActive())
        return;
    isVanishing = true;
    Start(ShrinkAway());
}

Sequence Debris3D::ShrinkAway()
{
    for (float t = 0.0f; t < vanishDuration;) {
        co_await NextFrame();
        t += GameClock().delta;
        if (debris)
            debris->SetLocalScale(Vec3(Easing::CubicOut(Clamp01(1.0f - t / vanishDuration))));
    }
    Reset();
}

void Debris3D::Reset()
{
    if (rb) {
        rb->isSimulated = false;
        rb->velocity = Vec2(0.0f);
    }
    gameObject().SetLocalPosition(initPos);
    if (debris) {
        debris->SetLocalPosition({0.0f, 0.0f, debrisInitZ});
        debris->SetLocalRotation(debrisInitRotation);
        debris->SetLocalScale(Vec3(1.0f));
    }
    isVanishing = isLanded = false;
    FadeIntoFloor();
    gameObject().SetActive(false);
}

void Debris3D::OnTriggerEnter(Collider& collider)
{
    if (!rb)
        return;
    const GameObject& object = collider.gameObject();
    if (object.GetLayer() == Layers::Player) {
        const auto* fighter = collider.GetInParents<Actor>();
        if (fighter && fighter->IsDashing())
            return;
        if (fighter)
            GetKicked(*fighter, collider.Position2D());
    }
    if (!isLanded)
        return;
    if (object.Is(Tags::MeleeCollider) || object.Is(Tags::DisarmCollider)) {
        const GameObject* fighter = object.Parent();
        Vec2 from = fighter ? fighter->Position2D() : object.Position2D();
        rb->velocity = Normalized(Position2D() - from) * (speed * 1.75f);
    }
    spinAxis = TumbleAxis(rb->velocity);
}

void Debris3D::GetKicked(const Actor& fighter, Vec2 contact)
{
    Vec2 normal = Normalized(contact - Position2D());
    Vec2 fighterVelocity = fighter.velocityStored;
    Vec2 push = fighterVelocity * -0.5f * Clamp01(glm::dot(normal, -Normalized(fighterVelocity)));
    rb->velocity += push - 2.0f * glm::dot(push, normal) * normal;
}

// Attaches landed debris to the moving floor that it lies on.
void Debris3D::OnTriggerStay(Collider& collider)
{
    GameObject& floor = collider.gameObject();
    if (isLanded && floor.Is(Tags::MovingFloor) && gameObject().Parent() != &floor &&
        collider.Contains(Position2D()))
        gameObject().SetParent(&floor);
}

void Debris3D::OnTriggerExit(Collider& collider)
{
    if (collider.gameObject().Is(Tags::MovingFloor) && gameObject().IsActive() &&
        gameObject().Parent() == &collider.gameObject())
        gameObject().SetParent(nullptr);
}

void Debris3D::OnSolidContact(const Hit& hit)
{
    GameObject& other = hit.collider->gameObject();
    if (other.GetLayer() == Layers::Floor) {
        Log::Info("non-trigger floor detected: {0}", other.Name());
        return;
    }
    OnBlockContact(*hit.collider, hit.Point());
    if (rb)
        spinAxis = TumbleAxis(rb->velocity);
}

void Debris3D::OnBlockContact(const Collider& collider, Vec2 contact)
{
    if (!collider.gameObject().Is(Tags::MovingObstacle))
        return;
    const auto* block = collider.GetInParents<MovingObstacle>();
    bool comesCloser = block && block->movementState == MovingObstacle::MovementState::Moving &&
                       glm::dot(Normalized(block->velocity), Normalized(contact - Position2D())) <= 0.0f;
    if (comesCloser || collider.Contains(Position2D()))
        GetSquished();
}
