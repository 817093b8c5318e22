#include "ui/people/UIMenuFindFriend.h"

#include "engine/data/Localization.h"
#include "engine/ui/Selection.h"
#include "engine/ui/TextField.h"
#include "online/SocialTexts.h"
#include "ui/framework/UIManager.h"
#include "ui/people/UIMenuCard.h"
#include "ui/people/UIMenuFriend.h"

COMPONENT(UIMenuFindFriend)

void UIMenuFindFriend::Show(UIMenuFriend& owner)
{
    menu = owner;
    leaving.Stop();
    gameObject().SetActive(true);
    inputField->SetText("");
    Pop::In(*bg);
    Selection& selection = World::Current().Get<Selection>();
    opener = selection.Selected();
    selection.NavigateOver(gameObject(), [self = Ref<UIMenuFindFriend>(this)] {
        if (self)
            self->onClickClose();
    });
    selection.SelectFirst(&inputField->gameObject());
    inputField->BeginEditWithKeyboard();
}

void UIMenuFindFriend::Hide()
{
    gameObject().SetActive(false);
}

void UIMenuFindFriend::onClickOK()
{
    if (leaving.IsRunning())
        return;
    const std::string name = SocialTexts::Name(inputField->text); // names are stored in this form
    const std::string wanted(SocialTexts::Trimmed(name));
    if (wanted.empty()) {
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("玩家昵称或ID不能为空！"), 3.0f);
        return UIManager::Instance().ContinueTyping(*inputField);
    }
    onClickClose();
    menu->setFindFriendResult(wanted);
}

void UIMenuFindFriend::onClickClose()
{
    if (!leaving.IsRunning())
        leaving = Start(Leave());
}

Sequence UIMenuFindFriend::Leave()
{
    co_await Pop::Out(*bg);
    Hide();
    Selection& selection = World::Current().Get<Selection>();
    if (!selection.Selected())
        selection.SelectFirst(opener);
}
