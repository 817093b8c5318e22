#include "arena/Switch.h"

#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/ExpressiveObstacle.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingDoor.h"
#include "arena/MovingObstacle.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "fighters/Actor.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "protocol/Actions.h"
#include "throwables/Projectile.h"
#include "throwables/VFXRico.h"

COMPONENT(Switch)

void Switch::OnStart()
{
    if (!anim)
        anim = Get<Animator>();
    if (anim)
        anim->SetBool("Activated", false);
    if (!flashRenderer)
        if (GameObject* lever = gameObject().Find("LeverSwitch/Lever"))
            flashRenderer = lever->Get<Renderer>();
    for (MovingObstacle* obstacle : movingObstacles)
        if (auto* statue = obstacle ? obstacle->Get<ExpressiveObstacle>() : nullptr)
            expressiveObstacles.emplace_back(statue);
}

void Switch::OnTriggerEnter(Collider& collider)
{
    if (cooldownTimer > 0.0f || !isActive ||
        Physics::Line(Position2D(), collider.Position2D(), Layers::Obstacle, &gameObject()))
        return;

    Actor* activator = nullptr;
    Color colour;
    if (collider.gameObject().GetLayer() == Layers::Projectile) {
        const auto* disc = collider.GetInParents<Projectile>();
        if (!disc || !IsHitBy(*disc))
            return;
        activator = disc->owner;
        colour = disc->projectileColor;
    } else {
        // The tutorial's lever must be hit with a melee attack or a disc, because players should learn these.
        // Running into it doesn't count.
        const GameObject& volume = collider.gameObject();
        if (willCompleteTutorial && !volume.Is(Tags::MeleeCollider) && !volume.Is(Tags::DisarmCollider))
            return;
        // A fighter's trigger volumes are children of the fighter.
        GameObject* parent = collider.gameObject().Parent();
        activator = parent ? parent->GetInParents<Actor>() : nullptr;
        if (!activator)
            return;
        colour = activator->CharacterColor();
    }
    // A disc without an owner may fly differently on each client. So only the host's disc counts, and the
    // host tells the other clients.
    GameManager& game = GameManager::Instance();
    if (!activator && ServerConfig::ins.mRemoteMode && game.IsControlHost())
        activator = &game.getMyPlayer();
    else if (activator ? activator->isRemote : ServerConfig::ins.mRemoteMode)
        return;
    Activate(activator, false);
    ShowRicochet(collider, colour);
    if (activator && activator->playerID == 0)
        game.events.leverFlipped.Raise();
}

// Whether the disc can flip the lever. From behind it only can if it was thrown right next to the lever.
bool Switch::IsHitBy(const Projectile& disc) const
{
    if (glm::dot(Normalized(disc.velocityStored), gameObject().Up2D()) < 0.1f)
        return true;
    const Actor* thrower = disc.owner;
    return disc.movement == Projectile::Movement::Throwing && thrower &&
           glm::distance(disc.Position2D(), thrower->Position2D()) <
               3.0f * Projectile::projectileColliderRadius;
}

void Switch::ShowRicochet(const Collider& collider, Color colour)
{
    GameManager& game = GameManager::Instance();
    const Template* spark = game.VFXRico;
    if (!spark)
        return;
    Vec3 towards = collider.Position() - Position();
    game.newVFXRico = ObjectPool::Spawn<VFXRico>(*spark, Position(), LookRotation(Normalized(towards)));
    if (game.newVFXRico)
        game.newVFXRico->Emit(colour, 100.0f);
}

void Switch::Activate(Actor* activator, bool force, std::optional<int> roundTime)
{
    if (activator && activator->isRemote && !force)
        return;
    const int at = roundTime.value_or(int(GameManager::Instance().roundTimer * 1000.0f));
    if (oneShotOnly) {
        isActive = false;
        Camera3D::Instance().RemoveCameraTarget(gameObject(), 2.0f);
    }
    if (activator) {
        activatorColor = activator->CharacterColor();
        if (flashRenderer)
            flashRenderer->SetColor("_IllumColor", activatorColor);
    }
    if (anim)
        anim->SetBool("Activated", true);

    for (MovingObstacle* obstacle : movingObstacles)
        if (obstacle)
            obstacle->Toggle(activator, double(at) / 1000.0);
    for (MovingDoor* door : movingDoors)
        if (door)
            door->ToggleTargetPosition(activator);
    for (ExpressiveObstacle* statue : expressiveObstacles)
        if (statue)
            statue->SetFacialExpression(FacialExpression::happy, 0.5f);

    if (auto* player = As<Player>(activator)) {
        ++player->metadata.FlippedSwitches;
        if (willCompleteTutorial) {
            player->hasCompletedTutorial = true;
            LevelManager::Instance().OnTutorialSwitchFlipped();
        }
        if (player->IsControlledHere())
            player->SendBrocastMsg(Action::Switch{Id, at});
    }
    cooldownTimer = cooldownDur;
    AudioManager::PlayOneShotAt("event:/environment/switch", Position());
    Camera3D::Instance().Shake(0.2f, 0.1f);
}

void Switch::ActivateAfterDelay(float delay)
{
    Start(ActivateLater(delay));
}

Sequence Switch::ActivateLater(float delay)
{
    co_await Wait(delay);
    if (!isActive)
        co_return;
    Activate(nullptr, false);
    GameManager::Instance().events.leverFlipped.Raise();
}

void Switch::OnFrame()
{
    float frame = GameClock().delta;
    if (cooldownTimer > 0.0f) {
        cooldownTimer -= frame;
        if (cooldownTimer <= 0.0f && anim)
            anim->SetBool("Activated", false);
    }
    const Level* level = LevelManager::Instance().level;
    if (!willCompleteTutorial || !isActive || !level || !level->isTutorialLevel || !GameManager::IsPlaying())
        return;
    tutorialPromptTime -= frame;
    if (tutorialPromptTime <= 0.0f) {
        tutorialPromptTime = 1.0f;
        ParticleManager::PlayPFX(PFXType::DiscSpawn, gameObject().WorldPose().Point({0.4f, 1.65f, 0.0f}));
    }
}
