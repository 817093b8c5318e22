#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "core/VectorExt.h"
#include "fighters/Player.h"
#include "protocol/Actions.h"
#include "protocol/Limits.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Grenade.h"

void Disc::ForgetOwner()
{
    Player* player = DiscOwner();
    if (!player)
        return;
    if (isGoldenDisc)
        player->thrownGoldenDisc = nullptr;
    else
        std::erase_if(player->thrownDiscs, [this](auto& disc) { return !disc || disc == this; });
}

void Disc::GetPickedUp(bool vanish, bool force)
{
    if (isRemote && !force)
        return;
    if (grenadeInstance)
        grenadeInstance->gameObject().SetActive(false);
    FrameWithCamera(0.0f, 1.5f);
    std::erase_if(GameManager::Instance().activeDiscs, [this](auto& disc) { return !disc || disc == this; });
    if (goldenDiscSpawnPFX)
        goldenDiscSpawnPFX->SetActive(false);
    ForgetOwner();
    Projectile::GetPickedUp(vanish, force);
}

void Disc::Explode(float respawnTime)
{
    if (Player* player = DiscOwner(); player && !isMiniDisc)
        player->RespawnDisc(respawnTime, 1);
    GetPickedUp(false, true); // also removes a copy, since each client explodes its own
}

void Disc::TurnGrey()
{
    SetDiscColors(discColorPublic, false);
    ParticleManager::PlayPFX(PFXType::DiscSpawn, Position(), discColorPublicPFX);
}

void Disc::OwnerJustDied()
{
    const SettingsManager& settings = SettingsManager::Instance();
    if (settings.MatchSettings.deadDiscsArePublic || settings.matchType == MatchType::GoldenDisc)
        Start(BecomePublic());
}

Sequence Disc::BecomePublic()
{
    if (IsAnExplosive())
        co_return;
    MatchType match = SettingsManager::Instance().matchType;
    LevelManager* levels = LevelManager::Find();
    Player* dead = DiscOwner();
    bool isLearning =
        levels && levels->level && levels->level->isTutorialLevel && dead && !dead->hasCompletedTutorial;
    if ((match == MatchType::GoldenDisc && !isGoldenDisc) || match == MatchType::KingOfTheHill ||
        isLearning) {
        if (owner || isMiniDisc) {
            co_await Wait(0.5f);
            SendBrocastThrowGetPickedUpMsg(PickType::Vanished, DiscOwner());
            GetPickedUp(true, false);
        }
        co_return;
    }

    co_await NextFrame();
    FrameWithCamera(0.0f, 1.5f);
    if (isGoldenDisc) {
        co_await Wait(0.5f);
        ForgetOwner();
        owner = nullptr;
    } else if (isMiniDisc) {
        co_await Wait(0.5f);
        SetDiscColors(projectileColor, true);
        if (Player* player = DiscOwner())
            player->needsReplacementDisc = true;
        SendBrocastThrowGetPickedUpMsg(PickType::Vanished, DiscOwner());
        GetPickedUp(true, false);
    } else {
        co_await Wait(1.0f);
        if (owner) {
            ForgetOwner();
            owner = nullptr;
            TurnGrey();
        }
    }
}

void Disc::MultiDiscBurst()
{
    if (isRemote)
        return; // its client decides: there, somebody may have hit it before it could burst
    AudioManager::PlayOneShotAt("event:/powerups/multidisc_burst", Position());
    int count = HasPower(Powerups::ExplosiveDisc) || HasPower(Powerups::FireDisc) ? 4 : 5;
    Ref<Player> player = DiscOwner();
    bool isExplosive = HasPower(Powerups::ExplosiveDisc);
    if (player)
        player->ExpectMiniDiscs(count);
    Action::MiniThrow burst{discPowerup, discId, {}, Normalized(velocity), Position()};
    for (int i = 0; i < count; ++i)
        burst.pieces.push_back(getStaticDiscId());
    for (int i = 0; i < count; ++i)
        SpawnMiniDisc(player, burst, i);
    isMiniDisc = true; // prevents a replacement: its owner gets it back by collecting the pieces
    SendBrocastThrowGetPickedUpMsg(PickType::Burst, player);
    SendBurst(burst);
    GetPickedUp(false, false);
    if (isExplosive && player)
        player->RespawnDisc(3.25f, 1);
}

Disc* Disc::Spawn(Player* player, Vec3 position, Quat rotation)
{
    GameManager& game = GameManager::Instance();
    const Template* discTemplate = game.discTemplate;
    // Limits the discs of players on other clients. A manipulated client could otherwise spawn so many that
    // no phone can keep up.
    const auto isTheirs = [player](const Disc* disc) { return disc && disc->serverOwner == player; };
    if (!discTemplate ||
        (player && !player->IsControlledHere() &&
         std::count_if(game.activeDiscs.begin(), game.activeDiscs.end(), isTheirs) >= Limits::Discs))
        return nullptr;
    Disc* disc = ObjectPool::Spawn<Disc>(*discTemplate, position, rotation);
    if (disc) {
        disc->owner = disc->serverOwner = player;
        disc->isUnconfirmed = player && player->IsControlledHere();
        game.activeDiscs.push_back(disc);
    }
    return disc;
}

Disc* Disc::SpawnMiniDisc(Player* player, const Action::MiniThrow& burst, int index)
{
    float share = burst.pieces.size() > 1 ? float(index) / float(burst.pieces.size() - 1) : 0.5f;
    Quat turn = VectorExt::RotationZFromVectorDirection(burst.direction) * TurnZ(share * 180.0f - 90.0f);
    Disc* disc = Spawn(player, burst.position, turn);
    if (!disc)
        return nullptr;
    disc->discPowerup = burst.discPowerup & ~Powerups::MultiDisc;
    disc->throwDirection = disc->gameObject().Up2D();
    disc->isRemote = player && !player->IsControlledHere();
    disc->discId = burst.pieces[size_t(index)];
    disc->Init(Disc::Launch{.isMini = true});
    if (disc->HasPower(Powerups::ExplosiveDisc) && disc->grenadeInstance) {
        disc->grenadeInstance->parentDisc = disc;
        disc->grenadeInstance->discOwner = player;
        disc->grenadeInstance->gameObject().SetActive(true);
        disc->grenadeInstance->explosiveTimer = 0.931f + 0.1f * float(index);
    }
    if (disc->IsOwnerDead())
        disc->OwnerJustDied(); // a dead owner can't collect it
    return disc;
}
