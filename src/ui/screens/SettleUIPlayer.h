// A player's row in the results of a match: picture, name and numbers. Online it also has buttons to follow
// and to like that player.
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

    void OnClickSelect();   // follows the player
    void OnClickToPraise(); // likes the player
    void OnClickItem();     // opens the player's card

    void OnEnabled() override;
    void OnDisabled() override;

    Ref<Image> playerIconBg, playerIcon, MVPIcon;
    Ref<Image> scorePlate; // dark plate behind the numbers, for the best player only
    Ref<Text> playerName;
    std::vector<Ref<Text>> SettleScores;               // kills, revivals, deaths
    std::vector<EntryName<"sprite">> getPraiseSprites; // before and after a like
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
    bool HasOtherAccount() const; // whether `player` has an account, and not that of this client
    bool IsFollowed() const;

    bool isLink = false; // this client has liked the player
};
