// Small cards with a message: one layout for each kind, some with buttons, some that go by themselves. A new
// one takes the place of the one that is shown.
#pragma once

#include "engine/data/Fields.h"
#include "ui/framework/ToastType.h"
#include "ui/framework/UIMenuBase.h"

class Image;
class Text;

// The layout of one kind.
class UIToastItem : public Component {
public:
    void SetText(const std::string& message);
    void SetHead(int headIndex); // a picture of `Roster::HeadOf`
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
    bool IsQuestion() const; // the player has called it up, and it stays until he answers

    void onClickOK();
    void onClickClose();

    ToastType typeId = ToastType::Tips2;
    Ref<GameObject> bg;                      // dims what lies behind a question
    std::vector<Ref<UIToastItem>> toastObjs; // by kind

    FIELDS_AFTER(UIMenuBase, UIMenuToast, bg, toastObjs)
    OPERATIONS_AFTER(UIMenuBase, UIMenuToast, onClickOK, onClickClose)

private:
    UIToastItem* Item() const; // the one that is shown
    void Answer(std::function<void()>& call);
    bool Do(std::function<void()>& call);
    bool IsPressed() const;
    Sequence AutoCloseUI(float autoTime);
    Sequence AutoCloseUIType3();
    Sequence StartCloseUI();

    std::function<void()> okCall, cancelCall, closeCall;
    bool hasButtons = false;
    bool isClose = false; // answered, or its time is over
    uint32_t showing = 0; // which one
    std::vector<Vec2> toastObjPos;
};
