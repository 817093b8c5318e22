#include "ui/framework/UIMenuAlert.h"

#include "arena/Camera3D.h"
#include "core/TimeKeeper.h"
#include "engine/data/Localization.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Graphic.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIMenuAlert)

void UIMenuAlert::Init()
{
    FadeIn();
    UIManager::Instance().ZoomFrom(1.111f, 0.15f);
    if (Camera3D* camera = Camera3D::Find())
        camera->LerpFOVTo(17.5f, 0.15f);
    keys = World::Current().Get<Selection>().HoldKeys(*gameObject().Parent());
    isFadingOut = false;
    alertTimestamp = TimeKeeper::Instance().CurrentTimeUnscaled();
    UpdateMasterButtonPrompts();
}

// Gives keys and pads back to the menus, even if the banner is removed early.
void UIMenuAlert::Cleanup()
{
    keys.reset();
}

void UIMenuAlert::ControllerConnected()
{
    Show(true);
}

void UIMenuAlert::ControllerDisconnected()
{
    Show(false);
}

void UIMenuAlert::Show(bool isConnected)
{
    alertTimestamp = TimeKeeper::Instance().CurrentTimeUnscaled();
    if (header)
        header->text = Localization::Text(isConnected ? connectedString : disconnectedString);
    if (background)
        background->color = isConnected ? connectedColor : disconnectedColor;
    if (connectedGlyph)
        connectedGlyph->SetActive(isConnected);
    if (disconnectedGylph)
        disconnectedGylph->SetActive(!isConnected);
}

void UIMenuAlert::OnFrame()
{
    // A console can't be played without a controller, so there the banner stays until one is connected.
    if (SettingsManager::Instance().currentPlatform == SettingsManager::Platform::Xbox &&
        World::Current().Get<InputMapping>().Pads().empty())
        return;
    float shown = TimeKeeper::Instance().TimeSinceUnscaled(alertTimestamp);
    if (!isFadingOut && shown >= alertDuration - fadeDuration) {
        isFadingOut = true;
        Fade(0.0f, fadeDuration);
    }
    if (shown >= alertDuration)
        UIResponse_Close();
}
