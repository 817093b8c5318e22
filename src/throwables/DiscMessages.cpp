// What a disc tells the other clients, in the name of its player.
#include "arena/InteractiveObstacle.h"
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "protocol/ServerEnums.h"
#include "throwables/Disc.h"
#include "throwables/Teleportal.h"

namespace {
constexpr float SendInterval = 0.05f; // real seconds
}

// None: nobody is told. An ownerless golden disc speaks for whoever had it last.
Actor* Disc::Sender() const
{
    if (isRemote || !ServerConfig::ins.mRemoteMode)
        return nullptr;
    Player* player = DiscOwner();
    return player || !isGoldenDisc ? player : serverOwner.Get();
}

void Disc::RunSendTick()
{
    if (!ServerConfig::ins.mRemoteMode || GameManager::Instance().gameState != GameState::Playing)
        return;
    sendTimer += GameClock().realDelta;
    if (sendTimer >= SendInterval) {
        sendTimer = 0.0f;
        isSendDue = true;
    }
}

void Disc::SendBrocastThrowStateMsg()
{
    if (Actor* sender = Sender())
        sender->SendBrocastThrowStateMsg(BrocastType::SyncThrowState, discId, isMiniDisc, int(movement),
                                         Position());
}

// Whoever takes an ownerless disc tells of it himself.
void Disc::SendBrocastThrowGetPickedUpMsg(int pickType, Player* player)
{
    if (isRemote || !ServerConfig::ins.mRemoteMode)
        return;
    Player* thrower = DiscOwner();
    Actor* sender = thrower ? thrower : player ? player : Sender();
    if (sender)
        sender->SendBrocastThrowGetPickedUpMsg(BrocastType::SyncThrowPickedUp, pickType, discId, isMiniDisc,
                                               int(movement), Position());
}

void Disc::TellPortal(Teleportal& teleportal)
{
    if (Actor* sender = Sender()) {
        SendBrocastThrowStateMsg();
        sender->floatParam.clear();
        sender->SendThrowTeleportal(discId, teleportal.Id);
    }
}

void Disc::SendRest()
{
    if (Actor* sender = Sender()) {
        sender->intParam = {discId, 0};
        sender->floatParam.clear();
        sender->SendBrocastMsg(BrocastType::SyncThrowStateChange);
    }
}

void Disc::SendGoldenLoss(Player& player)
{
    if (!isRemote)
        player.SendBrocastThrowStateMsg(BrocastType::SyncGoldsThrowState, 0, isMiniDisc,
                                        int(player.HasGoldenDisc()), Vec3(0.0f));
}

void Disc::SendPush(const InteractiveObstacle& scenery, Vec2 push)
{
    if (Actor* sender = Sender()) {
        sender->intParam = {scenery.Id, 0};
        sender->floatParam = {push.x, push.y};
        sender->SendBrocastMsg(BrocastType::SyncDestructableObstacle);
    }
}

void Disc::SendBurst(const std::vector<int>& pieces)
{
    if (Actor* sender = Sender()) {
        Vec2 way = Normalized(velocity);
        Vec3 here = Position();
        sender->intParam = {discPowerup, discId, int(pieces.size())};
        sender->intParam.insert(sender->intParam.end(), pieces.begin(), pieces.end());
        sender->floatParam = {way.x, way.y, here.x, here.y, here.z};
        sender->SendBrocastMsg(BrocastType::SyncMiniThrow);
    }
}
