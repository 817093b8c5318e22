// Fire and ice on a fighter, and what happens to it in a pit, when it is crushed, and in an explosion.
#include "arena/AudioManager.h"
#include "arena/CellManager.h"
#include "arena/DecalManager.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/data/Random.h"
#include "engine/render/Particles.h"
#include "fighters/Actor.h"
#include "fighters/characters/Character.h"
#include "protocol/Actions.h"

void Actor::ToggleFire(FireChange change, bool isRelayed)
{
    if (isRemote && !isRelayed)
        return;
    bool onFire = change == FireChange::Lit, isSteaming = change == FireChange::PutOut;
    if (!onFire && isOnFire && isSteaming) {
        // Otherwise the flames that the fighter has left here would set it on fire again.
        CellManager::Instance().ExtinguishCellsAt(Position2D(), CellManager::CellType::Fire, true, 1);
        ParticleManager::PlayPFX(PFXType::SteamBurst, Position(), &gameObject());
        if (GameManager::Instance().gameState == GameState::Playing)
            AudioManager::PlayOneShotAt("event:/combat/fire_extinguish", Position());
    }
    const bool isJustFreezing = _isFrozen && ice.timer < 0.1f; // a blast of ice freezes it again in each step
    if (onFire && (_isOnWetFloor || isJustFreezing) && !isRelayed)
        return;

    if (onFire) {
        if (onFirePFX)
            onFirePFX->Play();
        AudioManager::PlayOneShotAt("event:/combat/fire_ignite", Position());
        AudioManager::StopLooping(fireAudioLoop, false);
        fireAudioLoop = AudioManager::PlayLooping("event:/combat/fire_loop", &gameObject());
    } else {
        if (onFirePFX)
            onFirePFX->Stop();
        AudioManager::StopLooping(fireAudioLoop, true);
    }
    if (isOnFire != onFire) {
        isOnFire = onFire;
        if (IsControlledHere())
            SendBrocastMsg(Action::IsFire{onFire, isSteaming});
    }
    fire.timer = 0.0f;
}

void Actor::Burn()
{
    if (!isOnFire)
        return;
    if (fire.timer < burnDuration) {
        fire.timer += GameClock().delta * timeScaler;
        if (_isOnWetFloor || slime.isTiming)
            ToggleFire(FireChange::PutOut);
    } else if (!IsDead()) {
        GetKilled(fire.owner, {ServerKillerType::Fire});
    }
}

void Actor::Freeze()
{
    // Turn frozen fighters so that their faces are visible.
    if (gameObject().Up2D().y > -0.2f)
        RotateSnapTo(Normalized(Vec2(Random::Local().Range(-0.4f, 0.4f), -1.0f)));
    SetIsFrozen(true);
    ice = {};
    ToggleFire(FireChange::PutOut);
}

void Actor::RunFreeze()
{
    if (!_isFrozen)
        return;
    float passed = GameClock().delta;
    // The ice stays while the server hasn't confirmed a reported death, because some hits only kill frozen
    // fighters.
    if (ice.timer < freezeDuration) {
        ice.timer += passed;
    } else if (IsControlledHere() && !IsDying()) {
        Unfreeze();
        AudioManager::PlayOneShotAt("event:/powerups/unfreeze", Position());
    }
    if (ice.chipTimer > 0.0f)
        ice.chipTimer -= passed;
}

void Actor::ChipOutOfFrozen()
{
    if (ice.chipTimer > 0.0f)
        return;
    AudioManager::PlayOneShotAt("event:/combat/hop", Position());
    Random& random = Random::Local();
    float x = random.Range(-1.0f, 1.0f), y = random.Range(-1.0f, 1.0f);
    velocity += Normalized(Vec2(x, y)) * slideFactor;
    if (Animator* anim = Anim())
        anim->SetTrigger("ChipOut");
    if (frozenBlockAnimator)
        frozenBlockAnimator->SetTrigger("Jiggle");
    ice.chipTimer = 0.2f;
    ice.timer += freezeDuration / 12.0f;
    if (IsControlledHere())
        SendBrocastMsg(Action::Attack{OperationTo(gameObject().Up2D())}); // frozen copies chip their ice, too
}

void Actor::Unfreeze()
{
    if (frozenParticles)
        frozenParticles->Play();
    SetIsFrozen(false);
    ice.timer = 0.0f;
    SetIsSlimed(false);
    slime = {};
}

void Actor::FallInHazard()
{
    // The ice sinks with the fighter, without shattering. The second call is for copies, whose owner's
    // message comes later.
    SetIsFrozen(false);
    Actor::SetIsFrozen(false);
    if (Animator* anim = Anim())
        anim->SetBool("IsFalling", false);
    if (character)
        character->FallInHazard();
    physicsCollider->SetEnabled(false);
    DisableColliders();
    ToggleFire(FireChange::PutOut);

    if (LevelManager::Instance().IsPositionOffCliff(Position2D())) {
        Vec3 below = character ? character->gameObject().WorldPose().Point({0.0f, 0.0f, 8.0f}) : Position();
        ParticleManager::PlayPFX(PFXType::CloudPuff, below, nullptr);
    } else {
        ParticleManager::PlayPFX(PFXType::Splash, Position(), nullptr);
        ParticleManager::PlayPFX(PFXType::WaterBubbles, Position(), nullptr);
    }
}

void Actor::GetSquished()
{
    physicsCollider->SetEnabled(false);
    GetExploded();
}

void Actor::GetExploded()
{
    ParticleManager::PlayPFX(PFXType::Splatter, Position(), CharacterColor(), nullptr);
    if (character)
        character->SetIsSquished(true);
    RotateSnapTo({0.0f, -1.0f});
    PrintSplatDecalsOnFloor();
}

void Actor::PrintSplatDecalsOnFloor()
{
    Random& random = Random::Effects();
    for (int i = 0; i < 3; ++i) {
        float x = random.Range(-1.5f, 1.5f), y = random.Range(-1.5f, 1.5f);
        Vec2 point = Position2D() + Vec2(x, y);
        if (Physics::AtPoint(point, obstacleLayer, &gameObject()))
            continue;
        MovingFloor* floor = nullptr;
        IsPointOnMovingFloor(point, floor);
        DecalManager::Instance().SpawnSplatDecal(floor ? &floor->gameObject() : nullptr, ToVec3(point),
                                                 Quat(1.0f, 0.0f, 0.0f, 0.0f), CharacterColor());
    }
}
