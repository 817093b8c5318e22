#include "fighters/AlertBar.h"

#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "engine/animation/Animator.h"
#include "engine/data/Localization.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphic.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "settings/SettingsManager.h"
#include "throwables/Powerup.h"
#include "throwables/PowerupKind.h"

COMPONENT(AlertBar)

namespace {

std::string TextOf(AlertBar::AlertType type, const Player& player)
{
    using Type = AlertBar::AlertType;
    std::string number = Localization::Text("ui_player_prefix") + std::to_string(player.playerID + 1);
    switch (type) {
    case Type::InTheLead:
        return Localization::Text("alert_inthelead");
    case Type::Joined:
        return number;
    case Type::Disconnected:
        return number + Localization::Text("alert_disconnected");
    case Type::DoubleKill:
        return Localization::Text("alert_doublekill");
    case Type::TripleKill:
        return Localization::Text("alert_triplekill");
    case Type::MultiKill:
        return Localization::Text("alert_killingspree");
    case Type::PlayerID:
        // Online, IsBot is also true for a bot that a second person at this device has taken over.
        return player.IsBot() && !player.IsPlayedHere() ? Localization::Text("ui_bot") : number;
    case Type::None:
        break;
    }
    return {};
}

void PlaySounds(AlertBar::AlertType type)
{
    using Type = AlertBar::AlertType;
    bool isKill = type == Type::DoubleKill || type == Type::TripleKill || type == Type::MultiKill;
    if (isKill || type == Type::Joined || type == Type::Disconnected)
        AudioManager::Instance().PlayOneShot("event:/ui/show_alert");
    if (isKill)
        AudioManager::Instance().PlayOneShot("event:/ui/doublekill");
}

} // namespace

void AlertBar::OnStart()
{
    if (GameObject* parent = gameObject().Parent())
        parentRect = parent->Get<UIRect>();
    if (anim && currentAlert == AlertType::None && currentPowerup == Powerups::None)
        anim->SetTrigger("Hide");
}

void AlertBar::OnLateFrame()
{
    if (currentAlert != AlertType::None || currentPowerup != Powerups::None)
        FollowPlayer();
}

void AlertBar::Init(Player& newPlayer)
{
    player = newPlayer;
    newPlayer.alertBar = this;
    currentAlert = AlertType::None;
    currentPowerup = Powerups::None;
    if (text)
        text->color = {0.0f, 0.0f, 0.0f};
    if (bg)
        bg->color = PlayerColor();
    if (icon)
        icon->isVisible = false;
}

bool AlertBar::CanShow() const
{
    return player && player->IsAlive() && !SettingsManager::Instance().trailerMode;
}

void AlertBar::ShowAlert(AlertType alertType, float duration, float delay)
{
    if (!CanShow() || currentPowerup != Powerups::None)
        return;
    if (player->playerInput)
        player->playerInput->HideCurrentHint();
    if (delay > 0.0f) {
        delayedAlert.Stop(); // of several kills at once, show only the last alert
        delayedAlert = Start(ShowLater(alertType, duration, delay));
        return;
    }
    if (icon)
        icon->isVisible = false;
    if (text) {
        text->text = TextOf(alertType, *player);
        text->color = {0.0f, 0.0f, 0.0f};
    }
    PlaySounds(alertType);
    currentAlert = alertType;
    Show(PlayerColor());
    if (duration > 0.0f)
        HideAlert(duration);
}

void AlertBar::ShowPowerup(PowerupType powerupType, float duration)
{
    if (!CanShow())
        return;
    const PowerupKind* kind = PowerupKind::Find(powerupType);
    if (icon && kind && !kind->icon.empty()) {
        icon->sprite = kind->icon;
        icon->isVisible = true;
    }
    if (text) {
        text->text = Powerup::GetPowerupNameString(powerupType);
        text->color = Color();
    }
    currentPowerup = powerupType;
    Show(GetPowerupColor(powerupType));
    if (duration > 0.0f)
        HideAlert(duration);
}

void AlertBar::Show(Color background)
{
    StopAllSequences();
    if (bg)
        bg->color = background;
    if (bg && text) // only as wide as its text, since it covers the fighter
        bg->Rect().size.x = text->PreferredWidth() + (icon && icon->isVisible ? 96.0f : 44.0f);
    FollowPlayer();
    if (anim) {
        anim->ResetTrigger("Hide");
        anim->SetTrigger("Show");
    }
}

Sequence AlertBar::ShowLater(AlertType alertType, float duration, float delay)
{
    co_await WaitReal(delay);
    while (GameManager::Instance().gameState == GameState::Paused)
        co_await NextFrame();
    ShowAlert(alertType, duration, 0.0f);
}

void AlertBar::HideAlert(float delay)
{
    if (currentAlert == AlertType::None && currentPowerup == Powerups::None)
        return;
    StopAllSequences();
    Start(Hide(delay));
}

Sequence AlertBar::Hide(float delay)
{
    for (float t = 0.0f; t < delay;) {
        co_await NextFrame();
        if (GameManager::Instance().gameState != GameState::Paused)
            t += GameClock().realDelta;
    }
    if (anim) {
        anim->ResetTrigger("Show");
        anim->SetTrigger("Hide");
    }
    currentAlert = AlertType::None;
    currentPowerup = Powerups::None;
}

void AlertBar::FollowPlayer()
{
    const Camera* camera = Camera::Main();
    if (!camera || !parentRect || !player)
        return;
    const Vec3 drawn = player->gameObject().DrawnPose().position;
    Vec2 place = parentRect->ScreenToLocal(Flat(camera->WorldToScreen(drawn)));
    if (bg) { // keep it inside the screen
        const UIRect& banner = bg->Rect();
        Area screen = parentRect->LocalArea();
        float half = banner.size.x * 0.5f;
        place.x = std::clamp(place.x, screen.low.x + half, screen.high.x - half);
        place.y = std::min(place.y, screen.high.y - banner.position.y - banner.size.y);
    }
    gameObject().SetLocalPosition(ToVec3(place));
}

Color AlertBar::PlayerColor() const
{
    HSBColor hsb = HSBColor::FromColor(player->CharacterColor());
    hsb.s = std::min(hsb.s, 0.75f);
    hsb.b = 1.0f;
    return HSBColor::ToColor(hsb);
}

Color AlertBar::GetPowerupColor(PowerupType powerupType) const
{
    for (const PowerupColor& entry : powerupColors)
        if (entry.powerupType == powerupType)
            return entry.color;
    Log::Info("Powerup color not found");
    return {};
}
