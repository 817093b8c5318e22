// `spring` is a point mass that is pulled back to its resting position and damped. It stops when it hardly
// moves.
#include "arena/WobblyObstacle.h"

#include "arena/AudioManager.h"
#include "engine/render/Camera.h"

COMPONENT(WobblyObstacle)

namespace {
constexpr float deadZone = 0.05f;
constexpr float stillnessBeforeRest = 0.25f;
} // namespace

void WobblyObstacle::OnStart()
{
    if (!spring || spring->ChildCount() == 0) {
        Log::Info("spring needs at least one child");
        return;
    }
    springTarget = spring->Child(0);
    springTarget->SetParent(&gameObject());
}

void WobblyObstacle::Interact(Vec2 force)
{
    if (LengthSquared(force) <= 1.0f)
        return;
    isAtRest = false;
    stillFor = 0.0f;
    velocity += ToVec3(force) / mass;
    if (!soundEvent.empty())
        AudioManager::PlayOneShotAt(soundEvent, Position());
    if (pfxType != PFXType::None && glm::length(force) > pfxForceThreshold)
        ParticleManager::PlayPFX(pfxType, gameObject().WorldPose().Point(pfxPositionOffset), pfxColor,
                                 nullptr);
}

void WobblyObstacle::OnStep()
{
    if (isAtRest || !springTarget || !spring)
        return;
    spring->SetRotation(gameObject().Rotation());
    Pull();
    Quat axes = spring->Rotation();
    localVelocity = glm::conjugate(axes) * velocity;
    if (glm::length(localVelocity) > deadZone)
        velocity -= axes * localVelocity * (drag / mass * Clock::Step);

    Vec3 home = springTarget->Position();
    Vec3 place = spring->Position() + velocity * Clock::Step;
    if (glm::distance(place, home) > maxSpringDistance) {
        place = home + Normalized(place - home) * maxSpringDistance;
        spring->SetPosition(place);
        Pull();
    }
    spring->SetPosition(place);
    if (root && root->Position() != place)
        root->SetRotation(LookRotation(Normalized(root->Position() - place), root->Up()));

    bool isStill = glm::length(velocity) < 0.15f && glm::distance(place, home) < 0.1f;
    stillFor = isStill ? stillFor + Clock::Step : 0.0f;
    if (stillFor >= stillnessBeforeRest) {
        isAtRest = true;
        velocity = Vec3(0.0f);
    }
}

void WobblyObstacle::Pull()
{
    localDistance =
        glm::conjugate(springTarget->Rotation()) * (springTarget->Position() - spring->Position());
    if (glm::length(localDistance) > deadZone)
        velocity += spring->Rotation() * localDistance * (springForce / mass * Clock::Step);
}
