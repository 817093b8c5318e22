// Chat messages: from everybody, from friends, and from the party.
#include "engine/data/StoredSettings.h"
#include "online/ChatData.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"

namespace {

enum Channel { World, Private }; // all other numbers: party chat

constexpr size_t MaxLines = 100;

// The key contains the account, because several accounts may use the same data folder.
std::string UnreadKey(int64_t accountId)
{
    return fmt::format("UnreadLines_{}", accountId);
}

void DropOldest(auto& list)
{
    if (list.size() > MaxLines)
        list.erase(list.begin());
}

} // namespace

void PlayerManager::SyncChat(const D2C_TalkGet& message)
{
    auto line = std::make_shared<ChatData>();
    line->typeId = message.Type;
    line->msg = message.Words;
    line->friendData = CopyFriendData(*message.Sender);
    line->time = message.Time;
    line->param = message.Param;
    line->number = ++lastChatNumber;
    const int64_t sender = line->friendData.AccountID;
    const bool isMine = sender == roleData.AccountID;

    if (message.Type == World) {
        if (line->param != 0) {
            const WorldInviteData* recruit = GetWorldInviteData(line->param);
            const auto type = recruit ? recruit->MatchType : MatchmakingType::Ranked;
            line->msg =
                SocialTexts::Red(SocialTexts::ModeName(type)) + Localization::Text("发车了啦速加速加");
        }
        chatWorldDatas.push_back(std::move(line));
        DropOldest(chatWorldDatas);
    } else if (message.Type == Private) {
        // After a lost connection, the server repeats messages that may not have arrived.
        if (std::any_of(chatFriendDatas.begin(), chatFriendDatas.end(), [&](auto& known) {
                return known->isOfEarlierLogin && known->time == line->time && known->msg == line->msg &&
                       known->friendData.AccountID == sender;
            }))
            return;
        chatFriendDatas.push_back(std::move(line));
        if (!isMine)
            ++chatFriendsNum[sender];
    } else {
        chatTeamDatas.push_back(std::move(line));
        DropOldest(chatTeamDatas);
        if (!isMine)
            ++chatFriendsNum[0];
    }
}

void PlayerManager::SyncGateTeamWorldInvite(const D2C_GateTeamWorldInvite& message)
{
    worldInvite.push_back({message.GateTeamActorID, MatchmakingType(message.MatchType), message.Key});
    DropOldest(worldInvite); // the chat messages that refer to it have been dropped as well
}

// Stores unread private messages, so that they are still there in the next run: the server forgets a message
// once it is delivered.
void PlayerManager::StoreUnread()
{
    storedFriendsNum = chatFriendsNum;
    std::map<int64_t, int> unread = chatFriendsNum;
    std::vector<ChatData> kept;
    for (auto line = chatFriendDatas.rbegin(); line != chatFriendDatas.rend() && kept.size() < MaxLines;
         ++line)
        if (--unread[(*line)->friendData.AccountID] >= 0)
            kept.push_back(**line);
    std::reverse(kept.begin(), kept.end());
    StoredSettings::SetText(UnreadKey(roleData.AccountID), WriteValue(kept).ToJson());
}

void PlayerManager::ResetChat()
{
    if (mInit)
        StoreUnread();
    for (ChatLines* lines : {&chatWorldDatas, &chatFriendDatas, &chatTeamDatas})
        lines->clear();
    worldInvite.clear();
    chatFriendsNum.clear();
    std::vector<ChatData> kept;
    if (const auto stored = Value::FromJson(StoredSettings::GetText(UnreadKey(roleData.AccountID))))
        ReadValue(*stored, kept);
    for (ChatData& line : kept) {
        line.number = ++lastChatNumber;
        line.isOfEarlierLogin = true;
        ++chatFriendsNum[line.friendData.AccountID];
        chatFriendDatas.push_back(std::make_shared<ChatData>(std::move(line)));
    }
    storedFriendsNum = chatFriendsNum;
}

ChatLines PlayerManager::GetChatDatas(int typeId, int64_t accountId) const
{
    if (typeId == World)
        return chatWorldDatas;
    if (typeId != Private)
        return chatTeamDatas;
    if (accountId == 0)
        return chatFriendDatas;
    ChatLines lines;
    std::copy_if(chatFriendDatas.begin(), chatFriendDatas.end(), std::back_inserter(lines), [&](auto& line) {
        const int64_t sender = line->friendData.AccountID;
        return sender == accountId || (sender == roleData.AccountID && line->param == accountId);
    });
    return lines;
}

int PlayerManager::GetChatFriendsNum() const
{
    int unread = 0;
    for (auto& [accountId, count] : chatFriendsNum)
        unread += accountId != 0 ? count : 0;
    return unread;
}

int PlayerManager::GetChatFriendNum(int64_t accountId) const
{
    const auto found = chatFriendsNum.find(accountId);
    return found == chatFriendsNum.end() ? 0 : found->second;
}

const WorldInviteData* PlayerManager::GetWorldInviteData(int64_t key) const
{
    const auto found = std::find_if(worldInvite.begin(), worldInvite.end(),
                                    [&](const WorldInviteData& recruit) { return recruit.Key == key; });
    return found == worldInvite.end() ? nullptr : &*found;
}

const C_FriendData* PlayerManager::getFriendFromWorldChat(int64_t accountId) const
{
    const auto found = std::find_if(chatWorldDatas.begin(), chatWorldDatas.end(),
                                    [&](auto& line) { return line->friendData.AccountID == accountId; });
    return found == chatWorldDatas.end() ? nullptr : &(*found)->friendData;
}
