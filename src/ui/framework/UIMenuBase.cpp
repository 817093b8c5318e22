#include "ui/framework/UIMenuBase.h"

#include "ui/framework/UIManager.h"

void UIMenuBase::UIResponse_Close()
{
    UIManager& ui = UIManager::Instance();
    if (ui.IsOverlayMenu(this))
        ui.RemoveOverlayMenu(this, true);
    else if (ui.IsMenu(this))
        ui.PopMenu(true);
}
