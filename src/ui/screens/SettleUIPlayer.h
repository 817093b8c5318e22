// A line of the results: who it is, what he did, and online the ways to follow and to like him.
#pragma once

#include "engine/object/Operations.h"
#include "engine/object/Template.h"
#include "engine/ui/Graphic.h"

class Control;
class Player;
class UISelectButton;

class SettleUIPlayer : public Component, public Operable {
public:
    void Init(Player& ofPlayer, const std::string& Name, bool isMVP);
    void SetBtnState();

    void OnClickSelect();   // follow
    void OnClickToPraise(); // like
    void OnClickItem();     // his card

    void OnEnabled() override;
    void OnDisabled() override;

    Ref<Image> playerIconBg, playerIcon, MVPIcon;
    Ref<Image> scorePlate; // dark, behind the light numbers of the best player
    Ref<Text> playerName;
    std::vector<Ref<Text>> SettleScores;               // kills, revivals, deaths
    std::vector<EntryName<"sprite">> getPraiseSprites; // not yet liked, liked
    Ref<Image> praisePicture;
    Ref<GameObject> getPraiseBtn;
    Ref<UISelectButton> btn;
    Ref<Control> cardBtn; // online only
    Ref<Player> player;

    FIELDS(SettleUIPlayer, playerIconBg, playerIcon, MVPIcon, scorePlate, playerName, SettleScores,
           getPraiseSprites, praisePicture, getPraiseBtn, btn, cardBtn)
    OPERATIONS(SettleUIPlayer, OnClickSelect, OnClickToPraise, OnClickItem)

private:
    void SyncFriendAdd() { SetBtnState(); }
    bool IsStranger() const; // somebody else's player
    bool IsFollowed() const;

    bool isLink = false; // he was liked
};
