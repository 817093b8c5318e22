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
    isClose = false;
    ++showing;
    if (bg)
        bg->SetActive(false);
    StopAllSequences();
}

// With nothing to press it leaves the keys to whatever lies below. So it does in a fight and right after one,
// where a dash would answer it, and in an online vote, which would be over before the card is.
void UIMenuToast::OnFrame()
{
    const UIManager& ui = UIManager::Instance();
    const bool hadNoKeys = std::exchange(isPassive, true); // so the current menu is the one below
    const bool isVote = ServerConfig::ins.mRemoteMode && ui.IsCurrent(MenuType::MatchSettings);
    isPassive = !hasButtons || isVote || ui.AreKeysForPlay() || ui.IsCurrent(MenuType::RoundEnd);
    World& world = World::Current();
    const bool areKeysUsed =
        world.Get<InputMapping>().lastUsed >= Means::Keys && !world.Get<TextInput>().IsOn();
    if (hadNoKeys && !isPassive && areKeysUsed) // whoever still presses on means what was below
        world.Get<Touches>().ForgetScreen(UIManager::surprise);
}

UIToastItem* UIMenuToast::Item() const
{
    return size_t(typeId) < toastObjs.size() ? toastObjs[size_t(typeId)].Get() : nullptr;
}

void UIMenuToast::ShowToast(ToastType type, const std::string& tips, float autoTime, std::function<void()> ok,
                            std::function<void()> cancel, std::function<void()> close)
{
    Init();
    typeId = type;
    okCall = std::move(ok);
    cancelCall = std::move(cancel);
    closeCall = std::move(close);
    for (UIToastItem* item : toastObjs)
        if (item)
            item->gameObject().SetActive(false); // with whatever press waits: it was for the one before
    UIToastItem* item = Item();
    if (!item) {
        Log::Error("A toast of kind {0} has no layout", int(type));
        UIMenuBase::UIResponse_Close();
        return;
    }

    GameObject& card = item->gameObject();
    card.SetActive(true);
    World::Current().Get<Touches>().Renew(card);
    Tween::CompleteAll(card);
    if (auto* rect = card.Get<UIRect>()) {
        Tween::CompleteAll(*rect); // the one before may still rise
        rect->position = toastObjPos[size_t(typeId)];
    }
    card.SetLocalScale(Vec3(1.0f));
    Tween::Scale(card, Vec3(1.0f), 0.25f).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();
    item->SetText(tips);
    hasButtons = card.GetInChildren<Control>();
    isPassive = !IsQuestion(); // whatever he hasn't called up surprises him
    OnFrame();

    if (autoTime > 0.0f)
        Start(AutoCloseUI(autoTime));
    if (type == ToastType::Tips2)
        Start(AutoCloseUIType3());
    if (bg)
        bg->SetActive(IsQuestion());
}

bool UIMenuToast::IsQuestion() const
{
    return typeId == ToastType::Tips3 || typeId == ToastType::LimtGameTips ||
           typeId == ToastType::LimtGameHelp;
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
    if (Do(call))
        Start(StartCloseUI());
}

// Each action runs at most once. It may show a toast of its own, which then stays: the answer is false.
bool UIMenuToast::Do(std::function<void()>& call)
{
    uint32_t answered = showing;
    isClose = true;
    if (auto action = std::exchange(call, {}))
        action();
    return answered == showing && gameObject().IsActive();
}

// By a finger that is still down, or by a key or pad, whose button answers a moment later.
bool UIMenuToast::IsPressed() const
{
    const std::vector<Control*> buttons = Item()->gameObject().GetAllInChildren<Control>();
    return (!isPassive && !World::Current().Get<Selection>().HearsKeys()) ||
           std::any_of(buttons.begin(), buttons.end(), [](Control* button) { return button->IsPressed(); });
}

Sequence UIMenuToast::AutoCloseUI(float autoTime)
{
    co_await WaitReal(autoTime);
    while (IsPressed())
        co_await NextFrame();
    if (Do(cancelCall))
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

// Rises and fades.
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
    if (Do(cancelCall))
        UIResponse_Close();
}

void UIMenuToast::UIResponse_Close()
{
    std::function<void()> call = std::exchange(closeCall, {});
    UIMenuBase::UIResponse_Close();
    if (call)
        call();
}
