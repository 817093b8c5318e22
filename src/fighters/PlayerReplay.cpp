// Handles messages about a player from the server and from other clients. A copy repeats each action of its
// owner. The owner's client has already done it. It only handles what begins on all clients at the same time,
// when the server relays the message: falls, revivals, the golden disc, chosen powerups, the shrinking arena,
// deaths and statistics.
#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/Switch.h"
#include "arena/WobblyObstacle.h"
#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "fighters/DeathCollider.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "input/RemoteController.h"
#include "online/MsgListener.h"
#include "online/StateAge.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "protocol/messages/PlayMessages.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"
#include "throwables/Teleportal.h"

namespace {

constexpr float explosiveRespawn = 3.25f; // seconds, after a disc has burst into grenades

// Returns the golden disc, or null while a player holds it.
Disc* GoldenDisc()
{
    for (Disc* disc : GameManager::Instance().activeDiscs)
        if (disc && disc->isGoldenDisc)
            return disc;
    return nullptr;
}

// Returns the plain disc with this id. If there are several, it is the one nearest to `place`.
Disc* NearestDisc(int id, Vec3 place)
{
    Disc* nearest = nullptr;
    float best = std::numeric_limits<float>::max();
    for (Disc* disc : GameManager::Instance().activeDiscs) {
        if (!disc || disc->isGoldenDisc || disc->discId != id)
            continue;
        if (float distance = glm::distance(disc->Position2D(), Flat(place)); distance < best) {
            best = distance;
            nearest = disc;
        }
    }
    return nearest;
}

} // namespace

// Applies each kind of action to the player that it is about.
struct Player::Replay {
    Player& player;

    Disc* FindThrown(int id) const
    {
        for (Disc* disc : player.thrownDiscs)
            if (disc && disc->discId == id)
                return disc;
        for (Disc* disc : GameManager::Instance().activeDiscs) // some no longer belong to the player
            if (disc && disc->isRemote && !disc->isGoldenDisc && disc->discId == id &&
                disc->serverOwner == &player)
                return disc;
        return nullptr;
    }
    // Returns the golden disc if it has this id, and this player was the last to throw or hold it.
    Disc* OwnGoldenDisc(int id) const
    {
        Disc* golden = GoldenDisc();
        return golden && golden->discId == id && golden->serverOwner == &player ? golden : nullptr;
    }
    Disc* ThrownOrGolden(int id) const
    {
        Disc* disc = FindThrown(id);
        return disc ? disc : OwnGoldenDisc(id);
    }
    Disc* GoldenOrThrown(int id) const
    {
        Disc* golden = OwnGoldenDisc(id);
        return golden ? golden : FindThrown(id);
    }

    Disc* FindTaken(const Action::ThrowPickedUp& taken) const
    {
        Disc* plain = NearestDisc(taken.discId, taken.position);
        // If the player has taken the golden disc, an earlier message has said so. Its id may be different
        // here, because somebody else may have taken it at the same moment and lost it since.
        Disc* golden = player._hasGoldenDisc == HoldingGoldenDisc::IsHolding ? GoldenDisc() : nullptr;
        const auto away = [&](const Disc& disc) {
            return glm::distance(disc.Position2D(), Flat(taken.position));
        };
        return golden && (!plain || away(*golden) < away(*plain)) ? golden : plain;
    }

    // Ends states of a copy that would have prevented its owner's action. Messages can be late.
    void EndPause() const
    {
        player.SetIsStunned(false);
        player.isShowingOff = false;
    }
    void operator()(const Action::Dash& dash) const
    {
        EndPause();
        if (auto* remote = player.Get<RemoteController>())
            remote->Enqueue(dash);
    }
    // Turns a copy in the direction of its owner's action.
    void Face(Vec2 direction) const
    {
        EndPause();
        player.StopAiming();
        player.RotateSnapTo(Normalized(direction));
    }
    void operator()(const Action::Attack& swing) const
    {
        if (!player.IsAlive())
            return;
        if (player.IsFrozen())
            return player.ChipOutOfFrozen();
        player.setForcePosition(ToVec3(swing.position, zPos));
        Face(swing.direction);
        auto* remote = player.Get<RemoteController>();
        if (player.Attack(true) && remote)
            remote->CatchUp(StateAge::Seconds());
    }
    // Returns by how far an attack's collider misses the victim, either where they are now, or where they
    // were when the attacker's client showed them. Negative if it hits.
    static float MissDistance(const Player& victim, const Collider& strikeCollider)
    {
        float least = Physics::Between(strikeCollider, *victim.damageCollider).distance;
        const int steps = victim.hittablePositions.Count(), late = int(StateAge::RoundTrip() / Clock::Step);
        for (int i = std::max(steps - late, 0); i < steps; ++i) {
            const Vec2 place = victim.hittablePositions[i];
            if (Physics::Line(place, strikeCollider.Position2D(), victim.obstacleLayer, &victim.gameObject()))
                continue;
            const float away = strikeCollider.Contains(place)
                                   ? 0.0f
                                   : glm::distance(place, strikeCollider.NearestOnEdge(place));
            least = std::min(least, away - victim.damageCollider->WorldRadius());
        }
        return least;
    }
    // The attacker's client has seen a hit on a player of this client. Clients never agree exactly on
    // positions, so a near miss here still counts. With a wider miss, the player has clearly dodged it.
    void operator()(const Action::Strike& strike) const
    {
        constexpr float swingTolerance = 2.0f, discTolerance = 1.0f; // a body's width, and half of it
        const bool isSwing = strike.discId == noDisc;
        Collider* strikeCollider = nullptr;
        if (isSwing && (player.isLunging || player.IsDashing()) && !player.IsDead())
            strikeCollider = player.lastAttackCollider;
        else if (const Disc* disc = isSwing ? nullptr : FindThrown(strike.discId))
            strikeCollider = disc->projectileCollider;
        for (Player* victim : std::vector(GameManager::Instance().players)) {
            if (!strikeCollider || !victim->IsControlledHere() ||
                victim->userInfo->RoomIndex != strike.victim || victim->IsObstacleBetween(*strikeCollider) ||
                MissDistance(*victim, *strikeCollider) >= (isSwing ? swingTolerance : discTolerance))
                continue;
            if (strikeCollider != player.physicsCollider)
                victim->OnDamageColliderTriggered(*strikeCollider);
            else if (!victim->IsDashing() && player.dash.pushed != victim) // not yet pushed, nor dashed away
                victim->CollisionEnter2D(Normalized(victim->Position2D() - player.Position2D()),
                                         *strikeCollider);
        }
    }
    void operator()(const Action::Stun& stun) const
    {
        if (player.IsAlive())
            player.BeginStun(stun.facing, stun.duration);
    }
    void operator()(const Action::Throw& thrown) const
    {
        player.StopAiming();
        // The player's death in a fall may have overtaken the throw.
        if (player.IsDead())
            return;
        Face(thrown.direction);
        player.ThrowDisc(&thrown);
    }
    void operator()(const Action::ThrowHeldStart& aim) const
    {
        if (!player.IsAlive())
            return;
        player.Aim(aim.aimTimer);
        player.isStartThrowHeld = true; // so that a client that takes over the player ends the aim
    }
    void operator()(const Action::ThrowHeldEnd&) const
    {
        player.isStartThrowHeld = false;
        player.StopAiming();
    }
    void operator()(const Action::Fall& fall) const
    {
        if (player.isRemote && player.IsAlive())
            player.SyncOperationMsg(fall);
        if (auto* remote = player.Get<RemoteController>())
            remote->ResetOperationQueue(); // earlier dashes must not end the fall
        player.StartFall();
    }
    void operator()(const Action::FallEnd&) const
    {
        player.FallSaved(true);
        AudioManager::PlayOneShotAt("event:/combat/footstep", player.Position());
    }
    void operator()(const Action::Teleportal& jump) const
    {
        if (Teleportal* portal = FindPortal(jump.portalId)) {
            player.JumpThrough(*portal);
            player.syncPosition = player.Position();
        }
    }
    void operator()(const Action::Switch& flip) const
    {
        if (const Level* level = LevelManager::Instance().level)
            for (::Switch* lever : std::vector(level->allSwitches))
                if (lever && lever->Id == flip.switchId)
                    lever->Activate(&player, true, flip.roundTime);
    }
    void operator()(const Action::DestructableObstacle& knock) const
    {
        const Level* level = LevelManager::Instance().level;
        if (!level || knock.obstacleId <= 0)
            return;
        const InteractiveObstacle* knocked = nullptr;
        for (InteractiveObstacle* scenery : std::vector(level->allInteractiveObstacles))
            if (scenery && scenery->Id == knock.obstacleId) {
                scenery->Interact(knock.force);
                knocked = scenery;
            }
        if (knock.isMelee && dynamic_cast<const WobblyObstacle*>(knocked))
            AudioManager::PlayOneShotAndSetParameter(knocked->RicochetSound(), "velocity", 1.0f,
                                                     &player.gameObject());
    }
    void operator()(const Action::IsFrozen& ice) const
    {
        if (ice.isFrozen && player.IsDead())
            return; // sent before the owner knew of the death; there may be a new shield since
        player.ice = {};
        if (ice.isFrozen)
            player.StopShield();
        if (!GameManager::IsInPlay())
            return; // a new round removes the ice, but the shield is still lost
        player.Actor::SetIsFrozen(ice.isFrozen);
        if (ice.isFrozen) {
            player.Actor::Freeze();
        } else if (!player.IsDead()) { // otherwise the ice has sunk or burst with the body
            player.Unfreeze();
            AudioManager::PlayOneShotAt("event:/powerups/unfreeze", player.Position());
        }
        player.setFrozen(ice.isFrozen);
    }
    void operator()(const Action::IsFire& fire) const
    {
        if (fire.isOnFire && player.IsDead()) // sent before the owner knew of the death
            return;
        player.ToggleFire(fire.isOnFire     ? FireChange::Lit
                          : fire.isSteaming ? FireChange::PutOut
                                            : FireChange::Over,
                          true);
    }
    void operator()(const Action::Rivive& revival) const
    {
        player.deathCollider->Close();
        if (!player.IsDead()) {
            if (!player.IsControlledHere() && player.isSpawningIn)
                player.setForcePosition(revival.position); // this client has chosen another place
        } else if (!player.respawnRoutine.IsRunning()) {
            player.Revive(revival.position);
        } else if (!player.IsControlledHere() && GameManager::IsPlaying()) {
            GameManager::Instance().PutBackInPlay(player, revival.position);
        }
        if (SettingsManager::Instance().matchType == MatchType::GoldenDisc && GameManager::IsPlaying())
            MakeRoom();
    }
    // Two players who respawn at the same moment may choose the same place, each on their own client. Then
    // the later one in the room's order moves to another. The respawn doesn't start again, or a cheating
    // client could keep them out of play for ever.
    void MakeRoom() const
    {
        for (Player* other : GameManager::Instance().players)
            if (other->IsControlledHere() && other->isSpawningIn &&
                other->PlaceInRoom() > player.PlaceInRoom() &&
                glm::distance(other->Position2D(), player.Position2D()) < 1.0f) {
                other->setForcePosition(LevelManager::Instance().FindRandomPlayerRespawnPoint());
                other->ForgetPastPoses();
                other->SendBrocastMsg(Action::Rivive{other->Position()});
            }
    }
    void operator()(const Action::Emoji& emoji) const { player.ShowEmoji(emoji.index); }
    void operator()(const Action::Gesture& gesture) const
    {
        if (gesture.type == GestureType::AskForRevival)
            player.EmitSkullParticle();
        else if (gesture.type == GestureType::DropIn)
            player.ShowDropIn();
        else if (player.IsAlive())
            player.ShowOff(gesture.type, gesture.facing);
    }
    void operator()(const Action::Metadata& metadata) const
    {
        player.sentMetadata = metadata.all;
        if (!player.IsControlledHere())
            player.metadata = metadata.all;
    }

    void operator()(const Action::ThrowState& state) const
    {
        const bool isGolden = state.isGoldenDisc.value_or(0) == 1;
        if (Disc* disc = ThrownOrGolden(state.discId))
            disc->SyncState(state.movement, state.position, state.recall.value_or(0.0f));
        else if (isGolden && state.movement == DiscMovement::Dropped && !GoldenDisc() &&
                 !player.OtherPlayerHasGoldenDisc())
            // The disc was there before this client joined the round, and nobody has taken it since.
            (*this)(Action::SpawnGoldenDisc{state.discId, state.position});
    }
    void operator()(const Action::ThrowPickedUp& taken) const
    {
        if (taken.discId == noDisc)
            return SetDiscsInHand(taken.discsInHand);
        player.StopAiming();
        Disc* disc = taken.type == PickType::GoldenReset ? GoldenOrThrown(taken.discId) : FindTaken(taken);
        if (!disc)
            return; // a player of this client has already taken it
        // A player of this client took the golden disc at the same moment, and has thrown it since. Clients
        // for which the other player had it show this throw as a plain disc, which must be removed.
        if (disc->discId != taken.discId)
            disc->SendBrocastThrowGetPickedUpMsg(PickType::GoldenReset, nullptr);
        disc->SyncState(taken.movement, taken.position);
        disc->isRemote = true; // this client may have simulated it until now
        Collider* volume = disc->projectileCollider;
        switch (taken.type) {
        case PickType::PickedUp:
            if (taken.isMiniDisc)
                player.PickUpMiniDisc(*volume, true);
            else
                player.PickUpDisc(volume, true);
            // There is only one golden disc. This player's may have been shown here as a plain one, while
            // another was still in the arena.
            if (Disc* golden = player._hasGoldenDisc == HoldingGoldenDisc::IsHolding ? GoldenDisc() : nullptr)
                golden->GetPickedUp(true, true);
            break;
        case PickType::GoldenReset:
            disc->ShowGoldenLoss();
            disc->GetPickedUp(false, true);
            break;
        case PickType::Burst:
            if (disc->discPowerup & PowerupType::ExplosiveDisc)
                player.RespawnDisc(explosiveRespawn, 1);
            disc->GetPickedUp(false, true);
            break;
        case PickType::Vanished:
            disc->GetPickedUp(true, true);
            break;
        case PickType::Exploded:
            break;
        }
    }
    void SetDiscsInHand(int discs) const
    {
        if (player.HasDiscs() < discs)
            player.PickUpDisc();
        player.SetHasDiscs(std::clamp(discs, 0, 2));
    }
    void operator()(const Action::ThrowTeleportal& jump) const
    {
        Teleportal* portal = FindPortal(jump.portalId);
        if (Disc* disc = portal ? ThrownOrGolden(jump.discId) : nullptr)
            disc->DiscTeleportal(*portal);
    }
    void operator()(const Action::ThrowStateChange& rest) const
    {
        Disc* disc = GoldenOrThrown(rest.discId);
        if (disc && rest.change == 0)
            disc->FreeChangeToDrop();
    }
    void operator()(const Action::MiniThrow& burst) const
    {
        AudioManager::PlayOneShotAt("event:/powerups/multidisc_burst", burst.position);
        player.ExpectMiniDiscs(int(burst.pieces.size()));
        for (size_t i = 0; i < burst.pieces.size(); ++i)
            Disc::SpawnMiniDisc(&player, burst, int(i));
    }
    void operator()(const Action::DropDisc& drop) const
    {
        if (drop.type == DropType::Disarmed)
            player.GetDisarmed(drop.disarmDirection);
        for (const Action::DroppedDisc& disc : drop.discs)
            player.ServerDropDisc(disc.discId, disc.direction, disc.position, disc.isGoldenDisc);
    }

    void operator()(const Action::GoldsThrowState& golden) const
    {
        player.SetHasGoldenDisc(golden.state);
        if (Disc* disc = player.thrownGoldenDisc; disc && golden.state == HoldingGoldenDisc::IsDropped)
            disc->owner = nullptr;
        player.thrownGoldenDisc = nullptr;
    }
    void operator()(const Action::SpawnGoldenDisc& golden) const
    {
        if (SettingsManager::Instance().matchType == MatchType::GoldenDisc)
            GameManager::Instance().ServerSpawnGoldenDisc(golden.discId, golden.position, player);
    }

    void operator()(const Action::SelectPower& choice) const
    {
        if (choice.power == PowerupType::Shield && player.unconfirmedShields > 0)
            --player.unconfirmedShields; // already given, and possibly lost again
        else
            player.StartPowerup(choice.power);
    }
    void operator()(const Action::PowerupDisguise& disguise) const
    {
        if (!player.IsDead()) // death has ended the disguise
            player.disguise->setDisguised(disguise.isDisguised, disguise.prop);
    }
    void operator()(const Action::PowerupTeleport& jump) const
    {
        if (Disc* disc = GoldenOrThrown(jump.discId))
            player.TeleportServer(*disc);
    }
    void operator()(const Action::ShrinkingBounds& shrink) const
    {
        LevelManager& levels = LevelManager::Instance();
        const float now = GameManager::Instance().roundTimer;
        float ago = now - shrink.roundTime.value_or(now);
        // roundTimer doesn't include this frame yet. So the start may seem to be in the future, but by at
        // most the length of this frame.
        if (GameManager::IsPlaying())
            ago = std::max(ago, -GameClock().realDelta);
        if (!player.IsControlledHere())
            levels.StartShrinkingLevelBoundary(shrink.position, true, levels.levelBoundaryOwner, ago);
        levels.levelBoundaryOwner = player;
    }
    void operator()(const Action::Shield& hit) const
    {
        if (player.IsDead()) // sent before the owner knew of the death
            return;
        if (hit.hit == ShieldHit::Disc)
            player.Ricochet(ToVec3(hit.spark, player.Position().z), hit.direction, 90.0f);
        player.StopAiming();
        player.velocity = Vec2(0.0f);
        player.ShieldTakesDamage(true);
    }

    static Teleportal* FindPortal(int id)
    {
        if (const Level* level = LevelManager::Instance().level)
            for (Teleportal* portal : level->allTeleportals)
                if (portal && portal->Id == id && portal->exit)
                    return portal;
        return nullptr;
    }
};

void Player::Listen(bool isOn)
{
    if (!isOn)
        return StopListening(*this);
    using L = ListenerType;
    MsgListener::AddListener(L::C2C_Actor_Brocast, this, &Player::OnBrocast);
    MsgListener::AddListener(L::MP2C_Actor_Kill, this, &Player::OnKill);
    MsgListener::AddListener(L::MP2C_Actor_Revive, this, &Player::OnRevive);
    MsgListener::AddListener(L::C2C_PowerUpGet, this, &Player::OnPowerUpGet);
    MsgListener::AddListener(L::C2C_Actor_SwitchGoldState, this, &Player::OnSwitchGoldState);
    MsgListener::AddListener(L::C2C_Actor_SwitchFouces, this, &Player::OnSwitchFouces);
}

bool Player::IsAbout(int64_t userId) const
{
    return userInfo && userInfo->UserID == userId;
}

void Player::OnBrocast(const C2C_Actor_Brocast& message)
{
    if (!IsAbout(message.UserID))
        return;
    const std::optional<FighterAction> action = FighterAction::Read(message);
    if (!action) {
        Log::Warning("Ignored an invalid action of type {0}", message.Type);
        return;
    }
    const Action::Any& any = *action;
    const bool beginsEverywhere = std::holds_alternative<Action::Fall>(any) ||
                                  std::holds_alternative<Action::Rivive>(any) ||
                                  std::holds_alternative<Action::SpawnGoldenDisc>(any) ||
                                  std::holds_alternative<Action::SelectPower>(any) ||
                                  std::holds_alternative<Action::ShrinkingBounds>(any) ||
                                  std::holds_alternative<Action::Metadata>(any) ||
                                  // While this client was absent, others decided about hits on the shield.
                                  (isFocus && std::holds_alternative<Action::Shield>(any));
    // These also matter after the round has ended here, while other clients are still in it.
    const bool appliesAfterRound =
        std::holds_alternative<Action::SelectPower>(any) || std::holds_alternative<Action::Metadata>(any) ||
        std::holds_alternative<Action::Shield>(any) || std::holds_alternative<Action::IsFrozen>(any);
    if (!GameManager::IsInPlay() && !appliesAfterRound)
        return;
    if (IsControlledHere())
        ConfirmDiscs(*action);
    if (!IsControlledHere() || beginsEverywhere || IsPassedDisc(*action))
        std::visit(Replay{*this}, any);
}

// Called when the server relays an action of this client's own player: now all clients have the discs that
// the player has spawned by it.
void Player::ConfirmDiscs(const FighterAction& action)
{
    const Action::Any& any = action;
    const auto* thrown = std::get_if<Action::Throw>(&any);
    const auto* drop = std::get_if<Action::DropDisc>(&any);
    const auto* burst = std::get_if<Action::MiniThrow>(&any);
    const auto isAbout = [&](int id) {
        return (thrown && thrown->discId == id) || (burst && std::ranges::count(burst->pieces, id)) ||
               (drop && std::ranges::count(drop->discs, id, &Action::DroppedDisc::discId));
    };
    for (Disc* disc : GameManager::Instance().activeDiscs)
        if (disc && disc->serverOwner == this && isAbout(disc->discId))
            disc->isUnconfirmed = false;
}

// Whether a teammate on another client has passed a disc to this player. The message says where the disc
// fell, since the player may have moved on.
bool Player::IsPassedDisc(const FighterAction& action) const
{
    constexpr float reach = 1.5f; // an obstacle may have pushed it aside
    const auto* taken = std::get_if<Action::ThrowPickedUp>(static_cast<const Action::Any*>(&action));
    const Disc* disc = taken ? NearestDisc(taken->discId, taken->position) : nullptr;
    return disc && disc->isRemote && glm::distance(disc->Position2D(), Flat(taken->position)) < reach;
}

void Player::OnKill(const MP2C_Actor_Kill& message)
{
    // The server repeats all deaths for clients that join late, so this one may be known.
    if (!IsAbout(message.Killed) || !GameManager::IsPlaying() || IsDead())
        return;
    const std::optional<Death> death = Death::Read(message);
    if (!death) {
        Log::Warning("Ignored an invalid death of type {0}", message.KillType);
        return;
    }
    hasGoldenDiscOnServer = false;
    // Use the server's killer, because each client may remember a different last attacker.
    Player* by = GameManager::Instance().getPlayer(message.Killer);
    if (by != killer)
        SetKiller(by, by == this ? KillerType::Suicide : KillerType::Push, 0.0f);
    SyncDeathState(by, *death);
}

void Player::OnRevive(const MP2C_Actor_Revive& message)
{
    const Level* level = LevelManager::Instance().level;
    if (!IsAbout(message.UserId))
        return;
    if (IsDead())
        ScheduleRespawn(level && level->isTutorialLevel && !hasCompletedTutorial);
    else if (IsControlledHere()) // this client has missed the death, and the others wait for a respawn
        SendBrocastMsg(Action::Rivive{Position()});
}

void Player::OnSwitchGoldState(const C2C_Actor_SwitchGoldState& message)
{
    if (!IsAbout(message.UserID))
        return;
    hasGoldenDiscOnServer = false;
    if (message.Handle != 1)
        return;
    goldenHoldTime = float(message.HandleTimer) / 1000.0f;
    for (Player* other : GameManager::Instance().players)
        other->hasTakenGoldenDiscLast = other->hasGoldenDiscOnServer = other == this;
    if (IsControlledHere()) {
        goldenClaims = std::max(goldenClaims - 1, 0);
        return;
    }
    if (!OtherPlayerHasGoldenDisc())
        HoldGoldenDisc();
}

void Player::OnSwitchFouces(const C2C_Actor_SwitchFouces& message)
{
    if (!IsAbout(message.UserId))
        return;
    isFocus = message.Fouces != 1;
    setFocus();
    if (!isFocus && !IsControlledHere())
        FallSaved(true); // while the owner was absent, each client decided by itself whether the copy falls
    // A client that joins late doesn't know how many discs the others hold.
    for (Player* player : GameManager::Instance().players)
        player->isDiscCountUnsent |= !isFocus && player->IsControlledHere();
}

void Player::OnPowerUpGet(const C2C_PowerUpGet& report)
{
    if (!IsAbout(report.UserId))
        return;
    Powerup* nearest = nullptr;
    float best = std::numeric_limits<float>::max();
    for (GameObject* object : GameManager::Instance().spawnedPowerups)
        if (Powerup* powerup = object ? object->Get<Powerup>() : nullptr; powerup && !powerup->IsTaken())
            if (float distance = glm::distance(powerup->Position2D(), Position2D()); distance < best) {
                best = distance;
                nearest = powerup;
            }
    if (report.Type != 1) {
        if (nearest)
            nearest->Shatter();
        return;
    }
    const PowerupType power = PowerupType(report.PowerType);
    if (!nearest) {
        // The powerup is missing on this client only. The player still gets what the server has granted.
        if (GameManager::Instance().spawnedPowerups.empty())
            StartGrantedPowerup(power);
        return;
    }
    nearest->SetPower(power);
    CollectPowerup(*nearest);
}

void Player::SyncOperationMsg(const Action::Operation& operation)
{
    setForcePosition(ToVec3(operation.position, zPos));
    RotateSnapTo(operation.facing);
}
