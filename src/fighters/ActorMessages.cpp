// Messages about a fighter to the server and the other clients.
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/StateAge.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"

namespace {
constexpr double reportInterval = 0.25; // real seconds

// Returns how many seconds to wait until the server confirms a reported death. After that, the server has
// rejected the report, or the connection is lost.
double AnswerTimeout()
{
    return std::max(1.5, 3.0 * double(StateAge::RoundTrip()));
}
} // namespace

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
    if (!ServerConfig::ins.mRemoteMode || !userInfo)
        return;
    LoginHelper::SendPlayerStatus(userInfo->UserID, Position(), move, lastInputMove);
    if (isLocalHuman)
        StateAge::OnPositionSent(Position2D());
}

bool Actor::IsDying() const
{
    return deathReportedAt && GameClock().real - *deathReportedAt < AnswerTimeout();
}

void Actor::sendPlayerDeathState(Actor* by, const Death& death)
{
    // A lasting cause of death calls this repeatedly. Report it again only after a while without an answer.
    double now = GameClock().real;
    if (!userInfo || (deathReportedAt && now - *deathReportedAt < reportInterval))
        return;

    // If nobody has caused a crushing or a fire, an earlier attacker doesn't get the credit either.
    bool isOwnFault = death.type == ServerKillerType::Squished || death.type == ServerKillerType::Fire;
    if (!by && !isOwnFault)
        by = killer;
    int64_t killerId = by && by->userInfo ? by->userInfo->UserID : userInfo->UserID;

    // The victim's client reports the death. While that client is absent, the killer's client does, or every
    // client if there is no killer.
    const Player* attacker = GameManager::Instance().getPlayer(killerId);
    const bool reportsForVictim = isFocus && (attacker == this || (attacker && attacker->IsControlledHere()));
    if (!IsControlledHere() && !reportsForVictim)
        return;
    deathReportedAt = now;
    LoginHelper::SendPlayerDeathStatus(killerId, userInfo->UserID, death);
}

// Sends the player's statistics, because copies see some events late, or not at all.
void Player::SendMetadata()
{
    if (IsControlledHere())
        SendBrocastMsg(Action::Metadata{metadata});
}

// Reports to a copy's owner that a fighter of this client has hit the copy.
void Actor::SendStrike(Actor& by, int discId)
{
    if (by.IsControlledHere() && !IsControlledHere() && !isFocus && userInfo)
        by.SendBrocastMsg(Action::Strike{userInfo->RoomIndex, discId});
}

void Player::SendSelectPower(PowerupType power)
{
    SendBrocastMsg(Action::SelectPower{power});
}
