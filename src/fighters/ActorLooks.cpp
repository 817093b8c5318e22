// Visual details of a moving fighter: dust, splashes, shadow, and the tilt of its body towards the camera.
#include "arena/AudioManager.h"
#include "arena/LevelManager.h"
#include "core/ColorManager.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Easing.h"
#include "engine/render/Particles.h"
#include "fighters/Actor.h"
#include "fighters/characters/Character.h"
#include "settings/QualityManager.h"

namespace {
constexpr float leaning = 25.0f; // degrees towards the camera
}

void Actor::EmitFootstep(int quantity, float scale, bool withSound)
{
    if (_isDashing)
        return;
    if (_isOnWetFloor) {
        EmitSlidingPFX();
        return;
    }
    if (dustTrail) {
        UpdateDustTrailColor();
        dustTrail->SetStartSize(scale);
        dustTrail->SetStartSpeed(scale);
        if (QualityLevelSettings::IsNotLowLevel())
            dustTrail->Emit(quantity);
    }
    if (withSound)
        AudioManager::PlayOneShotAndSetParameterAt("event:/combat/footstep", "pitch", playerID * 2.0f,
                                                   Position());
}

void Actor::EmitSlidingPFX()
{
    if (_isDashing)
        return;
    timeOfLastSlidingPFX = TimeKeeper::Instance().timeCounter;
    if (!slidingPFX)
        return;
    float pace = Easing::EaseOut(glm::length(velocity) / speedLimit);
    slidingPFX->SetStartSpeed(std::max(pace * 8.0f, 3.0f));
    if (QualityLevelSettings::IsNotLowLevel())
        slidingPFX->Emit(1);
}

void Actor::UpdateDustTrailColor()
{
    if (dustTrail && LevelManager::Instance().level)
        dustTrail->SetStartColor(ColorManager::Instance().GetDustColorAtPosition(Position()));
}

Color Actor::CharacterColor() const
{
    return character ? character->Color() : Color{};
}

void Actor::TiltActorTowardsCamera()
{
    if (!character)
        return;
    float passed = GameClock().delta;
    if (!IsDead())
        tiltFactor = 1.0f;
    else if (character->IsSquished())
        tiltFactor = 0.0f;
    else
        tiltFactor = std::max(tiltFactor - passed * tiltSpeed, 0.0f);

    Vec3 here = Position();
    if (shadow)
        PlaceShadow(passed);

    GameObject& body = character->gameObject();
    if (GameObject* holder = body.Parent())
        body.SetLocalPosition(holder->WorldPose().ToLocal(here + character->characterOffset * tiltFactor));
    body.SetRotation(FromEuler({tiltFactor * leaning, 0.0f, gameObject().Angle() - 90.0f}));
    if (actorState == ActorState::Falling && LevelManager::Instance().IsPositionOffCliff(Position2D())) {
        // Let it sink behind the edge of the cliff.
        float depth = std::max(0.0f, fallTimer - 0.35f) * 7.0f;
        body.SetLocalPosition(body.LocalPosition() + Vec3(0.0f, 0.25f, 1.0f) * depth);
    }
    if (actorPFX)
        actorPFX->SetRotation(body.Rotation());
}

void Actor::PlaceShadow(float passed)
{
    GameObject* hip = character->hipJoint;
    Vec3 offset = character->characterOffset + character->shadowOffset;
    Vec3 place = Position() + offset;
    if (IsDead() && hip) {
        // Keep the shadow below the body as it falls over, at the usual height.
        Vec2 under = Lerp(hip->Position2D(), shadow->Position2D(), 0.2f);
        place = ToVec3(under + Flat(offset) * tiltFactor, place.z);
    }
    shadow->SetPosition(place);

    if (!hip)
        return;
    float size = (1.0f - Clamp01((character->hipJointPosZ - hip->Position().z) * 0.125f)) * 1.5f;
    if (IsDead() && character->characterType == CharacterType::Coffee)
        size = 0.0f;
    if (actorState == ActorState::Falling)
        size = std::max(shadow->LocalScale().x - passed * 5.0f, 0.0f);
    shadow->SetLocalScale(Vec3(size * character->shadowScale));
}
