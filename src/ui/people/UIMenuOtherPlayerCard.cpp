#include "ui/people/UIMenuOtherPlayerCard.h"

#include "engine/data/Localization.h"
#include "engine/ui/Graphic.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/PlayerLooks.h"

COMPONENT(UIMenuOtherPlayerCard)

void UIMenuOtherPlayerCard::Show(const C_FriendData& person)
{
    UIManager& ui = UIManager::Instance();
    auto* card = ui.GetMenu<UIMenuOtherPlayerCard>(MenuType::OtherPlayerCard);
    ui.AddOverlayMenu(card);
    card->SetData(person);
    if (!LoginHelper::gate)
        return;
    // The given data may be hours old, so ask the server for the current data.
    PlayerManager::Instance().getFriendDataFromServer(
        person.AccountID, [card = Ref<UIMenuOtherPlayerCard>(card)](const C_FriendData* now) {
            if (card && now && now->AccountID == card->friendData.AccountID)
                card->SetData(*now);
        });
}

void UIMenuOtherPlayerCard::SetData(const C_FriendData& person)
{
    friendData = person;
    PlayerLooks::ShowHead(otherPlayerIcon, person.AvatarID);
    PlayerLooks::ShowName(otherPlayerName, person.Name);
    otherPlayerID->text = Localization::Text("用户ID") + std::to_string(person.AccountID);
    otherPlayerGetPraiseCount->text = std::to_string(person.LikeCount);
    otherPlayerFansCount->text = std::to_string(person.FansCount);
    otherPlayerFollowCount->text = std::to_string(person.IdolCount);
    setButtonState();
}

// PlayerManager receives these messages first, so its data is already up to date.
void UIMenuOtherPlayerCard::OnEnabled()
{
    MsgListener::AddListener(ListenerType::D2C_SyncFriendAdd, this, &UIMenuOtherPlayerCard::setButtonState);
    MsgListener::AddListener(ListenerType::D2C_SyncFriendRemove, this,
                             &UIMenuOtherPlayerCard::setButtonState);
}

void UIMenuOtherPlayerCard::OnDisabled()
{
    StopListening(*this);
}

void UIMenuOtherPlayerCard::setButtonState()
{
    const bool isFollowed = PlayerManager::Instance().checkInIdols(friendData.AccountID);
    followBtn->SetActive(!isFollowed);
    cancelFollowBtn->SetActive(isFollowed);
    initialSelection = isFollowed ? cancelFollowBtn : followBtn; // gets the focus if the hidden one had it
}

void UIMenuOtherPlayerCard::OnClickFollowBtn()
{
    const PlayerManager& people = PlayerManager::Instance();
    if (friendData.AccountID == people.roleData.AccountID)
        return UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("无法关注自己"), 3.0f);
    if (people.checkInIdols(friendData.AccountID))
        return;
    Reporter::Event("Friends_Follow", "2");
    LoginHelper::MakeFriend(friendData.AccountID);
}

void UIMenuOtherPlayerCard::OnClickCancelFollow()
{
    UIManager::Instance().ShowToast(ToastType::Tips3, Localization::Text("确定取消关注吗"), -1.0f,
                                    [account = friendData.AccountID] { LoginHelper::RemoveFriend(account); });
}
