// What a fighter tells the other clients.
#include "core/GameManager.h"
#include "fighters/Player.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/StateAge.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"

namespace {
constexpr double reportAgainAfter = 0.25; // real seconds

// Then it is no death, or a lost line. A report and its answer may both be held up.
double LongestAnswer()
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
        StateAge::Told(Position2D());
}

bool Actor::IsDying() const
{
    return deathReportedAt && GameClock().real - *deathReportedAt < LongestAnswer();
}

void Actor::sendPlayerDeathState(Actor* by, const Death& death)
{
    // What goes on killing is told again until the server has answered.
    double now = GameClock().real;
    if (!userInfo || (deathReportedAt && now - *deathReportedAt < reportAgainAfter))
        return;

    // For a press or a fire that is nobody's, nobody else gets the credit.
    bool isOwnFault = death.type == ServerKillerType::Squished || death.type == ServerKillerType::Fire;
    if (!by && !isOwnFault)
        by = killer;
    int64_t killerId = by && by->userInfo ? by->userInfo->UserID : userInfo->UserID;

    // The victim's own client reports. While its owner is away, the killer's does, too.
    const Player* attacker = GameManager::Instance().getPlayer(killerId);
    const bool judgesForHim = isFocus && (attacker == this || (attacker && attacker->Decides()));
    if (!Decides() && !judgesForHim)
        return;
    deathReportedAt = now;
    LoginHelper::SendPlayerDeathStatus(killerId, userInfo->UserID, death);
}

// Copies see some of it late, or not at all.
void Player::TellDeeds()
{
    if (Decides())
        SendBrocastMsg(Action::Deeds{metadata});
}

// A copy has been struck by one of this client's fighters.
void Actor::TellStrike(Actor& by, int discId)
{
    if (by.Decides() && !Decides() && !isFocus && userInfo)
        by.SendBrocastMsg(Action::Strike{userInfo->RoomIndex, discId});
}

void Player::SendSelectPower(PowerupType power)
{
    SendBrocastMsg(Action::SelectPower{power});
}
