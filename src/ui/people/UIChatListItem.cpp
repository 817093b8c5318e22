#include "ui/people/UIChatListItem.h"

#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Touches.h"
#include "online/ChatTexts.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"
#include "services/Reporter.h"
#include "ui/people/UIMenuOtherPlayerCard.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIRankLevel.h"

COMPONENT(UIChatListItem)
COMPONENT(UIChatRow)

void UIChatListItem::Init(int tab, const ChatData& line)
{
    if (line.number != chatData.number)
        World::Current().Get<Touches>().CancelTouchesOn(gameObject());
    typeId = tab;
    chatData = line;
    RefreshItem();
}

void UIChatListItem::RefreshItem()
{
    constexpr float around = 50.0f, forButton = 100.0f,
                    besideBubble = 200.0f; // for the picture and the right margin
    PlayerLooks::ShowHead(icon, chatData.friendData.AvatarID);
    PlayerLooks::ShowName(playerName, chatData.friendData.Name);
    rankLevel->Init(PlayerManager::getRankLevel(chatData.friendData.RankScore));
    msg->readsTags = IsRecruit(); // what players write is shown as it is
    msg->text = ChatTexts::MessageText(chatData);
    btn->SetActive(IsRecruit());
    const float wanted = msg->PreferredWidth() + around + (IsRecruit() ? forButton : 0.0f);
    const float most = std::max(Get<UIRect>()->Size().x, besideBubble * 2.0f) - besideBubble;
    msg->gameObject().Parent()->Get<UIRect>()->size =
        wanted > most ? Vec2(most, 100.0f) : Vec2(std::max(wanted, around), 70.0f);
}

void UIChatListItem::OnClickItem()
{
    Log::Info("Open the card of account {0}", chatData.friendData.AccountID);
    UIMenuOtherPlayerCard::Show(chatData.friendData);
}

void UIChatListItem::OnClickSelect()
{
    const PlayerManager& people = PlayerManager::Instance();
    const WorldInviteData* recruit = IsRecruit() ? people.GetWorldInviteData(chatData.param) : nullptr;
    if (!recruit || chatData.friendData.AccountID == people.roleData.AccountID)
        return;
    Reporter::Event("World_Be_Invited", "0");
    LoginHelper::JoinTeam(recruit->GateTeamActorID, recruit->Key);
}

void UIChatRow::ShowOnly(const GameObject& part)
{
    for (GameObject* each : {&item->gameObject(), &itemMe->gameObject(), itemTips->gameObject().Parent()})
        each->SetActive(each == &part);
}

void UIChatRow::ShowLine(const ChatData& line, int typeId)
{
    const bool isMine = line.friendData.AccountID == PlayerManager::Instance().roleData.AccountID;
    UIChatListItem& shown = isMine ? *itemMe : *item;
    ShowOnly(shown.gameObject());
    shown.Init(typeId, line);
}

void UIChatRow::ShowMembers()
{
    const PlayerManager& people = PlayerManager::Instance();
    ShowOnly(*itemTips->gameObject().Parent());
    itemTips->text = Localization::Text("当前队伍玩家") + SocialTexts::Name(people.roleData.Name);
    for (const C_MatchGamer& member : people.teamList)
        if (member.Data && member.Data->AccountID != people.roleData.AccountID)
            itemTips->text += Localization::Text("、") + SocialTexts::Name(member.Data->Name);
}
