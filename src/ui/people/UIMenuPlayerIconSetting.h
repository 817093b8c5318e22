// Here the player picks his picture: one head for each character that he has unlocked.
#pragma once

#include "core/CharacterType.h"
#include "ui/people/UIMenuCard.h"

class Image;
class RowList;

// One head.
class PlayerIcon : public Component {
public:
    void OnEnabled() override { CheckLock(); }
    void CheckLock(); // once unlocked, it stays so

    CharacterType characterType = CharacterType::None;
    Ref<Image> playerIcon;
    Ref<GameObject> selectCircle, lockCircle;
    bool isLocked = true;

    FIELDS(PlayerIcon, playerIcon, selectCircle, lockCircle)
};

class UIMenuPlayerIconSetting : public UIMenuCard {
public:
    void Init() override;
    void OnClickToSelect(int index);
    void OnClickToChoisePlayerIcon();
    void OnClickToClose() { UIResponse_Quit(); }

    std::vector<Ref<PlayerIcon>> playerIcons; // in the roster's order
    int iconIndex = -1;                       // the chosen one of them; -1: none yet
    Ref<GameObject> okBtn;
    Ref<RowList> content;

    FIELDS_AFTER(UIMenuCard, UIMenuPlayerIconSetting, okBtn, content)
    OPERATIONS_AFTER(UIMenuCard, UIMenuPlayerIconSetting, OnClickToSelect, OnClickToChoisePlayerIcon,
                     OnClickToClose)

private:
    void ShowChoice(int index);
};
