// The chat: a line over the lobby that tells what the world says, and behind it everything that is said to
// the world, among friends and in the party.
//
// It keeps nothing: lines and unread ones are the store's, and a line that is sent shows when the server
// tells it back. Old lines go, so the chat follows their numbers, never their places.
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
    enum Tab { World = 0, Private = 1, Party = 2 }; // as messages number them
    enum Place { Lobby = 0, Room = 1 };

    UIMenuChat() { isPassive = true; } // while it is one line

    // Over whatever leads to a match, with its line so far right of the middle. Nothing in a build that can't
    // play online.
    static void ShowAt(float posX, Place typeId);
    void SetChatMsgPosition(float posX, Place typeId);

    void Init() override;
    void Cleanup() override {} // others may cover it
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnBack() override;

    void OnClickChat();
    void OnCloseChatAll();
    void UIResponse_Select(int index) { setSelect(index, false); }
    void SetFriendSelect(int64_t accountId); // 0: nobody
    int64_t SelectedFriend() const { return selectedFriend; }

    void OnNameInPutOver(const std::string& text);
    void OnClickSend();
    void OnClickOpenEmoji();
    void OnClickCloseEmoji();
    void OnClickSelectEmoji(int index);
    void UIResponse_Recruit();

    Ref<UIRect> chatObj; // the line
    Ref<Text> chatMsg, chatCount;
    Ref<GameObject> chatFull, chatAll; // all of it, and what unfolds
    Ref<ToggleGroup> BtnsSelect;
    std::vector<Ref<GameObject>> redPoints; // of the private tab and the party's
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
    void TakeProfile();
    void SetFriendChatNum();
    void ClearUnread(int64_t accountId); // 0: the party's
    void ShowFolded();
    Sequence Fold();

    void setSelect(int index, bool force);
    void setFriendListData(bool keepsFriend);
    void SetRecruitButton();
    void ShowLines(bool isNewView);

    int64_t curMsgNumber = 0; // of the line that the ticker shows
    bool isAtNewest = false;  // until something is said
    float curTime = 0.0f;     // real seconds since it moved on
    int64_t selectedFriend = 0;
    std::vector<C_FriendData> friends;
    ChatLines lines;
    int64_t membersAfter = 0; // the number of the line behind which the party's members stand
    SequenceHandle folding;
};
