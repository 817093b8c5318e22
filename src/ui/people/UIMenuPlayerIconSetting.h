// The window in which players choose their picture: the head of a character that they have unlocked.
#pragma once

#include "core/CharacterType.h"
#include "ui/people/UIMenuCard.h"

class Image;
class RowList;

// One of the pictures.
class PlayerIcon : public Component {
public:
    void OnEnabled() override { CheckLock(); }
    void CheckLock(); // only unlocks, never locks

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
    int iconIndex = -1;                       // index of the chosen one; -1: none yet
    Ref<GameObject> okBtn;
    Ref<RowList> content;

    FIELDS_AFTER(UIMenuCard, UIMenuPlayerIconSetting, okBtn, content)
    OPERATIONS_AFTER(UIMenuCard, UIMenuPlayerIconSetting, OnClickToSelect, OnClickToChoisePlayerIcon,
                     OnClickToClose)

private:
    void ShowChoice(int index);
};
