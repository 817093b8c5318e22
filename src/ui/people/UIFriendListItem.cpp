#include "ui/people/UIFriendListItem.h"

#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Touches.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "services/Reporter.h"
#include "ui/framework/UIManager.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIRankLevel.h"
#include "ui/widgets/UISelectButton.h"

COMPONENT(UIFriendListItem)

namespace {

enum Look { Muted, Highlighted, Secondary };

std::string FameLevel(int likes)
{
    constexpr int tiers[]{1, 10, 100, 500, 1000};
    const auto reached = std::upper_bound(std::begin(tiers), std::end(tiers), likes) - std::begin(tiers);
    return Localization::Text(fmt::format("声望LV{}", reached));
}

std::string DistanceText(double metres)
{
    const auto whole = int64_t(std::clamp(metres, 0.0, 1e8));
    return whole < 1000 ? fmt::format("{}m", whole) : fmt::format("{}km", whole / 1000);
}

} // namespace

void UIFriendListItem::Init(UIMenuFriend& owner, int list, const C_FriendData& person, double metres)
{
    if (person.AccountID != friendData.AccountID)
        World::Current().Get<Touches>().CancelTouchesOn(gameObject());
    menu = owner;
    typeId = list;
    friendData = person;
    distance = metres;
    RefreshItem();
}

void UIFriendListItem::RefreshItem()
{
    PlayerLooks::ShowHead(icon, friendData.AvatarID);
    PlayerLooks::ShowName(playerName, friendData.Name);
    playerId->text = fmt::format("ID:{}", friendData.AccountID);
    rankLevel->Init(PlayerManager::getRankLevel(friendData.RankScore));
    score->text = typeId == UIMenuFriend::Near ? DistanceText(distance) : FameLevel(friendData.LikeCount);
    PlayerLooks::ShowState(*online, friendData);
    ShowAction();
}

bool UIFriendListItem::Invites() const
{
    return menu->GetFriendType() == UIMenuFriend::Mode::Invite && typeId != UIMenuFriend::Found;
}

void UIFriendListItem::ShowAction()
{
    const auto show = [this](std::string_view term, Look look) {
        btn->SetColorState(Localization::Text(term), look);
    };
    if (Invites()) {
        if (friendData.PlayerState != PlayerManager::Online)
            show("无法邀请", Muted);
        else if (ServerConfig::ins.ExistInviteList(friendData.AccountID))
            show("已邀请", Muted);
        else
            show("邀请", Highlighted);
    } else if (typeId == UIMenuFriend::Follows) {
        show("取消关注", Secondary);
    } else if (PlayerManager::Instance().checkInIdols(friendData.AccountID)) {
        show("已关注", Muted);
    } else {
        show("UI_+Follow", Highlighted);
    }
}

void UIFriendListItem::OnClickSelect()
{
    UIManager& ui = UIManager::Instance();
    const PlayerManager& people = PlayerManager::Instance();
    const int64_t account = friendData.AccountID;
    if (Invites()) {
        if (friendData.PlayerState != PlayerManager::Online)
            return;
        Reporter::Event("Friends_Lnvite");
        Log::Info("邀请玩家:{0}", account);
        Log::Info("邀请玩家:{0}", friendData.UserID);
        LoginHelper::sendInviteOther(friendData.UserID, ServerConfig::ins.mMatchType);
        ServerConfig::ins.mInviteList.push_back(account);
        ShowAction();
    } else if (typeId == UIMenuFriend::Follows) {
        ui.ShowToast(ToastType::Tips3, Localization::Text("确定取消关注吗"), -1.0f,
                     [account] { LoginHelper::RemoveFriend(account); });
    } else if (account == people.roleData.AccountID) {
        ui.ShowToast(ToastType::Tips2, Localization::Text("无法关注自己"), 3.0f);
    } else if (!people.checkInIdols(account)) {
        Reporter::Event("Friends_Follow", "5");
        LoginHelper::MakeFriend(account);
    }
}

void UIFriendListItem::OnClickItem()
{
    Log::Info("Open the card of account {0}", friendData.AccountID);
    UIMenuOtherPlayerCard::Show(friendData);
}
