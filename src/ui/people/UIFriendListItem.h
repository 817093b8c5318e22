// A person in one of the lists of UIMenuFriend, with their online state and a button to follow, unfollow or
// invite them.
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
    void OnClickSelect(); // follows, unfollows or invites
    void OnClickItem();   // opens the person's card

    Ref<Image> icon;
    Ref<Text> playerName, playerId, score;
    Ref<UIRankLevel> rankLevel;
    Ref<UISelectText> online;
    Ref<UISelectButton> btn;
    int typeId = UIMenuFriend::Follows; // the list that shows it, a UIMenuFriend::Tab
    C_FriendData friendData;
    double distance = 0.0; // metres, for people nearby

    FIELDS(UIFriendListItem, icon, playerName, playerId, score, rankLevel, online, btn)
    OPERATIONS(UIFriendListItem, OnClickSelect, OnClickItem)

private:
    bool Invites() const; // whether its button invites the person
    void ShowAction();

    Ref<UIMenuFriend> menu;
};
