#include "ui/people/UIChatFriendListItem.h"

#include "engine/data/Log.h"
#include "engine/ui/Touches.h"
#include "ui/people/UIMenuChat.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIRankLevel.h"
#include "ui/widgets/UISelectButton.h"

COMPONENT(UIChatFriendListItem)

void UIChatFriendListItem::Init(UIMenuChat& owner, const C_FriendData& person)
{
    if (person.AccountID != friendData.AccountID)
        World::Current().Get<Touches>().CancelTouchesOn(gameObject());
    chat = owner;
    friendData = person;
    PlayerLooks::ShowHead(icon, person.AvatarID);
    PlayerLooks::ShowName(playerName, person.Name);
    rankLevel->Init(PlayerManager::getRankLevel(person.RankScore));
    PlayerLooks::ShowState(*online, person);
    bg->SetState(person.AccountID == owner.SelectedFriend() ? 1 : 0);
    redPoint->SetActive(PlayerManager::Instance().GetChatFriendNum(person.AccountID) > 0);
}

void UIChatFriendListItem::OnClickItem()
{
    Log::Info("Select the chat with account {0}", friendData.AccountID);
    if (friendData.AccountID != chat->SelectedFriend())
        chat->SetFriendSelect(friendData.AccountID);
}
