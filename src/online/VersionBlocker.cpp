#include "online/VersionBlocker.h"

#include "engine/device/Link.h"
#include "engine/device/Screen.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "online/ConfigDyncmicClient.h"
#include "online/RunForever.h"
#include "ui/framework/UIManager.h"

COMPONENT(VersionBlocker)

void VersionBlocker::OnCreated()
{
    gameObject().MoveToScene(World::Current().LastingScene());
}

VersionBlocker::Reason VersionBlocker::FindReason()
{
    if (RunForever::VersionOut)
        return Reason::Outdated;
    return ConfigDyncmicClient::ins.isStopServer ? Reason::Stopped : Reason::None;
}

void VersionBlocker::OnFrame()
{
    const UIManager* ui = UIManager::Find();
    if (!ui || !ui->GetCurrentMenu())
        return; // behind the logos, keys could press its buttons before anybody sees them
    constexpr int framesBetweenChecks = 10;
    if (++i <= framesBetweenChecks)
        return;
    i = 0;
    const Reason before = std::exchange(reason, FindReason());
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    if (reason == before)
        return;
    if (reason == Reason::Outdated)
        Show(config.version_msg, config.show_close);
    else if (reason == Reason::Stopped)
        Show(config.stopServerMsg, false);
    else
        canvas->SetActive(false);
}

void VersionBlocker::Show(const std::string& text, bool canBeClosed)
{
    txt->text = text;
    btn_close->SetActive(canBeClosed);
    canvas->SetActive(true);
    // The player may be in a match, and still pressing its buttons.
    World::Current().Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
    Selection& selection = World::Current().Get<Selection>();
    selection.NavigateOver(*canvas, [this] { OnClickClose(); });
    selection.SelectFirst(&canvas->GetInChildren<Control>()->gameObject());
}

void VersionBlocker::OncLICK()
{
    if (reason != Reason::Outdated)
        return;
    const std::string& url = ConfigDyncmicClient::ins.url;
    if (url.empty())
        World::Current().Get<Screen>().wantsToQuit = true;
    else
        OpenLink(url);
}

void VersionBlocker::OnClickGo()
{
    if (reason == Reason::Outdated)
        OncLICK();
    else
        World::Current().Get<Screen>().wantsToQuit = true;
}

void VersionBlocker::OnClickClose()
{
    if (reason == Reason::Outdated && ConfigDyncmicClient::ins.show_close)
        gameObject().Destroy();
}
