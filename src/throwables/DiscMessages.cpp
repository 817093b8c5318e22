// Messages between clients about a disc. They are sent in the name of a player.
#include "arena/InteractiveObstacle.h"
#include "arena/MovingFloor.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "online/StateAge.h"
#include "protocol/Actions.h"
#include "throwables/Disc.h"
#include "throwables/Teleportal.h"

// Returns the player in whose name messages are sent: its owner, or without one the player who had it
// last. Null for a copy, or if there is no such player: then nothing is sent.
Actor* Disc::Sender() const
{
    if (isRemote)
        return nullptr;
    Player* player = DiscOwner();
    return player ? player : serverOwner.Get();
}

// Sends the disc's state. A plain disc without an owner is only sent if it has moved, stopped or changed its
// state, and otherwise every 20th time.
void Disc::SendBrocastThrowStateMsg()
{
    constexpr float still = 0.01f;
    constexpr int seldom = 20;
    const bool hasMoved = glm::distance(Position(), report.place) > still;
    const bool mustSend = DiscOwner() || isGoldenDisc || movement != report.movement || hasMoved ||
                          report.hasMoved || ++report.ticks >= seldom;
    if (Actor* sender = mustSend ? Sender() : nullptr) {
        report = {Position(), movement, hasMoved};
        const auto golden = isGoldenDisc ? std::optional(1) : std::nullopt;
        const auto recall = Recall() > 0.0f ? std::optional(Recall()) : std::nullopt;
        sender->SendBrocastMsg(Action::ThrowState{discId, movement, isMiniDisc, Position(), golden, recall});
    }
}

void Disc::SendBrocastThrowGetPickedUpMsg(PickType type, Player* player)
{
    if (isRemote)
        return;
    // In the name of the player who takes it, or the other clients would return it to its thrower.
    Actor* sender = player ? player : Sender();
    if (!sender)
        return;
    auto* hand = As<Player>(sender);
    sender->SendBrocastMsg(
        Action::ThrowPickedUp{type, discId, movement, isMiniDisc, hand ? hand->HasDiscs() : 0, Position()});
}

void Disc::SendPortalUse(Teleportal& teleportal)
{
    if (Actor* sender = Sender()) {
        SendBrocastThrowStateMsg();
        sender->SendBrocastMsg(Action::ThrowTeleportal{discId, teleportal.Id});
    }
}

void Disc::SendStopped()
{
    if (Actor* sender = Sender())
        sender->SendBrocastMsg(Action::ThrowStateChange{discId});
}

void Disc::SendGoldenLoss(Player& player)
{
    if (!isRemote)
        player.SendBrocastMsg(Action::GoldsThrowState{0, player.HasGoldenDisc(), isMiniDisc});
}

// Only one client decides about each hit, or a crate would break on some screens only. A disc that belongs to
// nobody is simulated by every client; there the host decides.
void Disc::Push(InteractiveObstacle& scenery, Vec2 force)
{
    GameManager& game = GameManager::Instance();
    if (isRemote)
        return;
    Actor* sender = owner ? owner : serverOwner;
    if (!sender && ServerConfig::ins.mRemoteMode) {
        if (!game.IsControlHost())
            return;
        sender = &game.getMyPlayer();
    }
    scenery.Interact(force);
    if (sender)
        sender->SendBrocastMsg(Action::DestructableObstacle{scenery.Id, false, force});
}

void Disc::SendBurst(const Action::MiniThrow& burst)
{
    if (Actor* sender = Sender())
        sender->SendBrocastMsg(burst);
}

// Lets a copy fall to the floor if its client has been silent for a second, because the phone sleeps or
// hangs. Otherwise the disc would never stop, and nobody could take it.
void Disc::DropIfSenderSilent()
{
    constexpr int timeout = 20; // state ticks, one second in all
    if (movement == Movement::Dropped || movement == Movement::Squished || ++report.ticks < timeout)
        return;
    isRemotePos = false; // simulated here until the next message
    if (movement != Movement::Free)
        StartFreeform(0.0f, false);
    else if (glm::length(velocity) < 10.0f)
        // Not left to the next OnStep: that would reset projectileStartedDropped before UpdateDropped can see
        // it, and the disc would keep its owner for good.
        FreeChangeToDrop();
}

void Disc::SyncState(Movement state, Vec3 place, float recall)
{
    report.ticks = 0;
    report.recall = recall;
    canBeControlled |= state == Movement::Controlled;
    GameObject* below = gameObject().Parent();
    const MovingFloor* floor = below ? below->Get<MovingFloor>() : nullptr;
    const Vec2 sentVelocity = Flat(place - report.place) / StateTicks::Interval;
    const bool lies = state == Movement::Dropped;
    // Takes over the sender's speed, so that a swing or a wall that only this client saw has no effect.
    if (movement == state && (lies || state == Movement::Free))
        velocity = floor ? sentVelocity - floor->velocity : sentVelocity;
    report.place = place;
    setSyncPosition(lies ? place + ToVec3(sentVelocity * StateAge::Seconds()) : place);
    if (movement == state)
        return;
    if (state == Movement::Dropped)
        return FreeChangeToDrop();
    if (state == Movement::Squished) {
        gameObject().SetLayer(Layers::Collectables);
    } else if (state != Movement::Free && gameObject().GetLayer() == Layers::Collectables) {
        // Its owner calls it back from the floor.
        gameObject().SetLayer(Layers::Projectile);
        TogglePFXDiscSpin(true);
    }
    movement = state;
}
