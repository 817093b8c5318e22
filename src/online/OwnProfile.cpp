#include "online/OwnProfile.h"

#include "engine/data/StoredSettings.h"
#include "engine/ui/TextField.h"
#include "online/ClientMsgListener.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/RandomNames.h"
#include "online/SocialTexts.h"
#include "protocol/messages/AccountMessages.h"
#include "services/SensitiveCfg.h"

namespace {

constexpr std::string_view NameKey = "NewPlayerName", HeadKey = "NewPlayerHead";
// Set while the server may not know a value that the player has chosen. It is then sent again when the next
// profile arrives, even if that is in a later run.
constexpr std::string_view NamePendingKey = "IsNameUntold", HeadPendingKey = "IsHeadUntold";
constexpr double Never = std::numeric_limits<double>::infinity();
double nameSentAt = Never, headSentAt = Never; // when it was last sent to the server, in real time

// Shortens a name to the words that fit: "Theo Fenwick" becomes "Theo". A first word that is too long is cut.
std::string Shortened(std::string_view name)
{
    name = SocialTexts::Trimmed(name);
    const std::string_view cut = FirstLetters(name, OwnProfile::MaxNameLength);
    const bool isInWord = cut.size() < name.size() && name[cut.size()] != ' ';
    const size_t space = isInWord ? cut.rfind(' ') : cut.npos;
    return std::string(SocialTexts::Trimmed(cut.substr(0, space)));
}

} // namespace

void OwnProfile::LoadStored()
{
    RoleData& own = PlayerManager::Instance().roleData;
    if (own.headIndex == 0)
        own.headIndex = StoredSettings::GetInt(HeadKey);
    if (own.Name.empty())
        own.Name = StoredSettings::GetText(NameKey);
    if (own.Name.empty())
        ChangeName(RandomNames::GetRandomName(), false);
}

void OwnProfile::ApplyServerProfile(const C_PlayerData& profile)
{
    RoleData& own = PlayerManager::Instance().roleData;
    const std::string name = StoredSettings::GetText(NameKey);
    if (!name.empty() && (profile.Name.empty() || StoredSettings::GetInt(NamePendingKey)))
        ChangeName(name);
    else if (own.Name = profile.Name; !own.Name.empty())
        StoredSettings::SetText(NameKey, own.Name);
    const int head = StoredSettings::GetInt(HeadKey);
    if (head != 0 && (profile.AvatarID == 0 || StoredSettings::GetInt(HeadPendingKey)))
        ChangeHead(head);
    else if (own.headIndex = profile.AvatarID; own.headIndex != 0)
        StoredSettings::SetInt(HeadKey, own.headIndex);
}

void OwnProfile::ChangeName(std::string_view newName, bool isChosen)
{
    const std::string name = Shortened(SensitiveCfg::SensitiveCheck(SocialTexts::Name(newName)));
    PlayerManager& manager = PlayerManager::Instance();
    if (!name.empty()) { // otherwise the player keeps the old one
        manager.roleData.Name = name;
        StoredSettings::SetText(NameKey, name);
        StoredSettings::SetInt(NamePendingKey, isChosen);
        nameSentAt = manager.HasProfile() && LoginHelper::sendPlayerName(name) ? GameClock().real : Never;
    }
    ClientMsgListener::SendMessage(ClientListenerType::ChangeName, manager.roleData.Name);
}

void OwnProfile::ChangeHead(int headIndex, bool isChosen)
{
    PlayerManager& manager = PlayerManager::Instance();
    manager.roleData.headIndex = headIndex;
    StoredSettings::SetInt(HeadKey, headIndex);
    StoredSettings::SetInt(HeadPendingKey, isChosen);
    headSentAt =
        manager.HasProfile() && LoginHelper::sendPlayerHeadIndex(headIndex) ? GameClock().real : Never;
    ClientMsgListener::SendMessage(ClientListenerType::ChangeHead, headIndex);
}

void OwnProfile::ConfirmReceived(double sentBefore)
{
    for (auto& [sentAt, pendingKey] :
         {std::pair(&nameSentAt, NamePendingKey), std::pair(&headSentAt, HeadPendingKey)})
        if (*sentAt < sentBefore) {
            *sentAt = Never;
            StoredSettings::SetInt(pendingKey, 0);
        }
}
