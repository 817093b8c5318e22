// What a disc tells the other clients, in the name of its player.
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

// None: nobody is told. Nobody's disc speaks for whoever had it last.
Actor* Disc::Sender() const
{
    if (isRemote)
        return nullptr;
    Player* player = DiscOwner();
    return player ? player : serverOwner.Get();
}

// Of one that lies there for anybody, whoever let it go tells when something has moved it, where it stops,
// and now and then.
void Disc::SendBrocastThrowStateMsg()
{
    constexpr float still = 0.01f;
    constexpr int seldom = 20;
    const bool hasMoved = glm::distance(Position(), report.place) > still;
    const bool isNews = DiscOwner() || isGoldenDisc || movement != report.movement || hasMoved ||
                        report.hasMoved || ++report.ticks >= seldom;
    if (Actor* sender = isNews ? Sender() : nullptr) {
        report = {Position(), movement, hasMoved};
        const auto golden = isGoldenDisc ? std::optional(1) : std::nullopt;
        sender->SendBrocastMsg(Action::ThrowState{discId, movement, isMiniDisc, Position(), golden});
    }
}

void Disc::SendBrocastThrowGetPickedUpMsg(PickType type, Player* player)
{
    if (isRemote)
        return;
    // In the name of whoever takes it, or the others would give it back to its thrower.
    Actor* sender = player ? player : Sender();
    if (!sender)
        return;
    auto* hand = As<Player>(sender);
    sender->SendBrocastMsg(
        Action::ThrowPickedUp{type, discId, movement, isMiniDisc, hand ? hand->HasDiscs() : 0, Position()});
}

void Disc::TellPortal(Teleportal& teleportal)
{
    if (Actor* sender = Sender()) {
        SendBrocastThrowStateMsg();
        sender->SendBrocastMsg(Action::ThrowTeleportal{discId, teleportal.Id});
    }
}

void Disc::SendRest()
{
    if (Actor* sender = Sender())
        sender->SendBrocastMsg(Action::ThrowStateChange{discId});
}

void Disc::SendGoldenLoss(Player& player)
{
    if (!isRemote)
        player.SendBrocastMsg(Action::GoldsThrowState{0, player.HasGoldenDisc(), isMiniDisc});
}

// One client judges each hit, or a crate would break on some screens only. Of nobody's disc everybody has his
// own, and the host's counts.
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

// While its thrower's phone sleeps or hangs, nobody says where it stops, and nobody catches it.
void Disc::FallUnheard()
{
    constexpr int patience = 20; // ticks, which makes a second
    if (movement == Movement::Dropped || movement == Movement::Squished || ++report.ticks < patience)
        return;
    isRemotePos = false; // it flies by itself until he speaks again
    if (movement != Movement::Free)
        StartFreeform(0.0f, false);
    else if (glm::length(velocity) < 10.0f)
        FreeChangeToDrop(); // a step later, one that stands still would stay his for good
}

void Disc::SyncState(Movement state, Vec3 place)
{
    report.ticks = 0;
    GameObject* below = gameObject().Parent();
    const MovingFloor* floor = below ? below->Get<MovingFloor>() : nullptr;
    const Vec2 pace = Flat(place - report.place) / StateTicks::Every;
    const bool lies = state == Movement::Dropped;
    // It slides as fast as its sender's: a swing or a wall that only this client saw doesn't matter.
    if (movement == state && (lies || state == Movement::Free))
        velocity = floor ? pace - floor->velocity : pace;
    report.place = place;
    setSyncPosition(lies ? place + Deep(pace * StateAge::Seconds()) : place);
    if (movement == state)
        return;
    if (state == Movement::Dropped)
        return FreeChangeToDrop();
    if (state == Movement::Squished) {
        gameObject().SetLayer(Layers::Collectables);
    } else if (state != Movement::Free && gameObject().GetLayer() == Layers::Collectables) { // called back
        gameObject().SetLayer(Layers::Projectile);
        TogglePFXDiscSpin(true);
    }
    movement = state;
}
