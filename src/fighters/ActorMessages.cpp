// What a fighter tells the other clients.
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"

void Actor::SendBrocastMsg(const FighterAction& action)
{
    if (ServerConfig::ins.mRemoteMode && userInfo)
        LoginHelper::SendBrocastMsg(userInfo->UserID, action);
}

Action::Operation Actor::OperationTo(Vec2 direction) const
{
    return {Position2D(), lastInputMove, direction};
}

void Actor::SendPlayerStatus(Vec2 move)
{
    if (ServerConfig::ins.mRemoteMode && userInfo)
        LoginHelper::SendPlayerStatus(userInfo->UserID, Position(), move, lastInputMove);
}

bool Actor::sendPlayerDeathState(UserInfo* killerInfo, const Death& death)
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
        LoginHelper::SendPlayerDeathStatus(killerInfo->UserID, userInfo->UserID, death);
    return true;
}

void Player::SendSelectPower(PowerupType power)
{
    SendBrocastMsg(Action::SelectPower{power});
}
