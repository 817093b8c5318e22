// A line of the chat: the sender, and the text in a bubble that fits it.
#pragma once

#include "engine/object/Operations.h"
#include "online/ChatData.h"

class Image;
class Text;
class UIRankLevel;
class UIRect;

class UIChatListItem : public Component, public Operable {
public:
    void Init(int typeId, const ChatData& chatData);
    void RefreshItem();
    void OnClickItem();   // opens the sender's card
    void OnClickSelect(); // joins the sender's party, which looks for players

    Ref<Image> icon;
    Ref<Text> playerName, msg;
    Ref<UIRankLevel> rankLevel;
    Ref<GameObject> btn;
    ChatData chatData;
    int typeId = 0; // the chat's tab that shows it

    FIELDS(UIChatListItem, icon, playerName, rankLevel, msg, btn)
    OPERATIONS(UIChatListItem, OnClickItem, OnClickSelect)

private:
    bool IsRecruit() const { return typeId == 0 && chatData.param != 0; }
};

// A row of the chat's list. It shows a line of somebody else, a line of the player, or the party's members.
class UIChatRow : public Component {
public:
    void ShowLine(const ChatData& line, int typeId);
    void ShowMembers();

    Ref<UIChatListItem> item, itemMe;
    Ref<Text> itemTips; // its parent is its background

    FIELDS(UIChatRow, item, itemMe, itemTips)

private:
    void ShowOnly(const GameObject& part);
};
