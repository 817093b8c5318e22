#include "ui/people/UIMenuMyPlayerCard.h"

#include "engine/data/Localization.h"
#include "engine/ui/TextField.h"
#include "online/ClientMsgListener.h"
#include "online/OwnProfile.h"
#include "online/PlayerManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/PlayerLooks.h"

COMPONENT(UIMenuMyPlayerCard)

void UIMenuMyPlayerCard::Init()
{
    UIMenuCard::Init();
    const PlayerManager& people = PlayerManager::Instance();
    const RoleData& profile = people.roleData;
    ChangeName(profile.Name);
    ChangeHead(profile.headIndex);
    myPlayerName->isInteractable = false;
    myPlayerID->text = Localization::Text("用户ID") + std::to_string(profile.AccountID);
    myPlayerGetPraiseCount->text = std::to_string(profile.likesCount);
    myPlayerFansCount->text = std::to_string(people.getFriendFans());
    myPlayerFollowCount->text = std::to_string(people.getFriendIdols());
}

void UIMenuMyPlayerCard::OnEnabled()
{
    ClientMsgListener::AddListener(ClientListenerType::ChangeName, this, &UIMenuMyPlayerCard::ChangeName);
    ClientMsgListener::AddListener(ClientListenerType::ChangeHead, this, &UIMenuMyPlayerCard::ChangeHead);
}

void UIMenuMyPlayerCard::OnDisabled()
{
    StopListening(*this);
}

void UIMenuMyPlayerCard::UIResponse_Quit()
{
    myPlayerName->EndEdit();
    myPlayerName->isInteractable = false;
    UIMenuCard::UIResponse_Quit();
}

void UIMenuMyPlayerCard::EditPlayerName()
{
    myPlayerName->isInteractable = true;
    myPlayerName->BeginEdit();
}

void UIMenuMyPlayerCard::OnNameInPutOver(const std::string& name)
{
    OwnProfile::ChangeName(name);
}

void UIMenuMyPlayerCard::OnClickToShowPlayerIconSetting()
{
    UIManager& ui = UIManager::Instance();
    ui.AddOverlayMenu(ui.GetMenu(MenuType::PlayerIconSetting));
}

void UIMenuMyPlayerCard::ChangeName(const std::string& name)
{
    myPlayerName->SetText(name);
}

void UIMenuMyPlayerCard::ChangeHead(int headIndex)
{
    PlayerLooks::ShowHead(myPlayerIcon, headIndex);
}
