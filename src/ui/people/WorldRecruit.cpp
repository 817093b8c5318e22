#include "ui/people/WorldRecruit.h"

#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/SocialMessages.h"
#include "services/Reporter.h"

bool WorldRecruit::IsOffered()
{
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    return int(PlayerManager::Instance().teamList.size()) <= config.MaxInviteFriend &&
           (ServerConfig::ins.mMatchType != MatchmakingType::Normal || config.isOpenTimeLimtGameInvite);
}

std::string WorldRecruit::Label()
{
    const float rest = ServerConfig::ins.mRecruitTime;
    return rest > 0.0f ? fmt::format("{}s", int(rest)) : Localization::Text("UI_Chat_Enlist");
}

void WorldRecruit::SendInvitation()
{
    Log::Info("世界招募");
    ServerConfig& server = ServerConfig::ins;
    if (server.mRecruitTime > 0.0f)
        return;
    server.mRecruitTime = 10.0f;
    Reporter::Event("World_Lnvite");
    LoginHelper::sendInviteOther(0, server.mMatchType);
}
