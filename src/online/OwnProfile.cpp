#include "online/OwnProfile.h"

#include "engine/data/StoredSettings.h"
#include "engine/ui/TextField.h"
#include "online/ClientMsgListener.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "online/SocialTexts.h"
#include "protocol/messages/AccountMessages.h"
#include "services/SensitiveCfg.h"

namespace {

// Who he is matters to others also while he plays alone, when LoginHelper sends nothing. Answers whether the
// server has heard it.
template <class Message>
bool TellAlsoFromLocalPlay(const Message& news)
{
    const ServerConfig& server = ServerConfig::ins;
    const bool isHeard = server.mConnect && server.mLogin && LoginHelper::gate;
    if (isHeard && !server.mRemoteMode)
        LoginHelper::gate->Send(news);
    return isHeard;
}

// Of a longer one the first words that fit: "Theo Fenwick" is Theo. Only a word that is too long itself is
// cut.
std::string Fitting(std::string_view name)
{
    const std::string_view cut = FirstLetters(name, OwnProfile::LongestName);
    const bool isInWord = cut.size() < name.size() && name[cut.size()] != ' ';
    const size_t space = isInWord ? cut.rfind(' ') : cut.npos;
    return std::string(cut.substr(0, space));
}

} // namespace

void OwnProfile::ChangeName(std::string_view written)
{
    const std::string shown = SensitiveCfg::SensitiveCheck(SocialTexts::Name(written));
    const std::string name = Fitting(shown);
    RoleData& own = PlayerManager::Instance().roleData;
    own.Name = name;
    StoredSettings::SetText("NewPlayerName", name); // without a server nobody else remembers it
    LoginHelper::sendPlayerName(name);
    own.isNameUntold = !TellAlsoFromLocalPlay(C2G_Rename{name});
    ClientMsgListener::SendMessage(ClientListenerType::ChangeName, name);
}

void OwnProfile::ChangeHead(int headIndex)
{
    RoleData& own = PlayerManager::Instance().roleData;
    own.headIndex = headIndex;
    LoginHelper::sendPlayerHeadIndex(headIndex);
    own.isHeadUntold = !TellAlsoFromLocalPlay(C2G_ChangeAvatar{headIndex});
    ClientMsgListener::SendMessage(ClientListenerType::ChangeHead, headIndex);
}
