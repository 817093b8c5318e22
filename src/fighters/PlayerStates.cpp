// Setters of the player's states. They also update looks, colliders and displays, and send messages.
#include "arena/AudioManager.h"
#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/Character.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/PlayerInput.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"

void Player::SetIsStunned(bool value)
{
    Actor::SetIsStunned(value);
    if (stunnedPFX)
        stunnedPFX->SetActive(value);
    if (value && !_isFrozen)
        character->SetFacialExpression(FacialExpression::hurt, 0.7f);
}

void Player::SetIsHidden(bool value)
{
    if (!value && !_isHidden)
        return;
    _isHidden = value;
    if (Animator* anim = Anim())
        anim->SetBool("IsHiddenByPlants", value);
    character->SquashTallHat(value);
    if (shield)
        shield->SetLocalScale(Vec3(1.0f, 1.0f, value ? 0.33f : 1.0f) * shield->LocalScale().x);
}

void Player::SetIsAttacking(bool value)
{
    if (_isAttacking && !value)
        ShowDiscsInHand();
    Actor::SetIsAttacking(value);
}

void Player::ShowDiscsInHand()
{
    if (!character)
        return;
    character->SetMeleeDiscs(_hasDiscs);
    CheckNumMiniDiscs();
}

void Player::CheckNumMiniDiscs()
{
    bool isGathering = miniDiscsCollected > 0 && miniDiscsCollected < miniDiscsRequired;
    character->SetMiniDiscs(isGathering ? _hasDiscs + 1 : 0);
}

void Player::SetIsDisarming(bool value)
{
    if (disarmCollider)
        disarmCollider->SetEnabled(value);
    if (value) {
        if (Animator* anim = Anim())
            anim->SetTrigger("AttackDisarm");
        character->SetFacialExpression(FacialExpression::aggressive, 0.7f);
    } else if (_isDisarming) {
        ShowDiscsInHand();
    }
    _isDisarming = value;
}

void Player::SetHasDiscs(int value)
{
    if (_hasDiscs == value)
        return;
    if (Animator* anim = Anim())
        anim->SetInt("HasDiscs", value);
    character->SetMeleeDiscs(value);
    _hasDiscs = value;
    isDiscCountUnsent = IsControlledHere();
}

void Player::SetIsDisarmed(bool value)
{
    if (_isDisarmed == value)
        return;
    _isDisarmed = value;
    if (value)
        playerInput->ConsiderShowingTeleportHint();
    else
        playerInput->ConsiderHidingTeleportHint();
}

void Player::setFocus()
{
    if (_isShielded)
        shieldCollider->SetEnabled(!isRemote || isFocus);
}

void Player::SetIsShielded(bool value)
{
    shield->SetActive(value && !disguise->IsDisguised());
    shieldAnimator->SetBool("IsOn", value);
    shieldCollider->SetEnabled(value && (!isRemote || isFocus));
    _isShielded = value;
}

void Player::SetIsSlimed(bool value)
{
    Actor::SetIsSlimed(value);
    slimeClock->Show(value);
    if (value)
        disguise->BreakDisguise();
}

void Player::SetIsFrozen(bool value)
{
    if (_isFrozen == value || !IsControlledHere())
        return;
    Actor::SetIsFrozen(value);
    setFrozen(value);
    SendBrocastMsg(Action::IsFrozen{value});
}

void Player::setFrozen(bool tempFrozen)
{
    if (tempFrozen || !_isSlimed) {
        slimeClock->Show(false);
        slimeClock->SetShare(0.0f);
    }
    if (tempFrozen)
        playerInput->ConsiderShowingChipOutHint();
    else
        playerInput->ConsiderHidingChipOutHint();
}

void Player::SetHasJustSwappedDiscs(bool value)
{
    if (_hasJustSwappedDiscs == value)
        return;
    _hasJustSwappedDiscs = value;
    if (value)
        Start(JustSwappedDiscsTimer(0.5f));
}

void Player::SetHasGoldenDisc(HoldingGoldenDisc value)
{
    if (_hasGoldenDisc == value)
        return;
    if (value == HoldingGoldenDisc::IsHolding && _hasGoldenDisc != HoldingGoldenDisc::IsThrown)
        AudioManager::PlayOneShotAndSetParameterAt("event:/powerups/collect_golden_skimmerel", "playerID",
                                                   float(playerID), Position());
    _hasGoldenDisc = value;
    ToggleGoldenDiscPFX();
    bool isHolding = value == HoldingGoldenDisc::IsHolding, isThrown = value == HoldingGoldenDisc::IsThrown;
    if (goldenDiscPFX)
        goldenDiscPFX->SetActive(isHolding);
    if (goldenPlayerPFX)
        goldenPlayerPFX->SetActive(isHolding || isThrown);

    if (!isHolding)
        AudioManager::StopLooping(goldenDiscAudioLoop, true);
    if (isHolding) {
        goldenClock->Show(true);
        if (aimAssistantRenderer)
            aimAssistantRenderer->colour = GameManager::Instance().goldenDiscColor.WithAlpha(0.0f);
        goldenDiscAudioLoop =
            AudioManager::PlayLooping("event:/powerups/charge_golden_skimmerel", &gameObject());
    } else if (!isThrown) {
        if (!ServerConfig::ins.mRemoteMode)
            goldenHoldTime -= 0.05f * GameManager::Instance().goldenGoalScore;
        goldenClock->Show(false);
    }
    if (ServerConfig::ins.mRemoteMode && IsControlledHere()) {
        goldenClaims += isHolding;
        LoginHelper::SendSwitchGoldState(userInfo->UserID, isHolding);
    }
}

void Player::ToggleGoldenDiscPFX()
{
    bool isHolding = _hasGoldenDisc == HoldingGoldenDisc::IsHolding;
    character->SetIsHoldingGoldenDisc(isHolding);
    Color colour = isHolding ? GameManager::Instance().goldenDiscColor : character->Color();
    Color faint = colour.WithAlpha(colour.a - 0.2f);
    for (Particles* trail : {meleeTrailRight.Get(), meleeTrailLeft.Get()})
        if (trail)
            trail->SetStartColor(faint);
    for (GameObject* effect : {controlledPFX.Get(), retrievePFX.Get()})
        if (Particles* particles = effect ? effect->Get<Particles>() : nullptr)
            particles->SetStartColor(colour);
}

void Player::SetIsInTheShadows(bool value)
{
    value = value && !isOnFire && !_isFrozen && !_isDashing && !_isAiming;
    if (_isShielded && shield)
        shield->SetActive(!value);
    _isInTheShadows = value;
    if (IsAlive())
        character->SetIsVisible(!value);
}
