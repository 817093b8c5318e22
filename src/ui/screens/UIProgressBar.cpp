#include "ui/screens/UIProgressBar.h"

#include "arena/AudioManager.h"
#include "core/Roster.h"
#include "engine/animation/Tween.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphic.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuUnlocked.h"

COMPONENT(UIProgressBar)

void UIProgressBar::OnCreated()
{
    backgroundColor = background->color;
}

void UIProgressBar::OnDisabled()
{
    StopRising();
}

void UIProgressBar::ShowFill()
{
    fillBar->size.x = Clamp01(progress) * fillWidth;
}

void UIProgressBar::Init(float currentProgress)
{
    progress = std::fmod(currentProgress, 1.0f);
    ShowFill();
    Tween::CompleteAll(gameObject());
    gameObject().SetLocalScale(Vec3(1.0f));
    Tween::Scale(gameObject(), Vec3(1.0f), 0.3f).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();
}

void UIProgressBar::StartRising()
{
    progressRiserInstance = AudioManager::PlayLooping("event:/ui/progress_riser", nullptr);
    if (progressPFX)
        progressPFX->Play();
}

void UIProgressBar::StopRising()
{
    if (progressPFX)
        progressPFX->Stop();
    if (progressRiserInstance.IsValid())
        AudioManager::StopLooping(progressRiserInstance, true);
}

Sequence UIProgressBar::Animate(float prevProgress, float targetProgress)
{
    progress = std::fmod(prevProgress, 1.0f);
    AudioManager::PlayOneShot("event:/ui/progress_show");
    UIManager::Instance().CameraShake({0.0f, 1.0f}, 10.0f, 0.15f);
    co_await WaitReal(0.5f);

    // Count the unlocks from the two given values, because rounding errors in `progress` could lose one.
    int unlocks = int(std::floor(targetProgress)) - int(std::floor(prevProgress));
    const float rest = std::fmod(targetProgress, 1.0f);
    StartRising();
    while (unlocks > 0 || progress < rest) {
        co_await NextFrame();
        progress += GameClock().realDelta * fillSpeed;
        ShowFill();
        if (unlocks == 0 || progress < 1.0f)
            continue;
        --unlocks;
        co_await CompleteOne();
        progress = 0.0f;
        ShowFill();
        if (unlocks > 0 || progress < rest)
            StartRising();
    }
    StopRising();
    progress = rest;
    ShowFill();
    co_await WaitReal(0.6f);
    AudioManager::PlayOneShot("event:/ui/progress_show");
    Tween::Scale(gameObject(), Vec3(0.0f), 0.2f).With(Ease::InBack).InRealTime();
    co_await WaitReal(0.2f);
    gameObject().SetActive(false);
}

Sequence UIProgressBar::CompleteOne()
{
    StopRising();
    if (progressPFX)
        progressPFX->Clear();
    Tween::CompleteAll(gameObject());
    Tween::Scale(gameObject(), Vec3(1.0f), 0.3f).From(Vec3(1.1f)).With(Ease::InSine).InRealTime();
    background->color = Color();
    AudioManager::PlayOneShot("event:/ui/progress_complete");
    UIManager::Instance().CameraShake({0.0f, 1.5f}, 10.0f, 0.2f);
    co_await WaitReal(0.1f);
    Tween::Colour(*background, Color(), backgroundColor, 0.4f, [this](Color colour) {
        background->color = colour;
    }).InRealTime();
    co_await WaitReal(0.4f);
    if (UIMenuBase* unlocked = ShowNextUnlock())
        co_await unlocked->Closed();
}

UIMenuBase* UIProgressBar::ShowNextUnlock()
{
    Roster& roster = Roster::Instance();
    if (roster.nextCharactersToUnlock.empty() && roster.nextHatsToUnlock.empty())
        return nullptr;
    UIManager& ui = UIManager::Instance();
    auto* overlay = ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    if (!roster.nextCharactersToUnlock.empty()) {
        overlay->UnlockCharacter(roster.nextCharactersToUnlock.front());
        roster.nextCharactersToUnlock.erase(roster.nextCharactersToUnlock.begin());
    } else {
        auto [character, hat] = roster.nextHatsToUnlock.front();
        roster.nextHatsToUnlock.erase(roster.nextHatsToUnlock.begin());
        overlay->UnlockHat(character, hat);
    }
    ui.AddOverlayMenu(overlay);
    return overlay;
}
