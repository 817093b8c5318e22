// One person in a list: who he is, whether he is there, and what can be done about him.
#pragma once

#include "ui/people/UIMenuFriend.h"

class Image;
class UIRankLevel;
class UISelectButton;
class UISelectText;

class UIFriendListItem : public Component, public Operable {
public:
    void Init(UIMenuFriend& menu, int typeId, const C_FriendData& friendData, double distance);
    void RefreshItem();
    void OnClickSelect(); // follow, unfollow or invite
    void OnClickItem();   // his card

    Ref<Image> icon;
    Ref<Text> playerName, playerId, score;
    Ref<UIRankLevel> rankLevel;
    Ref<UISelectText> online;
    Ref<UISelectButton> btn;
    int typeId = UIMenuFriend::Follows; // the list that it stands in
    C_FriendData friendData;
    double distance = 0.0;

    FIELDS(UIFriendListItem, icon, playerName, playerId, score, rankLevel, online, btn)
    OPERATIONS(UIFriendListItem, OnClickSelect, OnClickItem)

private:
    bool Invites() const; // its button does
    void ShowAction();

    Ref<UIMenuFriend> menu;
};
