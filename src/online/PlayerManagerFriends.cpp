// Followers, followed players, and likes.
#include "engine/data/Log.h"
#include "online/ChatData.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConnection.h"
#include "online/SocialTexts.h"
#include "services/Reporter.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuToast.h"

namespace {

auto Find(auto& people, int64_t accountId)
{
    return std::find_if(people.begin(), people.end(),
                        [&](const C_FriendData& data) { return data.AccountID == accountId; });
}

Sequence ShowAfterInvitation(std::function<void(UIManager&)> show)
{
    while (UIMenuToast::IsInvitationOpen())
        co_await NextFrame();
    show(UIManager::Instance());
}

} // namespace

C_FriendData PlayerManager::CopyFriendData(const C_FriendData& data)
{
    C_FriendData copy = data;
    SetPlayerState(copy, data.PlayerState);
    return copy;
}

void PlayerManager::SetPlayerState(C_FriendData& data, int state)
{
    data.PlayerState = state == 0 ? Online : state;
}

bool PlayerManager::ComesFirst(const C_FriendData& a, const C_FriendData& b)
{
    if (a.PlayerState != b.PlayerState)
        return a.PlayerState > b.PlayerState;
    if (a.PlayerState < 0 && a.LastLoginTime != b.LastLoginTime)
        return a.LastLoginTime > b.LastLoginTime;
    return a.AccountID < b.AccountID;
}

void PlayerManager::SortFriendData()
{
    for (auto* people : {&friendFansData, &friendIdolsData})
        std::sort(people->begin(), people->end(), ComesFirst);
}

bool PlayerManager::checkInIdols(int64_t accountId) const
{
    return getFriend(accountId, false);
}

const C_FriendData* PlayerManager::getFriend(int64_t accountId, bool isFans) const
{
    const std::vector<C_FriendData>& people = isFans ? friendFansData : friendIdolsData;
    const auto found = Find(people, accountId);
    return found == people.end() ? nullptr : &*found;
}

const C_FriendData* PlayerManager::getFriend(int64_t accountId) const
{
    const C_FriendData* fan = getFriend(accountId, true);
    return fan ? fan : getFriend(accountId, false);
}

int PlayerManager::getFriendFans() const
{
    return int(friendFansData.size());
}

int PlayerManager::getFriendIdols() const
{
    return int(friendIdolsData.size());
}

void PlayerManager::getFriendDataFromServer(int64_t accountId,
                                            const std::function<void(const C_FriendData*)>& onAnswer)
{
    if (!LoginHelper::gate) {
        Log::Error("Player {0} can't be looked up: there is no connection to the game server", accountId);
        return onAnswer(nullptr);
    }
    LoginHelper::gate->Call<G2C_SearchPlayerAck>(
        C2G_SearchPlayerReq{{}, accountId, ""}, [onAnswer](const G2C_SearchPlayerAck* reply) {
            onAnswer(reply && !reply->SearchResults.empty() ? &reply->SearchResults.front() : nullptr);
        });
}

void PlayerManager::InitFriendData(const D2C_InitFriendData& message)
{
    Log::Info("InitFriendData");
    friendFansData.clear();
    friendIdolsData.clear();
    std::transform(message.Fans.begin(), message.Fans.end(), std::back_inserter(friendFansData),
                   CopyFriendData);
    std::transform(message.Idols.begin(), message.Idols.end(), std::back_inserter(friendIdolsData),
                   CopyFriendData);
    SortFriendData();
}

void PlayerManager::SyncFriendAdd(const D2C_SyncFriendAdd& message)
{
    if (!message.CFriendData)
        return;
    const C_FriendData person = CopyFriendData(*message.CFriendData);
    const bool isFan = message.IsFans > 0;
    std::vector<C_FriendData>& people = isFan ? friendFansData : friendIdolsData;
    if (const auto known = Find(people, person.AccountID); known != people.end())
        *known = person;
    else
        people.push_back(person);
    SortFriendData();

    UIManager* ui = UIManager::Find();
    if (!isFan || !ui)
        return;
    ui->Start(ShowAfterInvitation([this, person](UIManager& menus) {
        if (checkInIdols(person.AccountID))
            return;
        menus.ShowToast(
            ToastType::IdolTips, Localization::Text("我成为了你的粉丝"), 10.0f,
            [accountId = person.AccountID] {
                Reporter::Event("Friends_Follow", "3");
                Reporter::Event("Friends_Push", "1");
                LoginHelper::MakeFriend(accountId);
            },
            [] { Reporter::Event("Friends_Push", "2"); });
        menus.SetToastExtra(person.AvatarID, SocialTexts::NameForTaggedText(person.Name));
    }));
}

void PlayerManager::SyncFriendRemove(const D2C_SyncFriendRemove& message)
{
    std::vector<C_FriendData>& people = message.IsFans > 0 ? friendFansData : friendIdolsData;
    if (const auto found = Find(people, message.AccountID); found != people.end())
        people.erase(found);
}

void PlayerManager::SyncFriendPlayerState(const D2C_SyncFriendPlayerState& message)
{
    for (auto* people : {&friendFansData, &friendIdolsData}) {
        const auto found = Find(*people, message.AccountID);
        if (found == people->end())
            continue;
        SetPlayerState(*found, message.PlayerState);
        found->UserID = message.UserID;
        if (message.PlayerState < 0)
            found->LastLoginTime = mServerTime; // they were online until now
    }
    SortFriendData();
}

void PlayerManager::SyncHandleAddLike(const D2C_HandleAddLike& message)
{
    getFriendDataFromServer(message.SenderAccountID, [](const C_FriendData* sender) {
        UIManager* ui = UIManager::Find();
        if (!sender || !ui)
            return;
        ui->Start(ShowAfterInvitation([person = *sender](UIManager& menus) {
            menus.ShowToast(ToastType::LinkTips,
                            Localization::Text("玩家") +
                                SocialTexts::Red(SocialTexts::NameForTaggedText(person.Name)) +
                                Localization::Text("觉得你很赞"),
                            10.0f);
            menus.SetToastExtra(person.AvatarID, "");
        }));
    });
}
