#include "online/OwnProfile.h"

#include "engine/ui/TextField.h"
#include "online/ClientMsgListener.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"
#include "services/SensitiveCfg.h"

void OwnProfile::ChangeName(std::string_view written)
{
    const std::string shown = SensitiveCfg::SensitiveCheck(SocialTexts::Name(written));
    const std::string name(FirstLetters(shown, LongestName));
    PlayerManager::Instance().roleData.Name = name;
    LoginHelper::sendPlayerName(name);
    ClientMsgListener::SendMessage(ClientListenerType::ChangeName, name);
}

void OwnProfile::ChangeHead(int headIndex)
{
    PlayerManager::Instance().roleData.headIndex = headIndex;
    LoginHelper::sendPlayerHeadIndex(headIndex);
    ClientMsgListener::SendMessage(ClientListenerType::ChangeHead, headIndex);
}
