// Four lists of people: followed players, followers, players nearby, and search results. If it is opened to
// invite people, the first two lists have buttons for that instead.
//
// A list is filled when its tab is chosen. Later messages about single people only change or remove rows, so
// that the order stays while the player uses the list. PlayerManager decides in which order friends are
// listed.
#pragma once

#include "protocol/messages/SocialMessages.h"
#include "ui/framework/UIMenuBase.h"

class RowList;
class Text;
class ToggleGroup;
class UIMenuFindFriend;

class UIMenuFriend : public UIMenuBase {
public:
    enum class Mode { Friends = 0, Invite = 1 };
    enum Tab { Follows = 0, Fans = 1, Near = 2, Found = 3 };
    struct Person {
        C_FriendData data;
        double distance = 0.0; // metres, for people nearby
    };

    static void Open(Mode mode); // opens it over the current menu
    void SetFriendType(Mode mode);
    Mode GetFriendType() const { return typeId; }

    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnBack() override { UIResponse_Quit(); }

    void UIResponse_Select(int index) { setSelect(index, false); }
    void UIResponse_AddFriend();
    void UIResponse_Recruit();
    void UIResponse_Quit();
    void setFindFriendResult(const std::string& userName); // a name or an account id

    Ref<ToggleGroup> BtnsSelect; // one tab for each list
    Ref<RowList> parentList;
    Ref<UIMenuFindFriend> findFriend;
    Ref<Text> txtTitle; // title of the third column
    Ref<GameObject> RecruitButton;
    Ref<GameObject> emptyHint, waiting; // shown instead of rows
    int curSelectIndex = Follows;
    Mode typeId = Mode::Friends;

    FIELDS_AFTER(UIMenuBase, UIMenuFriend, BtnsSelect, parentList, findFriend, txtTitle, RecruitButton,
                 emptyHint, waiting)
    OPERATIONS_AFTER(UIMenuBase, UIMenuFriend, UIResponse_Select, UIResponse_AddFriend, UIResponse_Recruit,
                     UIResponse_Quit)

private:
    void setSelect(int index, bool force);
    void ShowTabs(bool isSearch);
    void ShowPeople(std::vector<Person> people);
    void ShowNear();
    Sequence WaitForLocation();
    Sequence ShowWaiting();
    template <class Reply, class Request, class Read>
    void Ask(const Request& request, Read read);

    void InitFriendData(const D2C_InitFriendData& message);
    void SyncFriendAdd(const D2C_SyncFriendAdd& message);
    void SyncFriendRemove(const D2C_SyncFriendRemove& message);
    void SyncFriendPlayerState(const D2C_SyncFriendPlayerState& message);
    int RowOf(int64_t accountId) const; // -1: not in this list
    void RefreshRow(int64_t accountId);

    std::vector<Person> shown;
    uint32_t requestNumber = 0; // number of the last request; replies to earlier ones are ignored
    SequenceHandle waitingShown, locating;
};
