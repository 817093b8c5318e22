// Shows toasts: small cards with a message. Each kind has its own layout; some have buttons, some close by
// themselves. A new toast replaces the one that is shown.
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
    void Cleanup() override {}
    void UIResponse_Close() override;

    void ShowToast(ToastType type, const std::string& tips, float autoTime, std::function<void()> ok,
                   std::function<void()> cancel, std::function<void()> close);
    void SetHead(int headIndex);
    void SetPlayerName(const std::string& name);
    bool IsQuestion() const; // whether the player has opened it with a press, and has to answer
    // Whether an invitation to a party is waiting for an answer. Another toast would replace it.
    static bool IsInvitationOpen();

    void onClickOK();
    void onClickClose();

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
    Sequence AutoCloseUI(float autoTime);
    Sequence AutoCloseUIType3();
    Sequence StartCloseUI();

    std::function<void()> okCall, cancelCall, closeCall;
    bool isClose = false;     // the toast was answered, or its time is over
    uint32_t toastNumber = 0; // number of the current toast
    std::vector<Vec2> toastObjPos;
};
