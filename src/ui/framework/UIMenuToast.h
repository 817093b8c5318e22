// Shows toasts: small cards with a message. Each kind has its own layout; some have buttons, some close by
// themselves. A new toast replaces the one that is shown. An invitation returns after the toast that has
// replaced it, unless that is another invitation.
#pragma once

#include "engine/data/Fields.h"
#include "ui/framework/ToastType.h"
#include "ui/framework/UIMenuBase.h"

class Image;
class Text;

// The layout of one kind of toast.
class UIToastItem : public Component {
public:
    void SetText(const std::string& message);
    void SetHead(int headIndex); // avatar number, see `Roster::HeadOf`
    void SetPlayerName(const std::string& name);

    Ref<Text> text, txtName;
    Ref<Image> imgHead;

    FIELDS(UIToastItem, text, txtName, imgHead)
};

class UIMenuToast : public UIMenuBase {
public:
    void Setup() override;
    void Init() override;
    void OnFrame() override;
    void OnBack() override { onClickClose(); }
    void Cleanup() override;
    void UIResponse_Close() override;

    void ShowToast(ToastType type, const std::string& tips, float autoTime, std::function<void()> ok,
                   std::function<void()> cancel, std::function<void()> close);
    void SetHead(int headIndex);
    void SetPlayerName(const std::string& name);
    bool IsQuestion() const; // whether the player has opened it with a press, and has to answer
    // Whether an invitation to a party is waiting for an answer, even if another toast is shown at the
    // moment.
    static bool IsInvitationOpen();

    void onClickOK();
    void onClickClose();

    // Decides whether an invitation may return after another toast. Set it after ShowToast; null: it may.
    std::function<bool()> isInvitationValid;

    ToastType typeId = ToastType::Tips2;
    Ref<GameObject> bg;                      // dims everything behind a question
    std::vector<Ref<UIToastItem>> toastObjs; // indexed by ToastType

    FIELDS_AFTER(UIMenuBase, UIMenuToast, bg, toastObjs)
    OPERATIONS_AFTER(UIMenuBase, UIMenuToast, onClickOK, onClickClose)

private:
    UIToastItem* Item() const; // layout of the current toast; null if it has none
    void Answer(std::function<void()>& call);
    bool RunOnce(std::function<void()>& call);
    bool IsPressed() const;
    void KeepInvitation();
    Sequence AutoCloseUI(float autoTime);
    Sequence AutoCloseUIType3();
    Sequence StartCloseUI();

    std::function<void()> okCall, cancelCall, closeCall;
    std::function<void()> showInvitation; // shows the invitation that this toast has replaced; null: none
    double closesAt = 0.0;                // real time
    bool isClose = false;                 // the toast was answered, or its time is over
    uint32_t toastNumber = 0;             // number of the current toast
    std::vector<Vec2> toastObjPos;
};
