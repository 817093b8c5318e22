#include "ui/people/UIMenuFriend.h"

#include "engine/data/Localization.h"
#include "engine/ui/RowList.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/OwnProfile.h"
#include "online/PlayerManager.h"
#include "online/ServerConnection.h"
#include "online/SocialTexts.h"
#include "services/LocationHelp.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/people/UIFriendListItem.h"
#include "ui/people/UIMenuFindFriend.h"
#include "ui/people/WorldRecruit.h"

#include <charconv>

COMPONENT(UIMenuFriend)

void UIMenuFriend::Open(Mode mode)
{
    UIManager& ui = UIManager::Instance();
    auto* menu = ui.GetMenu<UIMenuFriend>(MenuType::Friend);
    menu->SetFriendType(mode);
    ui.PushMenu(*menu, true);
}

void UIMenuFriend::SetFriendType(Mode mode)
{
    typeId = mode;
    RecruitButton->SetActive(mode == Mode::Invite && WorldRecruit::IsOffered());
}

void UIMenuFriend::Init()
{
    UIMenuBase::Init();
    Reporter::ModeEvent("UI_Open", "Friends");
    FadeIn();
    ShowTabs(false);
    findFriend->Hide();
    setSelect(Follows, true);
}

// PlayerManager receives these messages first, so its data is already up to date.
void UIMenuFriend::OnEnabled()
{
    MsgListener::AddListener(ListenerType::D2C_InitFriendData, this, &UIMenuFriend::InitFriendData);
    MsgListener::AddListener(ListenerType::D2C_SyncFriendAdd, this, &UIMenuFriend::SyncFriendAdd);
    MsgListener::AddListener(ListenerType::D2C_SyncFriendRemove, this, &UIMenuFriend::SyncFriendRemove);
    MsgListener::AddListener(ListenerType::D2C_SyncFriendPlayerState, this,
                             &UIMenuFriend::SyncFriendPlayerState);
}

void UIMenuFriend::OnDisabled()
{
    StopListening(*this);
}

void UIMenuFriend::OnFrame()
{
    if (RecruitButton->IsActive())
        RecruitButton->GetInChildren<Text>()->text = WorldRecruit::Label();
}

void UIMenuFriend::ShowTabs(bool isSearch)
{
    const std::vector<Toggle*> tabs = BtnsSelect->Toggles();
    for (int tab = Follows; tab <= Found; ++tab)
        tabs[size_t(tab)]->gameObject().SetActive(
            isSearch ? tab == Found : tab != Found && !(tab == Near && typeId == Mode::Invite));
}

void UIMenuFriend::setSelect(int index, bool force)
{
    if (index == curSelectIndex && !force)
        return;
    curSelectIndex = index;
    ++requestNumber;
    locating.Stop();
    txtTitle->text = Localization::Text(index == Near ? "距离" : "声望");
    BtnsSelect->Choose(index, false);
    parentList->GetInParents<ScrollView>()->SetPosition(1.0f);

    const PlayerManager& people = PlayerManager::Instance();
    std::vector<Person> friends;
    if (index == Follows || index == Fans)
        for (const C_FriendData& data : index == Follows ? people.friendIdolsData : people.friendFansData)
            friends.push_back({data, 0.0});
    ShowPeople(std::move(friends));
    if (index == Near)
        ShowNear();
}

void UIMenuFriend::ShowPeople(std::vector<Person> people)
{
    waitingShown.Stop();
    waiting->SetActive(false);
    shown = std::move(people);
    parentList->Show(int(shown.size()), [this](GameObject& row, int index) {
        const Person& person = shown[size_t(index)];
        row.Get<UIFriendListItem>()->Init(*this, curSelectIndex, person.data, person.distance);
    });
    constexpr std::string_view hints[]{"friends_nofollows", "friends_nofans", "friends_nonear",
                                       "friends_nofound"};
    emptyHint->SetActive(shown.empty());
    txtTitle->isVisible = !shown.empty();
    emptyHint->GetInChildren<Text>(true)->text = Localization::Text(hints[curSelectIndex]);
}

// Sends a request and shows the people in its reply. Ignores the reply if the player has sent another request
// or chosen another list meanwhile.
template <class Reply, class Request, class Read>
void UIMenuFriend::Ask(const Request& request, Read read)
{
    if (!LoginHelper::gate)
        return;
    emptyHint->SetActive(false);
    waitingShown = Start(ShowWaiting());
    LoginHelper::gate->Call<Reply>(
        request, [self = Ref<UIMenuFriend>(this), number = ++requestNumber, read](const Reply* reply) {
            if (!self || self->requestNumber != number)
                return;
            std::vector<Person> people;
            if (reply)
                read(*reply, people);
            for (Person& person : people)
                PlayerManager::SetPlayerState(person.data, person.data.PlayerState);
            self->ShowPeople(std::move(people));
        });
}

Sequence UIMenuFriend::ShowWaiting()
{
    co_await WaitReal(0.3f);
    waiting->SetActive(true);
}

void UIMenuFriend::ShowNear()
{
    LocationHelp* location = LocationHelp::instance;
    if (location && !location->isLocationOK)
        locating = Start(WaitForLocation());
    if (!LocationHelp::IsOn() || !location)
        return UIManager::Instance().ShowToast(
            ToastType::Tips3, Localization::Text("未开启定位功能"), -1.0f, [] {
                if (LocationHelp* settings = LocationHelp::instance)
                    settings->OpenActivity(LocationHelp::ACTION_LOCATION_SOURCE_SETTINGS);
            });
    Ask<G2C_GetNearByAck>(C2G_GetNearByReq{}, [](const G2C_GetNearByAck& reply, std::vector<Person>& people) {
        for (const C_NearFriendData& near : reply.Nears)
            if (near.CFriendData)
                people.push_back({*near.CFriendData, near.Distance});
    });
}

// Waits until the player has switched location services on, the position is known, and it has been sent to
// the server. Then asks again for players nearby.
Sequence UIMenuFriend::WaitForLocation()
{
    while (!LocationHelp::IsOn())
        co_await NextFrame();
    LocationHelp& location = *LocationHelp::instance;
    location.BeginGetLocation();
    while (!location.isLocationOK)
        co_await NextFrame();
    co_await NextFrame();
    ShowNear();
}

void UIMenuFriend::UIResponse_AddFriend()
{
    findFriend->Show(*this);
}

void UIMenuFriend::setFindFriendResult(const std::string& userName)
{
    ShowTabs(true);
    setSelect(Found, true);
    int64_t account = 0;
    const char* end = userName.data() + userName.size();
    if (const auto read = std::from_chars(userName.data(), end, account);
        read.ec != std::errc() || read.ptr != end)
        account = 0;
    // A longer name was cut when its player typed it.
    const std::string_view name = SocialTexts::Trimmed(FirstLetters(userName, OwnProfile::MaxNameLength));
    Ask<G2C_SearchPlayerAck>(C2G_SearchPlayerReq{{}, account, std::string(name)},
                             [](const G2C_SearchPlayerAck& reply, std::vector<Person>& people) {
                                 for (const C_FriendData& found : reply.SearchResults)
                                     people.push_back({found, 0.0});
                             });
}

void UIMenuFriend::UIResponse_Recruit()
{
    WorldRecruit::SendInvitation();
}

void UIMenuFriend::UIResponse_Quit()
{
    if (curSelectIndex != Found)
        return UIResponse_Close();
    ShowTabs(false);
    setSelect(Follows, false);
}

int UIMenuFriend::RowOf(int64_t accountId) const
{
    const auto found = std::find_if(shown.begin(), shown.end(),
                                    [&](const Person& person) { return person.data.AccountID == accountId; });
    return found == shown.end() ? -1 : int(found - shown.begin());
}

void UIMenuFriend::RefreshRow(int64_t accountId)
{
    const int index = RowOf(accountId);
    if (index < 0)
        return;
    Person& person = shown[size_t(index)];
    if (curSelectIndex == Follows || curSelectIndex == Fans)
        if (const C_FriendData* now = PlayerManager::Instance().getFriend(accountId, curSelectIndex == Fans))
            person.data = *now;
    if (GameObject* row = parentList->FindRow(index))
        row->Get<UIFriendListItem>()->Init(*this, curSelectIndex, person.data, person.distance);
}

// Called for complete lists, which the server sends again after a reconnect.
void UIMenuFriend::InitFriendData(const D2C_InitFriendData&)
{
    if (curSelectIndex == Follows || curSelectIndex == Fans)
        setSelect(curSelectIndex, true);
}

void UIMenuFriend::SyncFriendAdd(const D2C_SyncFriendAdd& message)
{
    if (message.CFriendData)
        RefreshRow(message.CFriendData->AccountID);
}

void UIMenuFriend::SyncFriendPlayerState(const D2C_SyncFriendPlayerState& message)
{
    RefreshRow(message.AccountID);
}

// Removes the person's row if they no longer belong to the list. On the followers' tab that is somebody who
// no longer follows the player, on all others somebody whom the player no longer follows.
void UIMenuFriend::SyncFriendRemove(const D2C_SyncFriendRemove& message)
{
    const int index = RowOf(message.AccountID);
    if (index < 0)
        return;
    const bool isGone = curSelectIndex == Fans ? !PlayerManager::Instance().getFriend(message.AccountID, true)
                                               : message.IsFans == 0;
    if (!isGone)
        return RefreshRow(message.AccountID);
    std::vector<Person> rest = std::move(shown);
    rest.erase(rest.begin() + index);
    parentList->RemoveEntry(index);
    ShowPeople(std::move(rest));
}
