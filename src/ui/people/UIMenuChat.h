// The chat. Folded, it is a single line over the lobby that shows what is said in the world channel.
// Unfolded, it shows the world channel, private chats with friends, and the party's channel.
//
// PlayerManager stores the lines and the numbers of unread ones. A line that the player sends is shown once
// the server sends it back. Old lines are dropped, so the chat refers to lines by their number, not their
// index.
#pragma once

#include "online/PlayerManager.h"
#include "protocol/messages/SocialMessages.h"
#include "ui/framework/UIMenuBase.h"

class RowList;
class ScrollView;
class Text;
class TextField;
class ToggleGroup;

class UIMenuChat : public UIMenuBase {
public:
    enum Tab { World = 0, Private = 1, Party = 2 }; // the numbers are sent in messages
    enum Place { Lobby = 0, Room = 1 };

    UIMenuChat() { isPassive = true; } // folded, it leaves the keys to the menu below

    // Opens the chat over the current menu, with the folded line `posX` units right of the middle. Does
    // nothing in a build without online play.
    static void ShowAt(float posX, Place typeId);
    void SetChatMsgPosition(float posX, Place typeId);

    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnBack() override;

    void OnClickChat();
    void OnCloseChatAll();
    void UIResponse_Select(int index) { setSelect(index, false); }
    void SetFriendSelect(int64_t accountId); // 0: none
    int64_t SelectedFriend() const { return selectedFriend; }

    void OnNameInPutOver(const std::string& text);
    void OnClickSend();
    void OnClickOpenEmoji();
    void OnClickCloseEmoji();
    void OnClickSelectEmoji(int index);
    void UIResponse_Recruit();

    Ref<UIRect> chatObj; // the folded chat
    Ref<Text> chatMsg, chatCount;
    Ref<GameObject> chatFull, chatAll; // the unfolded chat, and its animated part
    Ref<ToggleGroup> BtnsSelect;
    std::vector<Ref<GameObject>> redPoints; // marks for unread lines on the private and the party tab
    Ref<RowList> parentList, parentFriendList;
    Ref<UIRect> scrollRect, friendScrollRect;
    Ref<GameObject> noFriends;
    Ref<TextField> inputField;
    Ref<GameObject> emojiObj, RecruitButton;
    int curSelectIndex = World;
    Place typeId = Lobby;

    FIELDS_AFTER(UIMenuBase, UIMenuChat, chatObj, chatMsg, chatCount, chatFull, chatAll, BtnsSelect,
                 redPoints, parentList, parentFriendList, scrollRect, friendScrollRect, noFriends, inputField,
                 emojiObj, RecruitButton)
    OPERATIONS_AFTER(UIMenuBase, UIMenuChat, OnClickChat, OnCloseChatAll, UIResponse_Select, OnNameInPutOver,
                     OnClickSend, OnClickOpenEmoji, OnClickCloseEmoji, OnClickSelectEmoji, UIResponse_Recruit)

private:
    void SyncChat(const D2C_TalkGet& message);
    void ShowNextLine();
    void OnProfileSynced();
    void SetFriendChatNum();
    void ClearUnread(int64_t accountId); // 0: the party's lines
    void ShowFolded();
    Sequence Fold();

    void setSelect(int index, bool force);
    void setFriendListData(bool keepsFriend);
    void SetRecruitButton();
    void ShowLines(bool isNewView);

    int64_t curMsgNumber = 0; // number of the line that the folded chat shows
    bool isAtNewest = false;  // there is no newer line to show
    float curTime = 0.0f;     // real seconds since the folded chat showed another line
    int64_t selectedFriend = 0;
    std::vector<C_FriendData> friends;
    ChatLines lines;
    int64_t membersAfter = 0; // the party's members are listed after the line with this number
    SequenceHandle folding;
};
