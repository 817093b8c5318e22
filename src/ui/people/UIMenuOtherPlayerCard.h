// The card of another player, with buttons to follow and unfollow them. Show opens it.
#pragma once

#include "protocol/messages/SocialMessages.h"
#include "ui/people/UIMenuCard.h"

class Image;
class Text;

class UIMenuOtherPlayerCard : public UIMenuCard {
public:
    static void Show(const C_FriendData& person); // opens the card over the other menus
    void SetData(const C_FriendData& person);
    void OnEnabled() override;
    void OnDisabled() override;

    void OnClickFollowBtn();
    void OnClickCancelFollow();

    Ref<Image> otherPlayerIcon;
    Ref<Text> otherPlayerName, otherPlayerFollowCount, otherPlayerFansCount, otherPlayerGetPraiseCount;
    Ref<Text> otherPlayerID;
    Ref<GameObject> followBtn, cancelFollowBtn;
    C_FriendData friendData;

    FIELDS_AFTER(UIMenuCard, UIMenuOtherPlayerCard, otherPlayerIcon, otherPlayerName, otherPlayerFollowCount,
                 otherPlayerFansCount, otherPlayerGetPraiseCount, otherPlayerID, followBtn, cancelFollowBtn)
    OPERATIONS_AFTER(UIMenuCard, UIMenuOtherPlayerCard, OnClickFollowBtn, OnClickCancelFollow)

private:
    void setButtonState();
};
