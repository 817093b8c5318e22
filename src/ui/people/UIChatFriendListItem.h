// A friend in the list for private chats, with their online state and a mark for unread lines.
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
    void OnClickItem(); // opens the chat with this friend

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
