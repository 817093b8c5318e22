#include "ui/widgets/MenuButton.h"

#include "engine/animation/Animator.h"

COMPONENT(MenuButton)

void MenuButton::OnStart()
{
    highlightAnim = Get<Animator>();
    background = Get<Image>();
    if (GameObject* child = gameObject().Find("Text"))
        text = child->Get<Text>();
    const Control* control = GetControl();
    Show(control && control->IsSelected());
}

void MenuButton::OnSelect(By)
{
    Show(true);
    if (highlightAnim)
        highlightAnim->SetTrigger("Highlighted");
}

void MenuButton::Show(bool isSelected)
{
    if (background)
        background->isVisible = isSelected;
    if (text)
        text->color = isSelected ? textColorSelected : textColorDeselected;
    if (anim)
        anim->SetBool("Selected", isSelected);
    if (helperText)
        helperText->SetActive(isSelected);
}
