#include "arena/FallingFloor.h"

#include "arena/AudioManager.h"
#include "arena/CellManager.h"
#include "arena/DecalManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "engine/animation/Easing.h"
#include "engine/data/Random.h"
#include "engine/render/Renderer.h"
#include "online/ServerConfig.h"
#include "throwables/Powerup.h"
#include "throwables/Projectile.h"

COMPONENT(FallingFloor)

// Online this is real time, so that a tile falls at the same time on all clients, even on one that stalls.
static float FrameTime()
{
    return ServerConfig::ins.mRemoteMode ? GameClock().realDelta : GameClock().delta;
}

void FallingFloor::OnStart()
{
    if (!floor)
        floor = gameObject().Find("Floor");
    if (!floor)
        return;
    if (!floorRenderer)
        floorRenderer = floor->Get<Renderer>();
    floorStartPos = floorTargetPos = floor->Position();
    if (floorRenderer)
        floorStartColor = floorRenderer->GetColor();
    floorEndColor = floorStartColor.WithAlpha(flashOpacity);
}

void FallingFloor::StartFalling(float secondsAgo)
{
    fallState = FallState::Warning;
    if (ServerConfig::ins.mRemoteMode)
        warningTimer = secondsAgo - FrameTime(); // Warn adds this frame's time again
    floorCrackingLoop = AudioManager::PlayLooping("event:/environment/floor_cracking", &gameObject());
    if (const auto* box = Get<BoxCollider>())
        LevelManager::Instance().TagAreaAsOutOfBounds(Position(), box->size * 0.5f, gameObject().Rotation());
}

void FallingFloor::OnFrame()
{
    if (fallState == FallState::Warning)
        Warn();
    else if (fallState == FallState::Falling)
        Sink();
}

void FallingFloor::Warn()
{
    float frame = FrameTime();
    warningTimer += frame;
    // If the round is decided during the warning, the tile stays.
    const Level* level = LevelManager::Instance().level;
    if (!level || !level->isFallingApart) {
        AudioManager::StopLooping(floorCrackingLoop, true);
        return;
    }
    if (shakeTimer < shakeDuration) {
        shakeTimer += frame;
    } else {
        Random& random = Random::Effects();
        shakeTimer = 0.0f;
        floorTargetPos = floorStartPos + Vec3{random.Range(-0.2f, 0.2f), random.Range(-0.2f, 0.2f), 0.0f};
    }
    if (floor)
        floor->SetPosition(Lerp(floor->Position(), floorTargetPos, 100.0f * frame));
    if (floorRenderer)
        floorRenderer->SetColor("_Color",
                                Lerp(floorStartColor, floorEndColor, warningTimer / warningDuration));
    if (warningTimer >= warningDuration)
        BreakOff();
}

// Turns the tile into a pit, and removes powerups, fire, ice and decals from it.
void FallingFloor::BreakOff()
{
    fallState = FallState::Falling;
    gameObject().SetLayer(Layers::Default);
    AudioManager::PlayOneShotAt("event:/environment/floor_sink", Position());
    AudioManager::StopLooping(floorCrackingLoop, true);

    const Collider* area = Get<Collider>();
    if (!area)
        return;
    LevelManager::Instance().RescanGraphArea(area->Bounds(), true);
    if (const auto* box = Get<BoxCollider>()) {
        std::array<Collider*, 32> found;
        for (Collider* object :
             Physics::InBox(Position2D(), box->size, gameObject().Angle(), Layers::Collectables, found))
            if (object->gameObject().Is(Tags::Powerup))
                if (auto* powerup = object->GetInParents<Powerup>())
                    powerup->FallInHazard();
    }
    CellManager::Instance().ExtinguishCellsTouchingCollider2D(*area, false);
    DecalManager::Instance().RemoveDecalsTouchingCollider(*area);
}

void FallingFloor::Sink()
{
    fallTimer += FrameTime();
    if (floor) {
        float depth = fallDistance * Easing::EaseOut(Clamp01(fallTimer / fallDuration));
        floor->SetPosition(floorStartPos + Vec3(0.0f, 0.0f, depth));
    }
    if (fallTimer < fallDuration)
        return;
    fallState = FallState::Fallen;
    if (floorRenderer)
        floorRenderer->isVisible = false;
    DeactivateObjectsOnTile();
}

void FallingFloor::DeactivateObjectsOnTile()
{
    PoolVector<GameObject*> onTile;
    if (floor)
        floor->VisitTree(true, [&](const GameObject& at) {
            onTile.push_back(&const_cast<GameObject&>(at));
            return false;
        });
    for (GameObject* object : onTile) {
        if (object->Get<Projectile>()) {
            object->SetParent(nullptr); // it belongs to a pool, not to the tile
            object->ForgetPastPoses();
        }
        object->SetActive(false);
    }
}

void FallingFloor::OnDisabled()
{
    AudioManager::StopLooping(floorCrackingLoop, true);
}
