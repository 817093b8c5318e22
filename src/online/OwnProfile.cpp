#include "online/OwnProfile.h"

#include "engine/ui/TextField.h"
#include "online/ClientMsgListener.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/SocialTexts.h"
#include "services/SensitiveCfg.h"

namespace {

bool IsHeard()
{
    const ServerConfig& server = ServerConfig::ins;
    return server.mRemoteMode && server.mConnect && server.mLogin;
}

} // namespace

void OwnProfile::ChangeName(std::string_view written)
{
    const std::string shown = SensitiveCfg::SensitiveCheck(SocialTexts::Name(written));
    const std::string name(FirstLetters(shown, LongestName));
    RoleData& own = PlayerManager::Instance().roleData;
    own.Name = name;
    LoginHelper::sendPlayerName(name);
    own.isNameUntold = !IsHeard();
    ClientMsgListener::SendMessage(ClientListenerType::ChangeName, name);
}

void OwnProfile::ChangeHead(int headIndex)
{
    RoleData& own = PlayerManager::Instance().roleData;
    own.headIndex = headIndex;
    LoginHelper::sendPlayerHeadIndex(headIndex);
    own.isHeadUntold = !IsHeard();
    ClientMsgListener::SendMessage(ClientListenerType::ChangeHead, headIndex);
}
