#include "arena/GoldenTotem.h"

#include "core/GameManager.h"
#include "engine/animation/Easing.h"
#include "fighters/Player.h"
#include "settings/SettingsManager.h"

COMPONENT(GoldenTotem)

namespace {

constexpr float faintGlow = 0.2478f; // the sRGB value of 5 % light

Color Times(Color colour, float factor)
{
    return {colour.r * factor, colour.g * factor, colour.b * factor, colour.a};
}

} // namespace

void GoldenTotem::OnStart()
{
    if (SettingsManager::Instance().matchType != MatchType::GoldenDisc) {
        gameObject().Destroy();
        return;
    }
    if (winPFX)
        winPFX->SetActive(false);
    if (fillPFX)
        fillPFX->gameObject().SetActive(false);
    InitColors();
}

void GoldenTotem::InitColors()
{
    totemFill = {fillTransform, fillTransform ? fillTransform->Get<Renderer>() : nullptr, 0.0f};
    Color golden = GameManager::Instance().goldenDiscColor;
    golden = {golden.r + 0.25f, golden.g + 0.25f, golden.b + 0.25f, 1.0f};
    if (totemFill.renderer) {
        totemFill.renderer->SetColor("_Color", golden);
        totemFill.renderer->SetColor("_EmissionColor", Times(golden, faintGlow));
    }
    UpdateFillPositions();
}

void GoldenTotem::UpdateFillPositions()
{
    GameObject* fill = totemFill.transform;
    if (!fill)
        return;
    fill->SetActive(totemFill.fillAmount != 0.0f);
    fill->SetLocalScale({1.01f, 1.01f, 0.999f * totemFill.fillAmount});
    fill->SetLocalPosition({0.0f, 0.0f, -0.5f * totemFill.fillAmount});
}

void GoldenTotem::SetPlayerTime(const Player& holder, float playerTime, float playerGoal)
{
    if (totemFill.fillAmount > 1.0f)
        return; // online, the holder may keep the disc for a moment after the end
    float share = Clamp01(playerTime / playerGoal);
    float before = totemFill.fillAmount;
    totemFill.fillAmount = playerTime == 0.0f ? 0.0f : Lerp(before, share, 10.0f * GameClock().delta);
    Color colour = holder.CharacterColor();
    if (Renderer* renderer = totemFill.renderer) {
        if (holder.playerID != lastPlayerID) {
            renderer->SetColor("_Color", colour);
            renderer->SetColor("_EmissionColor", Color());
            flashTargetColor = Times(colour, faintGlow);
            flashTimer = flashDuration;
        } else if (totemFill.fillAmount > before) {
            // Makes it at most 30 % darker. A drink that is darker than that looks like the empty bowl.
            float pulse = 0.15f * share;
            float wave = std::cos(2.0f * Pi * float(std::fmod(GameClock().game, 1.0)));
            renderer->SetColor("_Color", Times(colour, 1.0f - pulse + pulse * wave));
        }
    }
    lastPlayerID = holder.playerID;
    UpdateFillPositions();
}

void GoldenTotem::WinRound(const Player& winner)
{
    Color colour = winner.CharacterColor();
    if (winPFX) {
        winPFX->SetActive(true);
        if (auto* burst = winPFX->Get<Particles>())
            burst->SetStartColor(colour, true);
    }
    totemFill.fillAmount = 1.012f;
    UpdateFillPositions();
    if (totemFill.renderer) {
        totemFill.renderer->SetColor("_Color", colour);
        totemFill.renderer->SetColor("_EmissionColor", Color());
    }
    flashTargetColor = Times(colour, faintGlow);
    flashTimer = flashDuration;
}

void GoldenTotem::OnStep()
{
    if (flashTimer <= 0.0f || !totemFill.renderer)
        return;
    flashTimer -= Clock::Step;
    totemFill.renderer->SetColor("_EmissionColor",
                                 Lerp(flashTargetColor, totemFill.renderer->GetColor("_EmissionColor"),
                                      Easing::EaseOut(Clamp01(flashTimer / flashDuration))));
}
