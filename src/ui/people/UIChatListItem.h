// One line of the chat: who said it, and what, in a bubble as long as its words.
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
    void OnClickItem();   // who said it
    void OnClickSelect(); // joins the party that looks for players

    Ref<Image> icon;
    Ref<Text> playerName, msg;
    Ref<UIRankLevel> rankLevel;
    Ref<GameObject> btn;
    ChatData chatData;
    int typeId = 0; // the tab it stands in

    FIELDS(UIChatListItem, icon, playerName, rankLevel, msg, btn)
    OPERATIONS(UIChatListItem, OnClickItem, OnClickSelect)

private:
    bool IsRecruit() const { return typeId == 0 && chatData.param != 0; }
};

// A place in the list: somebody else's line, an own one, or who is in the party.
class UIChatRow : public Component {
public:
    void ShowLine(const ChatData& line, int typeId);
    void ShowMembers();

    Ref<UIChatListItem> item, itemMe;
    Ref<Text> itemTips; // in a tray of its own

    FIELDS(UIChatRow, item, itemMe, itemTips)

private:
    void ShowOnly(const GameObject& part);
};
