// What a fighter tells the other clients. Each message reuses the fighter's two lists; a kind that does not
// define one sends it as it stands, and nobody reads it.
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/ServerEnums.h"

void Actor::SendBrocastMsg(BrocastType typeId)
{
    if (ServerConfig::ins.mRemoteMode && userInfo)
        LoginHelper::SendBrocastMsg(userInfo->UserID, typeId, intParam, floatParam);
}

void Actor::SendBrocastOperationMsg(BrocastType typeId, Vec2 dir)
{
    Vec2 here = Position2D();
    intParam.clear();
    floatParam = {here.x, here.y, lastInputMove.x, lastInputMove.y, dir.x, dir.y};
    SendBrocastMsg(typeId);
}

void Actor::SendBrocastThrowOperationMsg(Vec2 throwDir, Vec2 discPos, float power, int discId)
{
    Vec2 here = Position2D();
    intParam = {discId};
    floatParam = {here.x,    here.y, lastInputMove.x, lastInputMove.y, throwDir.x, throwDir.y, discPos.x,
                  discPos.y, power};
    SendBrocastMsg(BrocastType::SyncThrow);
}

void Actor::SendBrocastThrowStateMsg(BrocastType typeId, int discId, bool isMiniDisc, int state, Vec3 pos)
{
    intParam = {discId, state, isMiniDisc};
    floatParam = {pos.x, pos.y, pos.z};
    SendBrocastMsg(typeId);
}

void Actor::SendBrocastThrowGetPickedUpMsg(BrocastType typeId, int pickType, int discId, bool isMiniDisc,
                                           int state, Vec3 pos)
{
    auto* player = As<Player>(this);
    intParam = {pickType, discId, state, isMiniDisc, player ? player->HasDiscs() : 0};
    floatParam = {pos.x, pos.y, pos.z};
    SendBrocastMsg(typeId);
}

void Actor::SendThrowTeleportal(int discId, int TeleportalId)
{
    intParam = {discId, TeleportalId};
    SendBrocastMsg(BrocastType::SyncThrowTeleportal);
}

void Actor::sendShieldState(int typeId)
{
    setBrocastMsgIntParam(typeId);
    SendBrocastMsg(BrocastType::SyncShield);
}

void Actor::SendPlayerStatus(Vec2 move)
{
    if (ServerConfig::ins.mRemoteMode && userInfo)
        LoginHelper::SendPlayerStatus(userInfo->UserID, Position(), move, lastInputMove);
}

bool Actor::sendPlayerDeathState(UserInfo* killerInfo, ServerKillerType typeId,
                                 const std::vector<int>& iParam, const std::vector<float>& fParam)
{
    if (!ServerConfig::ins.mRemoteMode)
        return GameManager::Instance().gameState != GameState::Playing;
    if (!userInfo)
        return true;
    if (!killerInfo)
        killerInfo = killer && killer->userInfo ? killer->userInfo.get() : userInfo.get();

    // The victim's own client reports. While its owner is away, the killer's does.
    bool reports = false;
    if (!isFocus) {
        bool isHostedHere = userInfo->isBot && PlayerManager::Instance().checkPlayerIsMe(hostUserId);
        reports = PlayerManager::Instance().checkPlayerIsMe(userInfo->UserID) || isHostedHere;
    } else if (killerInfo->UserID == userInfo->UserID) {
        reports = true;
    } else if (Player* attacker = GameManager::Instance().getPlayer(killerInfo->UserID)) {
        reports = attacker->Decides();
    }
    if (reports)
        LoginHelper::SendPlayerDeathStatus(killerInfo->UserID, userInfo->UserID, typeId, iParam, fParam);
    return true;
}

void Player::SendSelectPower(PowerupType power)
{
    intParam = {power};
    floatParam.clear();
    SendBrocastMsg(BrocastType::SyncSelectPower);
}
