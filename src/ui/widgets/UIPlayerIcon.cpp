#include "ui/widgets/UIPlayerIcon.h"

#include "engine/data/Localization.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

COMPONENT(UIPlayerIcon)

void UIPlayerIcon::OnCreated()
{
    if (ServerConfig::ins.mRemoteMode)
        gameObject().SetActive(false);
}

void UIPlayerIcon::OnEnabled()
{
    if (playerType == PlayerType::Bot)
        SetPlayer(playerID, playerType); // the language may have changed
}

void UIPlayerIcon::SetPlayer(int id, PlayerType type)
{
    playerID = id;
    playerType = type;
    if (!text)
        return;
    if (type == PlayerType::Bot)
        text->text = Localization::Text("ui_bot");
    else if (SettingsManager::Instance().GameOptions.xinput)
        text->text = Localization::Text("ui_player_prefix") + std::to_string(id + 1);
    else
        text->text = " ";
}

void UIPlayerIcon::SetActive(bool setActive)
{
    if (canvasGroup)
        canvasGroup->alpha = setActive ? 1.0f : 0.0f;
    isActive = setActive;
    if (!setActive)
        StopBouncing();
    gameObject().SetActive(!ServerConfig::ins.mRemoteMode);
}

void UIPlayerIcon::StartBouncing()
{
    StopBouncing();
    bounceTween =
        Tween::Scale(gameObject(), Vec3(1.1f), 0.4f).With(Ease::InOutSine).InRealTime().Loops(-1, true);
}

void UIPlayerIcon::StopBouncing()
{
    bounceTween.Kill();
    gameObject().SetLocalScale(Vec3(1.0f));
}

void UIPlayerIcon::SetAnchoredPosition(float x, float y)
{
    if (rt)
        rt->position = {x, y};
}

void UIPlayerIcon::SetColor(Color color)
{
    if (background)
        background->color = color;
}
