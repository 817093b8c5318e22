#include "ui/framework/UIMenuToast.h"

#include "engine/animation/Tween.h"
#include "engine/data/Log.h"
#include "engine/input/InputMapping.h"
#include "engine/input/TextInput.h"
#include "engine/ui/Control.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "online/ServerConfig.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/PlayerLooks.h"

COMPONENT(UIToastItem)
COMPONENT(UIMenuToast)

void UIToastItem::SetText(const std::string& message)
{
    if (text)
        text->text = message;
}

void UIToastItem::SetHead(int headIndex)
{
    PlayerLooks::ShowHead(imgHead, headIndex);
}

void UIToastItem::SetPlayerName(const std::string& name)
{
    if (txtName)
        txtName->text = name;
}

void UIMenuToast::Setup()
{
    UIMenuBase::Setup();
    for (UIToastItem* item : toastObjs) {
        UIRect* rect = item ? item->Get<UIRect>() : nullptr;
        toastObjPos.push_back(rect ? rect->position : Vec2(0.0f));
    }
}

void UIMenuToast::Init()
{
    FadeIn();
    okCall = cancelCall = closeCall = {};
    isInvitationValid = {};
    isClose = false;
    ++toastNumber;
    if (bg)
        bg->SetActive(false);
    StopAllSequences();
}

void UIMenuToast::Cleanup()
{
    UIMenuBase::Cleanup();
    showInvitation = {};
}

// Decides whether the toast takes keys and pads from the menu below. It doesn't if it has no buttons. Nor
// does it during a fight and at the scores, where a press for the fight would answer it, or during an online
// vote, which is too short to answer it first.
void UIMenuToast::OnFrame()
{
    const UIManager& ui = UIManager::Instance();
    const bool wasPassive = std::exchange(isPassive, true); // so that IsCurrent checks the menu below
    const bool isVote = ServerConfig::ins.mRemoteMode && ui.IsCurrent(MenuType::MatchSettings);
    isPassive = !initialSelection || isVote || ui.AreKeysForPlay() || ui.IsCurrent(MenuType::RoundEnd);
    World& world = World::Current();
    const bool areKeysUsed =
        world.Get<InputMapping>().lastUsed >= InputKind::Keys && !world.Get<TextInput>().IsOn();
    if (wasPassive && !isPassive && areKeysUsed) // presses may still be meant for the menu below
        world.Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
}

UIToastItem* UIMenuToast::Item() const
{
    return size_t(typeId) < toastObjs.size() ? toastObjs[size_t(typeId)].Get() : nullptr;
}

void UIMenuToast::ShowToast(ToastType type, const std::string& tips, float autoTime, std::function<void()> ok,
                            std::function<void()> cancel, std::function<void()> close)
{
    if (type == ToastType::InviteGame)
        showInvitation = {};
    else if (typeId == ToastType::InviteGame && okCall && !isClose) // it is open, and not answered yet
        KeepInvitation();
    Init();
    typeId = type;
    okCall = std::move(ok);
    cancelCall = std::move(cancel);
    closeCall = std::move(close);
    closesAt = GameClock().real + autoTime;
    for (UIToastItem* item : toastObjs)
        if (item)
            item->gameObject().SetActive(false); // drops presses that were meant for the previous toast
    UIToastItem* item = Item();
    if (!item) {
        Log::Error("Toasts of type {0} have no layout in the toast menu and can't be shown", int(type));
        UIMenuBase::UIResponse_Close();
        return;
    }

    GameObject& card = item->gameObject();
    card.SetActive(true);
    World::Current().Get<Touches>().CancelTouchesOn(card);
    Tween::CompleteAll(card);
    if (auto* rect = card.Get<UIRect>()) {
        Tween::CompleteAll(*rect); // the previous toast may still be rising
        rect->position = toastObjPos[size_t(typeId)];
    }
    card.SetLocalScale(Vec3(1.0f));
    Tween::Scale(card, Vec3(1.0f), 0.25f).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();
    item->SetText(tips);
    const Control* button = card.GetInChildren<Control>();
    initialSelection = button ? &button->gameObject() : nullptr;
    isPassive = !IsQuestion(); // if the toast is unexpected, OnFrame ignores presses at first
    OnFrame();

    if (autoTime > 0.0f)
        Start(AutoCloseUI(autoTime));
    if (type == ToastType::Tips2)
        Start(AutoCloseUIType3());
    if (bg)
        bg->SetActive(IsQuestion());
}

// Lets the open invitation return after the next toast, for the rest of its time.
void UIMenuToast::KeepInvitation()
{
    constexpr float leastTime = 3.0f; // seconds to read it again
    const float left = std::max(float(closesAt - GameClock().real), leastTime);
    showInvitation = [this, text = Item()->text->text, left, ok = okCall, cancel = cancelCall,
                      isValid = isInvitationValid] {
        if (isValid && !isValid())
            return;
        UIManager::Instance().ShowToast(ToastType::InviteGame, text, left, ok, cancel);
        isInvitationValid = isValid;
    };
}

bool UIMenuToast::IsQuestion() const
{
    return typeId == ToastType::Tips3 || typeId == ToastType::LimtGameTips ||
           typeId == ToastType::LimtGameHelp;
}

bool UIMenuToast::IsInvitationOpen()
{
    const UIManager& ui = UIManager::Instance();
    const auto* toast = As<UIMenuToast>(ui.FindMenu(MenuType::Toast));
    return ui.IsOverlayMenu(toast) && (toast->typeId == ToastType::InviteGame || toast->showInvitation);
}

void UIMenuToast::SetHead(int headIndex)
{
    if (UIToastItem* item = Item())
        item->SetHead(headIndex);
}

void UIMenuToast::SetPlayerName(const std::string& name)
{
    if (UIToastItem* item = Item())
        item->SetPlayerName(name);
}

void UIMenuToast::onClickOK()
{
    Answer(okCall);
}

void UIMenuToast::onClickClose()
{
    Answer(cancelCall);
}

void UIMenuToast::Answer(std::function<void()>& call)
{
    if (isClose)
        return;
    StopAllSequences();
    if (RunOnce(call))
        Start(StartCloseUI());
}

// Runs a callback, at most once. Returns false if that has shown another toast or closed the menu: then there
// is nothing left to close.
bool UIMenuToast::RunOnce(std::function<void()>& call)
{
    uint32_t answered = toastNumber;
    isClose = true;
    if (auto action = std::exchange(call, {}))
        action();
    return answered == toastNumber && gameObject().IsActive();
}

// Whether a finger is on a button, or a key or pad has pressed one that hasn't taken effect yet.
bool UIMenuToast::IsPressed() const
{
    const std::vector<Control*> buttons = Item()->gameObject().GetAllInChildren<Control>();
    return (!isPassive && !World::Current().Get<Selection>().AcceptsKeys()) ||
           std::any_of(buttons.begin(), buttons.end(), [](Control* button) { return button->IsPressed(); });
}

Sequence UIMenuToast::AutoCloseUI(float autoTime)
{
    co_await WaitReal(autoTime);
    while (IsPressed())
        co_await NextFrame();
    if (RunOnce(cancelCall))
        co_await StartCloseUI();
}

Sequence UIMenuToast::StartCloseUI()
{
    GameObject& card = Item()->gameObject();
    Tween::CompleteAll(card);
    Tween::Scale(card, Vec3(0.0f), 0.25f).With(Ease::InBack).InRealTime();
    co_await WaitReal(0.25f);
    UIResponse_Close();
}

// Lets the toast rise and fade out, then closes it.
Sequence UIMenuToast::AutoCloseUIType3()
{
    co_await WaitReal(1.0f);
    UIRect* rect = Item()->Get<UIRect>();
    float rest = toastObjPos[size_t(typeId)].y;
    Fade(0.0f, 2.0f, Ease::InQuad);
    Tween::Float(*rect, rest, rest + 150.0f, 2.0f, [rect](float y) { rect->position.y = y; })
        .With(Ease::InQuad)
        .InRealTime();
    co_await WaitReal(2.0f);
    if (RunOnce(cancelCall))
        UIResponse_Close();
}

void UIMenuToast::UIResponse_Close()
{
    const std::function<void()> call = std::exchange(closeCall, {});
    const std::function<void()> showNext = std::exchange(showInvitation, {});
    UIMenuBase::UIResponse_Close();
    if (showNext)
        showNext();
    if (call)
        call();
}
