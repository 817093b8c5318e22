// A friend to chat with in private: whether he is there, and whether he has said something new.
#pragma once

#include "engine/object/Operations.h"
#include "protocol/messages/SocialMessages.h"

class Image;
class Text;
class UIMenuChat;
class UIRankLevel;
class UISelectButton;
class UISelectText;

class UIChatFriendListItem : public Component, public Operable {
public:
    void Init(UIMenuChat& chat, const C_FriendData& friendData);
    void OnClickItem(); // to his lines

    Ref<Image> icon;
    Ref<Text> playerName;
    Ref<UIRankLevel> rankLevel;
    Ref<UISelectText> online;
    Ref<UISelectButton> bg;
    Ref<GameObject> redPoint;
    C_FriendData friendData;

    FIELDS(UIChatFriendListItem, icon, playerName, rankLevel, online, bg, redPoint)
    OPERATIONS(UIChatFriendListItem, OnClickItem)

private:
    Ref<UIMenuChat> chat;
};
