#include "arena/AudioManager.h"
#include "arena/LevelManager.h"
#include "arena/ParticleManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Player.h"
#include "throwables/Disc.h"

namespace {

Particles* EffectOf(const Ref<GameObject>& part)
{
    return part ? part->GetInChildren<Particles>(true) : nullptr;
}

Color Fainter(Color colour, float by)
{
    return colour.WithAlpha(std::max(colour.a - by, 0.0f));
}

} // namespace

Color Disc::OwnColor() const
{
    if (isGoldenDisc)
        return GameManager::Instance().goldenDiscColor;
    Player* player = DiscOwner();
    if (!player)
        return projectileColor;
    auto* character = As<CharacterPlayer>(player->character.Get());
    return character ? character->DiscColor() : player->CharacterColor();
}

void Disc::SetIsGoldenDisc(bool value)
{
    isGoldenDisc = value;
    if (goldenDiscPFX)
        goldenDiscPFX->SetActive(value);
}

void Disc::SetDiscColors(Color targetColor, bool isDroppedMiniDisc)
{
    spinAmt = IsAnExplosive() || movement == Movement::Dropped ? 0.0f : isMiniDisc ? 0.5f : aimPower;
    ColorManager* colours = ColorManager::Find();
    if (discRenderer && colours)
        colours->SetDiscColor(*discRenderer, targetColor, isDroppedMiniDisc, isGoldenDisc);
    if (Particles* sparkle = EffectOf(pfxDiscSpin)) {
        sparkle->SetStartColor(targetColor.WithAlpha(Clamp01(spinAmt) * 0.5f + 0.1f));
        sparkle->Clear();
        if (!sparkle->IsPlaying())
            sparkle->Simulate(sparkle->Duration());
    }
    if (discTrail)
        discTrail->SetStartColor(Fainter(targetColor, aimPower >= 1.0f ? 0.45f : 0.85f));
    for (auto* part : {&retrievePFX, &controlledPFX, &controlledBoundaryPFX})
        if (Particles* effect = EffectOf(*part))
            effect->SetStartColor(targetColor);
}

void Disc::ShowStrike()
{
    if (Particles* ring = EffectOf(strikePFX)) {
        ring->SetStartColor(projectileColor);
        ring->Play();
    }
}

// Makes a disc on the floor flat and darker, so that only flying ones look dangerous. The golden disc doesn't
// change, because players always look for it.
void Disc::ShowLying(bool lies)
{
    if (lies == isShownLying)
        return;
    isShownLying = lies;
    if (discAnimator)
        discAnimator->SetBool("IsLying", lies);
    if (discRenderer && lies)
        discRenderer->SetColor("_FadeColor", {0.22f, 0.14f, 0.17f, 0.25f});
    else if (discRenderer)
        discRenderer->ClearOverrides("_FadeColor");
}

void Disc::TogglePFXDiscSpin(bool show)
{
    if (pfxDiscSpin)
        pfxDiscSpin->SetActive(show);
}

void Disc::AddTrail()
{
    if (discTrail || (!owner && !isGoldenDisc))
        return;
    Color colour = isGoldenDisc ? GameManager::Instance().goldenDiscColor
                                : Fainter(owner->CharacterColor(), aimPower >= 1.0f ? 0.65f : 0.85f);
    discTrail = ParticleManager::PlayPFX(PFXType::DiscTrail, Position(), colour, &gameObject());
    if (isGoldenDisc)
        if (Particles* glow = EffectOf(goldenDiscPFX))
            glow->Play();
}

void Disc::RemoveTrail()
{
    if (discTrail) {
        discTrail->gameObject().SetParent(nullptr);
        ParticleManager::Instance().StopPFXAndRecycle(discTrail);
        discTrail = nullptr;
    }
    if (Particles* glow = EffectOf(goldenDiscPFX)) {
        glow->Stop();
        glow->Clear();
    }
}

void Disc::ShowSpin()
{
    float speed = glm::length(velocity) / speedLimit, spin = 0.0f;
    switch (movement) {
    case Movement::Free:
        spin = speed + 0.5f * aimPower;
        break;
    case Movement::Dropped:
        spin = 0.5f * speed;
        TogglePFXDiscSpin(false);
        break;
    case Movement::Squished:
        break;
    case Movement::Controlled:
        spin = 1.0f;
        break;
    case Movement::Throwing:
    case Movement::Returning:
        spin = aimPower + 1.0f;
        break;
    }
    if (discAnimator)
        discAnimator->SetFloat("SpinSpeed", spin * timeScaler * 1.5f);
}

void Disc::ShowFloating()
{
    bool floats = IsDroppedInHazard();
    if (floats && !floatingPFX) {
        bool onClouds = LevelManager::Instance().IsPositionOffCliff(Position2D());
        floatingPFX =
            ParticleManager::PlayPFX(onClouds ? PFXType::DiscFloatingOnClouds : PFXType::DiscFloatingOnWater,
                                     Position(), &gameObject());
    } else if (!floats && floatingPFX) {
        floatingPFX->gameObject().SetParent(nullptr);
        ParticleManager::Instance().StopPFXAndRecycle(floatingPFX);
        floatingPFX = nullptr;
    }
    if (discAnimator)
        discAnimator->SetBool("IsFloating", floats);
}

float Disc::LoopPitch() const
{
    Player& player = *DiscOwner();
    return (isMiniDisc ? 6.0f : 0.0f) + 1.5f * float(player.playerID) +
           0.25f * float(player.thrownDiscs.size());
}

void Disc::ShowRecall()
{
    auto isShown = [](const Ref<GameObject>& part) { return part && part->IsSelfActive(); };
    float recall = ShownRecall();
    if (movement == Movement::Squished || recall <= 0.0f) {
        if (isShown(retrievePFX))
            retrievePFX->SetActive(false);
        if (isShown(controlledPFX))
            controlledPFX->SetActive(false);
        for (SoundInstance* loop : {&retrieveLoop, &telekinesisLoop})
            if (loop->IsValid())
                AudioManager::StopLooping(*loop, true);
        return;
    }
    bool isSteered = HasPower(Powerups::ControlledDisc) && canBeControlled;
    auto begin = [this](SoundInstance& loop, std::string_view event) {
        if (!loop.IsValid())
            loop = AudioManager::CreateLoop(event, &gameObject());
        AudioManager::SetEventInstanceParameter(loop, "pitch", LoopPitch());
        loop.Play();
    };
    if (retrievePFX && !isShown(retrievePFX)) {
        begin(retrieveLoop, "event:/combat/retrieve");
        if (Particles* effect = EffectOf(retrievePFX))
            effect->SetStartSize(isSteered ? retrievePFXControlledSize : retrievePFXDefaultSize);
        retrievePFX->SetActive(true);
    }
    if (isSteered && controlledPFX && !isShown(controlledPFX)) {
        controlledPFX->SetActive(true);
        begin(telekinesisLoop, "event:/combat/telekinesis");
    } else if (!isSteered && isShown(controlledPFX)) {
        controlledPFX->SetActive(false);
    }
    AudioManager::SetEventInstanceParameter(retrieveLoop, "retrieveCharge", recall);
    if (isSteered)
        AudioManager::SetEventInstanceParameter(telekinesisLoop, "velocity",
                                                std::max(0.0f, glm::length(velocity) / speedLimit));
}
