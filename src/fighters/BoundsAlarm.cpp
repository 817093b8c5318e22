#include "fighters/BoundsAlarm.h"

#include "arena/AudioManager.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/animation/Easing.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"
#include "protocol/Actions.h"

COMPONENT(BoundsAlarm)

void BoundsAlarm::Watch()
{
    if (GameManager::IsPlaying() && !player->IsDead()) {
        CheckIfPlayerIsInBounds();
    } else if (isOutOfBounds && (player->IsDead() || GameManager::Instance().gameState == GameState::Menu)) {
        isOutOfBounds = false;
        StopOutOfBoundsEffect();
    }
}

void BoundsAlarm::CheckIfPlayerIsInBounds()
{
    const LevelManager& levels = LevelManager::Instance();
    if (levels.IsInBounds(player->Position2D())) {
        if (std::exchange(isOutOfBounds, false))
            player->playerInput->StopVibration();
        StopOutOfBoundsEffect();
        return;
    }
    if (!std::exchange(isOutOfBounds, true))
        outOfBoundsTimer = outOfBoundsDuration = levels.isLevelBoundaryShrinking ? 3.75f : 3.0f;
    if (outOfBoundsTimer > 0.0f) {
        if (player->IsAlive())
            Warn(GameClock().delta);
        return;
    }
    player->playerInput->StopVibration();
    StopOutOfBoundsEffect();
    player->GetKilled(player, {ServerKillerType::Outofbounds});
}

// Shows the warning as a pulse that gets faster as the time runs out.
void BoundsAlarm::Warn(float passed)
{
    float urgency = Easing::EaseIn(1.0f - outOfBoundsTimer / outOfBoundsDuration);
    outOfBoundsTimer -= passed;
    player->metadata.TimeOutOfBounds += passed;
    player->playerInput->StartVibration(urgency * 0.5f, 0.0f);

    Character& character = *player->character;
    float warningStart = 0.8f * outOfBoundsDuration;
    if (outOfBoundsTimer > warningStart) {
        character.SetDangerEffect(0.0f);
        return;
    }
    float pulse =
        std::sin((urgency * 17.0f + 3.0f) * (warningStart - outOfBoundsTimer) + 4.712389f) * 0.5f + 0.5f;
    if (pulse > 0.8f && character.DangerEffect() <= 0.8f)
        AudioManager::PlayOneShotAndSetParameter("event:/death/outofbounds_warning", "pitch", urgency,
                                                 &gameObject());
    character.SetDangerEffect(pulse);
    StartOutOfBoundsEffect();
    arrow->alpha = pulse;
}

void BoundsAlarm::StartOutOfBoundsEffect()
{
    arrow->Enable();
}

void BoundsAlarm::StopOutOfBoundsEffect()
{
    arrow->Disable();
    player->character->SetDangerEffect(0.0f);
}
