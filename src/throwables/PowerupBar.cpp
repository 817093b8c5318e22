#include "throwables/PowerupBar.h"

#include "core/EnumExt.h"
#include "engine/animation/Animator.h"
#include "engine/object/ObjectPool.h"
#include "engine/ui/Canvas.h"
#include "fighters/Player.h"

COMPONENT(PowerupBar)
COMPONENT(PowerupIcon)
COMPONENT(PowerupBoxOpen)

void PowerupIcon::Show()
{
    if (auto* animator = Get<Animator>())
        animator->SetTrigger("Show");
}

void PowerupIcon::Hide()
{
    if (auto* animator = Get<Animator>())
        animator->SetTrigger("Hide");
}

void PowerupBar::OnStart()
{
    rectTransform = Get<UIRect>();
    parentRect = gameObject().Parent() ? gameObject().Parent()->Get<UIRect>() : nullptr;
}

void PowerupBar::SetIsDisplayed(bool value)
{
    if (auto* canvas = Get<Canvas>())
        canvas->SetEnabled(value);
    _isDisplayed = value;
}

int PowerupBar::GetNumIcons(int activePowerups) const
{
    return int(std::count_if(powerupIcons.begin(), powerupIcons.end(), [&](auto& icon) {
        return icon && EnumExt::HasPowerup(activePowerups, icon->powerupType);
    }));
}

float PowerupBar::IconsHeight() const
{
    const GameObject* row = powerupIcons.empty() ? nullptr : powerupIcons.front()->gameObject().Parent();
    const UIRect* icons = row ? row->Get<UIRect>() : nullptr;
    const Canvas* canvas = rectTransform ? rectTransform->GetCanvas() : nullptr;
    // Computes where the icons will be in this frame, since the caller may run before OnLateFrame moves them.
    return icons && canvas && player
               ? canvas->WorldToCanvas(player->gameObject().DrawnPose().position).y + icons->position.y
               : 0.0f;
}

void PowerupBar::Init(Player& newPlayer, bool addShield)
{
    StopAllSequences(); // a running HideIcons would hide the new icons, too
    player = newPlayer;
    int held = newPlayer.activePowerup | (addShield ? Powerups::Shield : Powerups::None);
    iconsShowing = GetNumIcons(held);
    float place = -0.5f * float(iconsShowing - 1);
    for (PowerupIcon* icon : powerupIcons) {
        if (!icon)
            continue;
        bool isHeld = EnumExt::HasPowerup(held, icon->powerupType);
        if (isHeld)
            icon->Hide(); // until its turn in ShowIcons
        icon->gameObject().SetActive(isHeld);
        if (auto* rect = isHeld ? icon->Get<UIRect>() : nullptr)
            rect->position.x = place++ * rect->size.x;
    }
    gameObject().SetLocalScale(Vec3(1.0f));
    // The rectangle takes over the spawn position now. Later, that would replace the position from
    // OnLateFrame.
    if (rectTransform)
        rectTransform->UpdatePosition();
    Start(ShowIcons());
    SetIsDisplayed(true);
}

Sequence PowerupBar::ShowIcons()
{
    for (size_t i = 0; i < powerupIcons.size(); ++i) {
        if (!powerupIcons[i] || !powerupIcons[i]->gameObject().IsSelfActive())
            continue;
        powerupIcons[i]->Show();
        co_await WaitReal(0.15f);
    }
}

void PowerupBar::HideBar(float delay)
{
    Start(HideIcons(delay));
}

Sequence PowerupBar::HideIcons(float delay)
{
    if (delay > 0.0f)
        co_await WaitReal(delay);
    for (PowerupIcon* icon : powerupIcons)
        if (icon && icon->gameObject().IsSelfActive())
            icon->Hide();
    co_await WaitReal(1.0f);
    SetIsDisplayed(false);
}

void PowerupBar::OnLateFrame()
{
    if (!_isDisplayed || !player || !rectTransform)
        return;
    if (Canvas* canvas = rectTransform->GetCanvas())
        rectTransform->position = canvas->WorldToCanvas(player->gameObject().DrawnPose().position);
}

void PowerupBoxOpen::OnEnabled()
{
    Start(RecycleAfterDelay());
}

Sequence PowerupBoxOpen::RecycleAfterDelay()
{
    co_await Wait(1.0f);
    ObjectPool::Recycle(gameObject());
}
