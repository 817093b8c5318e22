#include "ui/people/UIMenuChat.h"

#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/ui/RowList.h"
#include "engine/ui/Selection.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "online/ChatData.h"
#include "online/ChatTexts.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/ServerConfig.h"
#include "online/SocialTexts.h"
#include "services/SensitiveCfg.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/people/UIChatFriendListItem.h"
#include "ui/people/UIChatListItem.h"
#include "ui/people/WorldRecruit.h"

COMPONENT(UIMenuChat)

namespace {

constexpr float FoldSeconds = 0.25f;
constexpr float TickerSeconds = 1.0f;
constexpr float Margin = 50.0f, BesideFriends = 560.0f, BesideRecruit = 420.0f;

// Moves the left edge of a stretched rectangle whose pivot is at its right edge.
void SetLeft(UIRect& rect, float left)
{
    rect.size.x = rect.position.x - left;
}

} // namespace

void UIMenuChat::ShowAt(float posX, Place typeId)
{
    if (!ServerConfig::ins.mDefaultRemoteMode)
        return;
    UIManager& ui = UIManager::Instance();
    auto* chat = ui.GetMenu<UIMenuChat>(MenuType::Chat);
    ui.AddOverlayMenu(chat);
    ui.BringToFront(*chat);
    chat->SetChatMsgPosition(posX, typeId);
}

void UIMenuChat::SetChatMsgPosition(float posX, Place newPlace)
{
    GameObject& line = chatObj->gameObject();
    Tween::CompleteAll(line);
    chatObj->position.x = posX;
    Tween::Scale(line, Vec3(1.0f), 0.25f).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();
    typeId = newPlace;
    SetRecruitButton();
}

void UIMenuChat::Init()
{
    FadeIn();
    folding.Stop();
    curMsgNumber = 0;
    isAtNewest = false;
    curSelectIndex = World;
    selectedFriend = 0;
    ShowFolded();
    SetFriendChatNum();
    ShowNextLine();
    curTime = 0.0f;
}

// PlayerManager receives these messages first, so its data is already up to date.
void UIMenuChat::OnEnabled()
{
    MsgListener::AddListener(ListenerType::D2C_TalkGet, this, &UIMenuChat::SyncChat);
    MsgListener::AddListener(ListenerType::G2C_SyncPlayerData, this, &UIMenuChat::OnProfileSynced);
}

void UIMenuChat::OnDisabled()
{
    StopListening(*this);
}

void UIMenuChat::OnFrame()
{
    curTime += GameClock().realDelta;
    if (curTime > TickerSeconds && !isAtNewest)
        ShowNextLine();
    if (curMsgNumber == 0)
        chatMsg->text = Localization::Text("点击此处开始聊天");
    SetRecruitButton(); // the party may have become full
    if (RecruitButton->IsActive())
        RecruitButton->GetInChildren<Text>()->text = WorldRecruit::Label();
    const PlayerManager& people = PlayerManager::Instance();
    const bool hasParty = people.teamList.size() > 1 || people.GetChatTeamNum() > 0;
    BtnsSelect->Toggles()[Party]->gameObject().SetActive(hasParty || curSelectIndex == Party);
}

void UIMenuChat::OnBack()
{
    if (emojiObj->IsActive())
        OnClickCloseEmoji();
    else
        OnCloseChatAll();
}

void UIMenuChat::ShowNextLine()
{
    const ChatLines said = PlayerManager::Instance().GetChatDatas(World);
    const auto next =
        std::find_if(said.begin(), said.end(), [this](auto& line) { return line->number > curMsgNumber; });
    isAtNewest = next == said.end();
    if (isAtNewest)
        return;
    curTime = 0.0f;
    curMsgNumber = (*next)->number;
    chatMsg->text = ChatTexts::Preview(**next);
    SetFriendChatNum();
}

// Starts again with the first line after a login, which clears PlayerManager's lines.
void UIMenuChat::OnProfileSynced()
{
    if (PlayerManager::Instance().GetChatDatas(World).empty())
        curMsgNumber = 0;
    SetFriendChatNum();
}

void UIMenuChat::SetFriendChatNum()
{
    const PlayerManager& people = PlayerManager::Instance();
    const int ofFriends = people.GetChatFriendsNum(), ofParty = people.GetChatTeamNum();
    chatCount->gameObject().Parent()->SetActive(ofFriends + ofParty > 0);
    chatCount->text = std::to_string(std::min(ofFriends + ofParty, 99));
    redPoints[0]->SetActive(ofFriends > 0);
    redPoints[1]->SetActive(ofParty > 0);
    if (parentFriendList->gameObject().IsActive())
        parentFriendList->Refresh();
}

void UIMenuChat::ClearUnread(int64_t accountId)
{
    auto& unread = PlayerManager::Instance().chatFriendsNum;
    if (const auto found = unread.find(accountId); found != unread.end())
        found->second = 0;
    SetFriendChatNum();
}

void UIMenuChat::ShowFolded()
{
    isPassive = true;
    emojiObj->SetActive(false);
    chatFull->SetActive(false);
    chatObj->gameObject().SetActive(true);
}

void UIMenuChat::OnClickChat()
{
    folding.Stop();
    lastSelection = nullptr; // so that the text field gets the focus, not the close button
    isPassive = false;
    chatObj->gameObject().SetActive(false);
    chatFull->SetActive(true);
    setSelect(curSelectIndex, true);
    Tween::CompleteAll(*chatAll);
    Tween::Scale(*chatAll, Vec3(1.0f), FoldSeconds).From({0.0f, 1.0f, 1.0f}).With(Ease::OutBack).InRealTime();
}

void UIMenuChat::OnCloseChatAll()
{
    if (!folding.IsRunning() && !isPassive)
        folding = Start(Fold());
}

Sequence UIMenuChat::Fold()
{
    inputField->EndEdit();
    Tween::CompleteAll(*chatAll);
    Tween::Scale(*chatAll, {0.0f, 1.0f, 1.0f}, FoldSeconds).With(Ease::InBack).InRealTime();
    co_await WaitReal(FoldSeconds);
    ShowFolded();
    if (Selection& focus = World::Current().Get<Selection>(); focus.ShowsFocus())
        focus.Select(chatMsg->gameObject().Parent()); // the button that has opened the chat
}

void UIMenuChat::setSelect(int index, bool force)
{
    if (index == curSelectIndex && !force)
        return;
    curSelectIndex = index;
    BtnsSelect->Choose(index, false);
    const bool isPrivate = index == Private;
    friendScrollRect->gameObject().SetActive(isPrivate);
    SetLeft(*scrollRect, isPrivate ? BesideFriends : Margin);
    SetRecruitButton();
    if (isPrivate)
        return setFriendListData(force);
    if (index == Party)
        ClearUnread(0);
    noFriends->SetActive(false);
    ShowLines(true);
}

// Lists everybody whom the player follows, and other followers. People who are online come first.
void UIMenuChat::setFriendListData(bool keepsFriend)
{
    PlayerManager& people = PlayerManager::Instance();
    friends = people.friendIdolsData;
    for (const C_FriendData& fan : people.friendFansData)
        if (!people.getFriend(fan.AccountID, false))
            friends.push_back(fan);
    std::sort(friends.begin(), friends.end(), PlayerManager::ComesFirst);
    parentFriendList->Show(int(friends.size()), [this](GameObject& row, int index) {
        row.Get<UIChatFriendListItem>()->Init(*this, friends[size_t(index)]);
    });
    noFriends->SetActive(friends.empty());
    // Lines of former friends can't be opened any more, so they no longer count as unread.
    std::erase_if(people.chatFriendsNum,
                  [&](auto& unread) { return unread.first != 0 && !people.getFriend(unread.first); });
    SetFriendChatNum();
    if (keepsFriend && people.getFriend(selectedFriend))
        return SetFriendSelect(selectedFriend);
    friendScrollRect->Get<ScrollView>()->SetPosition(1.0f);
    SetFriendSelect(friends.empty() ? 0 : friends.front().AccountID);
}

void UIMenuChat::SetFriendSelect(int64_t accountId)
{
    selectedFriend = accountId;
    if (accountId != 0)
        ClearUnread(accountId);
    ShowLines(true);
}

// Shows the lines of the current tab, scrolled to the newest one at the bottom. In the party's channel a row
// lists the members.
void UIMenuChat::ShowLines(bool isNewView)
{
    const PlayerManager& people = PlayerManager::Instance();
    lines.clear();
    if (curSelectIndex != Private || selectedFriend != 0)
        lines = people.GetChatDatas(curSelectIndex, curSelectIndex == Private ? selectedFriend : 0);
    std::erase_if(lines, [this](auto& line) { return line->typeId != curSelectIndex; });
    if (isNewView)
        membersAfter = lines.empty() ? 0 : lines.back()->number;
    const auto later =
        std::find_if(lines.begin(), lines.end(), [this](auto& line) { return line->number > membersAfter; });
    const int members = curSelectIndex == Party ? int(later - lines.begin()) : -1;
    const int rows = int(lines.size()) + (members >= 0 ? 1 : 0);
    parentList->Show(rows, [this, members](GameObject& row, int index) {
        auto& item = *row.Get<UIChatRow>();
        if (index == members)
            item.ShowMembers();
        else
            item.ShowLine(*lines[size_t(index - (members >= 0 && index > members ? 1 : 0))], curSelectIndex);
    });
    scrollRect->Get<ScrollView>()->SetPosition(0.0f);
    if (isNewView)
        inputField->BeginEditWithKeyboard();
}

void UIMenuChat::SyncChat(const D2C_TalkGet& message)
{
    isAtNewest = false;
    if (!isPassive && message.Type == curSelectIndex && message.Sender) {
        const int64_t sender = message.Sender->AccountID;
        const bool isMine = sender == PlayerManager::Instance().roleData.AccountID;
        const bool isHere = curSelectIndex != Private ||
                            (selectedFriend != 0 &&
                             (sender == selectedFriend || (isMine && message.Param == selectedFriend)));
        if (isHere && curSelectIndex != World)
            ClearUnread(curSelectIndex == Private ? selectedFriend : 0);
        if (isHere)
            ShowLines(false);
    }
    SetFriendChatNum();
}

// Filters the text, and cuts it to the length that can be sent, where an emoji counts as several letters.
void UIMenuChat::OnNameInPutOver(const std::string& text)
{
    std::string allowed = SensitiveCfg::SensitiveCheck(text);
    while (LetterCount(ChatTexts::EmojiToCodes(allowed)) > ChatTexts::MaxMessageLength)
        allowed = FirstLetters(allowed, LetterCount(allowed) - 1);
    inputField->SetText(allowed);
}

void UIMenuChat::OnClickSend()
{
    inputField->EndEdit();
    OnNameInPutOver(inputField->text); // unchecked if the start of a match interrupted the typing
    const std::string text = ChatTexts::EmojiToCodes(inputField->text);
    // Don't send a line in which nothing can be seen.
    if (SocialTexts::Cleaned(text, ChatTexts::MaxMessageLength).find_first_not_of(' ') == std::string::npos)
        return UIManager::Instance().ContinueTyping(*inputField);
    if (!LoginHelper::checkNetWork(false)) { // keep the text until it can be sent
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("lobby_offline"), 3.0f);
        return UIManager::Instance().ContinueTyping(*inputField);
    }
    if (curSelectIndex == Party && !PlayerManager::Instance().IsTeamGame())
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("chat_no_party"), 3.0f);
    if (curSelectIndex != Private)
        LoginHelper::sendChatMsg(curSelectIndex, text, 0, 0);
    else if (selectedFriend != 0)
        LoginHelper::sendChatMsg(Private, text, selectedFriend, selectedFriend);
    else
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("请先选择好友"), 3.0f);
    inputField->SetText("");
    UIManager::Instance().ContinueTyping(*inputField);
}

void UIMenuChat::OnClickOpenEmoji()
{
    emojiObj->SetActive(true);
}

void UIMenuChat::OnClickCloseEmoji()
{
    emojiObj->SetActive(false);
}

void UIMenuChat::OnClickSelectEmoji(int index)
{
    const std::string text = inputField->text + ChatTexts::CodesToEmoji(fmt::format("[{}]", index));
    if (LetterCount(ChatTexts::EmojiToCodes(text)) <= ChatTexts::MaxMessageLength)
        inputField->SetText(text);
    OnClickCloseEmoji();
    inputField->BeginEditWithKeyboard();
}

void UIMenuChat::SetRecruitButton()
{
    const bool isOffered = typeId == Room && curSelectIndex == World && WorldRecruit::IsOffered();
    RecruitButton->SetActive(isOffered);
    SetLeft(*inputField->Get<UIRect>(), isOffered ? BesideRecruit : Margin);
}

void UIMenuChat::UIResponse_Recruit()
{
    WorldRecruit::SendInvitation();
}
