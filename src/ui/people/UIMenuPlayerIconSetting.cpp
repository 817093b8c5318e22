#include "ui/people/UIMenuPlayerIconSetting.h"

#include "arena/AudioManager.h"
#include "core/Roster.h"
#include "engine/ui/Button.h"
#include "engine/ui/RowList.h"
#include "online/OwnProfile.h"
#include "online/PlayerManager.h"
#include "ui/widgets/PlayerLooks.h"

COMPONENT(PlayerIcon)
COMPONENT(UIMenuPlayerIconSetting)

void PlayerIcon::CheckLock()
{
    if (!Roster::Instance().IsCharacterUnlocked(characterType))
        return;
    isLocked = false;
    lockCircle->SetActive(false);
}

// Selects the player's current picture first.
void UIMenuPlayerIconSetting::Init()
{
    UIMenuCard::Init();
    if (playerIcons.empty()) {
        playerIcons.resize(Roster::characterLoadTypes().size());
        content->Show(int(playerIcons.size()), [this](GameObject& head, int index) {
            head.SetName(fmt::format("Head{}", index));
            head.Get<Button>()->value = Value(index);
            PlayerIcon& icon = *head.Get<PlayerIcon>();
            icon.characterType = Roster::characterLoadTypes()[size_t(index)];
            icon.CheckLock();
            PlayerLooks::ShowHead(icon.playerIcon, index + 1);
            playerIcons[size_t(index)] = icon;
        });
    }
    iconIndex = std::min(PlayerManager::Instance().roleData.headIndex, int(playerIcons.size())) - 1;
    ShowChoice(iconIndex);
}

void UIMenuPlayerIconSetting::OnClickToSelect(int index)
{
    if (index < 0 || size_t(index) >= playerIcons.size())
        return;
    const bool isLocked = playerIcons[size_t(index)]->isLocked;
    AudioManager::PlayOneShot(isLocked ? "event:/ui/nope" : "event:/ui/select");
    if (isLocked)
        return ShowChoice(-1);
    iconIndex = index;
    ShowChoice(index);
}

// Marks the chosen picture. With -1 there is none, and the OK button is hidden.
void UIMenuPlayerIconSetting::ShowChoice(int index)
{
    okBtn->SetActive(index >= 0);
    for (size_t i = 0; i < playerIcons.size(); ++i)
        playerIcons[i]->selectCircle->SetActive(int(i) == index);
}

void UIMenuPlayerIconSetting::OnClickToChoisePlayerIcon()
{
    if (iconIndex < 0)
        return;
    OwnProfile::ChangeHead(iconIndex + 1);
    UIResponse_Quit();
}
