#include "throwables/Powerup.h"

#include <bit>

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/LevelManager.h"
#include "arena/MovingObstacle.h"
#include "arena/ParticleManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/Tags.h"
#include "engine/animation/Animator.h"
#include "engine/data/Localization.h"
#include "fighters/AlertBar.h"
#include "fighters/Player.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "throwables/Explosion.h"
#include "throwables/PowerupKind.h"

COMPONENT(Powerup)

std::string Powerup::GetPowerupNameString(PowerupType powerupType)
{
    const PowerupKind* kind = PowerupKind::Find(powerupType);
    return kind && !kind->term.empty() ? Localization::Text(kind->term) : std::string();
}

std::string_view Powerup::GetPowerupLabel(PowerupType powerupType)
{
    const PowerupKind* kind = PowerupKind::Find(powerupType);
    return kind ? kind->label : std::string_view();
}

int Powerup::GetPowerIndex() const
{
    uint32_t bits = uint32_t(power);
    return std::has_single_bit(bits) ? std::countr_zero(bits) + 1 : 0;
}

void Powerup::setId()
{
    CountId = CountId >= 100 ? 1 : CountId + 1;
    Id = CountId;
}

void Powerup::OnEnabled()
{
    if (Camera3D* camera = Camera3D::Find())
        camera->AddCameraTarget(gameObject(), 0.85f, 2.0f);
    powerupState = PowerupState::Locked;
    for (GameObject* shine : {sparkles.Get(), glow.Get()})
        if (shine)
            shine->SetActive(true);
}

void Powerup::OnStart()
{
    animator = GetInChildren<Animator>();
    if (auto* circle = Get<CircleCollider>())
        colliderRadius = circle->WorldRadius();
}

void Powerup::OnFrame()
{
    if (isLost) // tried again each frame, in case this client is the host by now
        HandleLoss();
    if (book)
        book->SetLocalRotation(book->LocalRotation() * TurnZ(60.0f * GameClock().delta));
}

bool Powerup::IsTaken() const
{
    const auto* volume = Get<Collider>();
    return !volume || !volume->IsEnabled();
}

PowerupType Powerup::GetCollected(Player& player)
{
    if (IsTaken())
        return Powerups::None;
    if (power == Powerups::None)
        power = LevelManager::Instance().SelectRandomPower(&player, nullptr);
    LevelManager::Instance().CyclePossiblePowerups(power);
    Get<Collider>()->SetEnabled(false);
    Color colour = ColorManager::Instance().powerupColor;
    if (AlertBar* bar = player.alertBar) {
        bar->ShowPowerup(power, 2.0f);
        colour = bar->GetPowerupColor(power);
    }
    if (animator)
        animator->SetTrigger("GetCollected");
    ParticleManager::PlayPFX(PFXType::SparkleBurst, Position(), colour);
    for (GameObject* shine : {sparkles.Get(), glow.Get()})
        if (shine)
            shine->SetActive(false);
    Start(DestroyAfterDelay());
    powerupState = PowerupState::Collected;
    return power;
}

Sequence Powerup::DestroyAfterDelay()
{
    co_await Wait(0.2f);
    Destroy();
}

void Powerup::Destroy()
{
    GameManager& game = GameManager::Instance();
    if (game.activePowerup == this)
        game.activePowerup = nullptr;
    std::erase_if(game.spawnedPowerups, [this](auto& one) { return !one || one == &gameObject(); });
    if (Camera3D* camera = Camera3D::Find())
        camera->RemoveCameraTarget(gameObject(), 0.5f);
    gameObject().Destroy();
}

void Powerup::FallInHazard()
{
    ParticleManager::PlayPFX(PFXType::Splash, Position());
    HandleLoss();
}

void Powerup::Shatter()
{
    ParticleManager::PlayPFX(PFXType::SparkleBurst, Position(), ColorManager::Instance().powerupColor);
    AudioManager::PlayOneShotAt("event:/powerups/destroy_power", Position());
    Destroy();
}

// Online only the host reports the loss, and all clients shatter the powerup when the server has passed that
// on. Until then the server sends no other powerup.
void Powerup::HandleLoss()
{
    if (!ServerConfig::ins.mRemoteMode)
        return Shatter();
    GameManager& game = GameManager::Instance();
    isLost = !game.IsHost();
    if (!isLost)
        LoginHelper::SendPowerUpGet(game.getMyPlayer().userInfo->UserID, 0, 0);
}

void Powerup::OnTriggerEnter(Collider& collider)
{
    GameObject& object = collider.gameObject();
    if (object.Is(Tags::Explosion) || object.Is(Tags::ExplosionFire)) {
        auto* blast = collider.GetInParents<Explosion>();
        Player* owner = blast ? blast->owner.Get() : nullptr;
        if (ServerConfig::ins.mRemoteMode && owner) {
            // The client of the explosion's owner decides: on others the explosion may be in another place.
            if (!owner->IsControlledHere())
                return;
            LoginHelper::SendPowerUpGet(owner->userInfo->UserID, 0, 0);
        }
        Destroy();
        return;
    }
    auto* block = object.Is(Tags::MovingObstacle) ? collider.Get<MovingObstacle>() : nullptr;
    if (!block || block->movementState != MovingObstacle::MovementState::Moving)
        return;
    Vec2 away = Normalized(Position2D() - block->Position2D());
    if (!block->isRotatingObstacle && glm::dot(Normalized(block->velocity), away) <= 0.0f)
        return;
    HandleLoss();
}

void Powerup::OnTriggerStay(Collider& collider)
{
    GameObject& floor = collider.gameObject();
    if (floor.Is(Tags::MovingFloor) && gameObject().Parent() != &floor && collider.Contains(Position2D()))
        gameObject().SetParent(&floor);
}

void Powerup::OnTriggerExit(Collider& collider)
{
    if (collider.gameObject().Is(Tags::MovingFloor) && gameObject().IsActive())
        gameObject().SetParent(nullptr);
}

void Powerup::OnStep()
{
    if (isMoving)
        Slide();
}

Vec2 Powerup::CheckForCollisions(Vec2 vel)
{
    Vec2 way = Normalized(vel);
    Hit wall = Physics::CastCircle(Position2D(), colliderRadius, way, glm::length(vel) * Clock::Step,
                                   obstaclesLayer, &gameObject());
    if (!wall)
        return vel;
    velocity = glm::reflect(vel, wall.Normal());
    return wall.centre - Position2D() - way * 0.01f;
}

void Powerup::StopBeingCollected()
{
    if (animator)
        animator->SetBool("IsBeingCollected", false);
}

void Powerup::Slide()
{
    if (glm::length(velocity) <= 0.5f) {
        isMoving = false;
        return;
    }
    velocity *= Clamp01(1.0f - drag * Clock::Step);
    SetPosition2D(Position2D() + CheckForCollisions(velocity) * Clock::Step);
    if (!Physics::InCircle(Position2D(), colliderRadius, LevelManager::Instance().floorLayers,
                           &gameObject())) {
        isMoving = false; // otherwise it would fall again in the next step
        FallInHazard();
    }
}
