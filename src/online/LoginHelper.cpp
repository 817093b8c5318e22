#include "online/LoginHelper.h"

void LoginHelper::SendPlayerStatus(int64_t, Vec3, Vec2, Vec2) {}
void LoginHelper::SendBrocastMsg(int64_t, BrocastType, const std::vector<int>&, const std::vector<float>&) {}
void LoginHelper::SendPlayerDeathStatus(int64_t, int64_t, ServerKillerType, const std::vector<int>&,
                                        const std::vector<float>&)
{}
void LoginHelper::SendPlayerDashEnd(int64_t) {}
void LoginHelper::SendSwitchGoldState(int64_t, int) {}
void LoginHelper::SendPowerUpGet(int64_t, int, int) {}
void LoginHelper::SendSwitchFouces(int64_t, int) {}
void LoginHelper::StartMatch(int, int, const std::string&, int, int) {}
void LoginHelper::CancelMatch() {}
void LoginHelper::LeaveGame() {}
void LoginHelper::sendSelectMode(int) {}
void LoginHelper::sendSelectTeamMode(int) {}
void LoginHelper::sendLoadSceneOver(int) {}
void LoginHelper::sendSwitchHeartBeatState(int) {}
void LoginHelper::sendPlayerName(const std::string&) {}
void LoginHelper::sendPlayerHeadIndex(int) {}
void LoginHelper::sendChangeCharacterID(int, int) {}
void LoginHelper::sendLocation(double, double) {}
void LoginHelper::MakeFriend(int64_t) {}
void LoginHelper::RemoveFriend(int64_t) {}
void LoginHelper::sendAddLike(int64_t) {}
void LoginHelper::JoinTeam(int64_t, int64_t) {}
void LoginHelper::sendInviteOther(int64_t, int) {}
void LoginHelper::sendPlayerLeaveTeam() {}
void LoginHelper::SendTeamBrocast(TeamBrocastType, int64_t) {}
void LoginHelper::sendChatMsg(int, const std::string&, int64_t, int64_t) {}
bool LoginHelper::checkNetWork(bool)
{
    return false;
}
void LoginHelper::ForceUpdate() {}
void LoginHelper::Dispose() {}
