// The part of UIManager for toasts and for effects on all menus. The effects run on real time.
#include "engine/animation/Easing.h"
#include "engine/animation/Tween.h"
#include "engine/data/Random.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Particles.h"
#include "engine/ui/Selection.h"
#include "engine/ui/UIRect.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuToast.h"

namespace {

// Returns a vector that points roughly away from `side`.
Vec2 Opposite(Vec2 side)
{
    return Random::Effects().InCircle() - Normalized(side);
}

} // namespace

void UIManager::ShowToast(ToastType typeId, const std::string& tips, float autoTime,
                          std::function<void()> okCall, std::function<void()> cancelCall,
                          std::function<void()> closeCall)
{
    auto* toast = GetMenu<UIMenuToast>(MenuType::Toast);
    if (!toast || SettingsManager::Instance().showcaseMode) // nobody is there to read it
        return;
    toast->isPassive |= AreKeysForPlay(); // the fighters must not miss a frame of input
    AddOverlayMenu(toast);
    toast->ShowToast(typeId, tips, autoTime, std::move(okCall), std::move(cancelCall), std::move(closeCall));
    NavigateCurrentMenu(); // a toast with buttons gets keys and pads
}

void UIManager::SetToastExtra(int headIndex, const std::string& Name)
{
    auto* toast = GetMenu<UIMenuToast>(MenuType::Toast);
    if (!toast)
        return;
    toast->SetHead(headIndex);
    if (!Name.empty())
        toast->SetPlayerName(Name);
}

void UIManager::CameraShake(Vec2 magnitude, float frequency, float duration)
{
    shakeStarted = true;
    shakeMagnitude = magnitude * 10.0f;
    shakeFrequency = frequency;
    shakeDuration = duration;
    shakeTimer = shakeTotalTime = 0.0f;
    shakeLerpStart = Normalized(Random::Effects().InCircle()) * shakeMagnitude;
    shakeLerpTarget = Opposite(shakeLerpStart) * shakeMagnitude;
}

Vec2 UIManager::GetCameraShake()
{
    if (!SettingsManager::Instance().GameOptions.screenShakeEnabled)
        return Vec2(0.0f);
    shakeTimer += GameClock().realDelta * shakeFrequency;
    shakeTotalTime += GameClock().realDelta;
    if (shakeTimer < 1.0f)
        return glm::mix(shakeLerpStart, shakeLerpTarget, Easing::SineInOut(shakeTimer)) *
               (1.0f - std::min(shakeTotalTime / shakeDuration, 1.0f));

    // Begins the next swing. The last one ends where the menus rest.
    Vec2 offset = shakeLerpTarget * (1.0f - std::min(shakeTotalTime / shakeDuration, 1.0f));
    shakeLerpStart = shakeLerpTarget;
    shakeTimer = 0.0f;
    if (shakeTotalTime >= shakeDuration)
        shakeStarted = false;
    bool isLast = shakeTotalTime + 1.0f / shakeFrequency > shakeDuration;
    shakeLerpTarget = isLast ? Vec2(0.0f) : Opposite(shakeLerpTarget) * shakeMagnitude;
    return shakeStarted ? offset : Vec2(0.0f);
}

void UIManager::ZoomFrom(float scale, float duration)
{
    if (!shakeRoot)
        return;
    Tween::CompleteAll(*shakeRoot);
    shakeRoot->SetLocalScale(Vec3(1.0f));
    Tween::Scale(*shakeRoot, Vec3(1.0f), duration).From(Vec3(scale)).InRealTime();
}

void UIManager::ZoomTo(float scale, float duration)
{
    if (!shakeRoot)
        return;
    Tween::CompleteAll(*shakeRoot);
    Tween::Scale(*shakeRoot, Vec3(scale), duration).InRealTime();
}

void UIManager::PlayButtonSubmitPFX(const UIRect& rect, Color colour)
{
    UIRect* place = buttonSubmitPFX ? buttonSubmitPFX->Get<UIRect>() : nullptr;
    const UIRect* root = shakeRoot ? shakeRoot->Get<UIRect>() : nullptr;
    if (!place || !root)
        return;
    place->position = root->ScreenToLocal(rect.LocalToScreen(rect.LocalArea().Middle()));
    place->UpdatePosition(); // the particles start in this frame
    float width = rect.Size().x;
    int count = int(std::lround(width / 42.0f * 1.3f));
    buttonSubmitPFX->SetStartColor(colour);
    buttonSubmitPFX->SetShapeScale({width * 0.3f, 1.0f, 1.0f}); // narrow, to keep the caption readable
    buttonSubmitPFX->SetBurst(count, count + 2);
    buttonSubmitPFX->Play();
}

bool UIManager::DoesPlayerHaveASwitchJoystick(const InputPlayer& inputPlayer) const
{
    const Pad* pad = inputPlayer.pads.empty()
                         ? nullptr
                         : World::Current().Get<InputMapping>().FindPad(inputPlayer.pads.front());
    return pad &&
           std::find(switchJoysticks.begin(), switchJoysticks.end(), pad->guid) != switchJoysticks.end();
}

void UIManager::VibrateMasterPlayer(int /*motorIndex*/, float intensity, float duration)
{
    const InputPlayer* master = GetCurrentMasterPlayer();
    if (!SettingsManager::Instance().GameOptions.vibrationEnabled || !master || master->pads.empty())
        return;
    bool isSoftened = DoesPlayerHaveASwitchJoystick(*master);
    rumble.Stop();
    rumble = Start(RumbleFor(master->pads.front(), intensity * (isSoftened ? 0.5f : 1.0f),
                             duration * (isSoftened ? 0.25f : 1.0f)));
}

Sequence UIManager::RumbleFor(int pad, float strength, float seconds)
{
    InputMapping& input = World::Current().Get<InputMapping>();
    Finally rest([&] { input.Rumble(pad, 0.0f); });
    input.Rumble(pad, strength);
    co_await WaitReal(seconds);
}
