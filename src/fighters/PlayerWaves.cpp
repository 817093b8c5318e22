// Actions of a player besides attacks: pushing everything nearby away, waving, posing, asking for a revive.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "protocol/Actions.h"
#include "settings/QualityManager.h"
#include "throwables/Disc.h"

namespace {

// Returns how strongly a wave from the player pushes at a point: 1 at the player, 0.5 at the wave's edge, 0
// farther away or behind a wall.
float WaveStrengthAt(Vec2 point, const Player& player)
{
    Vec2 way = point - player.Position2D();
    float distance = glm::length(way);
    if (distance >= Player::goldenDiscPushbackRadius ||
        Physics::Ray(player.Position2D(), way, distance, player.obstacleLayer, &player.gameObject()))
        return 0.0f;
    return Clamp01((Player::goldenDiscPushbackRadius - 0.5f * distance) / Player::goldenDiscPushbackRadius);
}

void PushPlayers(Player& player, float strength, float duration, float stun, Actor::KillerType credit,
                 float creditTime)
{
    for (Player* other : GameManager::Instance().players) {
        float share = other != &player ? WaveStrengthAt(other->Position2D(), player) : 0.0f;
        if (share <= 0.0f)
            continue;
        Vec2 way = Normalized(other->Position2D() - player.Position2D());
        other->StartPushback(way * share * strength, duration, stun);
        other->SetKiller(&player, credit, creditTime);
    }
}

} // namespace

void Player::PushBackNearbyPlayersAndDiscs()
{
    for (Disc* disc : GameManager::Instance().activeDiscs)
        if (disc && WaveStrengthAt(disc->Position2D(), *this) > 0.0f)
            disc->velocity += Normalized(disc->Position2D() - Position2D()) * 80.0f;
    bool isGolden = _hasGoldenDisc == HoldingGoldenDisc::IsHolding;
    PushPlayers(*this, 100.0f, 0.4f, 0.4f, isGolden ? KillerType::GoldenDisc : KillerType::Push, 1.5f);
}

void Player::PushBackNearbyPlayers()
{
    PushPlayers(*this, 25.0f, 0.2f, 0.0f, KillerType::Push, 2.0f);
}

void Player::Wave()
{
    if (!IsAlive() || _isStunned || _isFrozen || isShowingOff || _isDashing || isLunging || !canWalk ||
        isSpawningIn)
        return;
    if (GameManager::Instance().OpponentsLeftStandingNow() <= 1 && AttemptHeroPose())
        return;
    ShowOff(GestureType::Wave, -lastInputMove.y < 0.2f ? Vec2(0.0f, -1.0f) : lastInputMove);
}

bool Player::AttemptHeroPose()
{
    if (!IsAlive() || glm::length(inputMove) > 0.4f || _isStunned || _isFrozen || isShowingOff || _isDashing)
        return false;
    const LevelManager& levels = LevelManager::Instance();
    if (!levels.IsInBounds(Position2D()) || IsPositionOverHazard(Position2D()) ||
        (levels.level && levels.level->isFallingApart))
        return false;
    SetIsAiming(false);
    ShowOff(GestureType::HeroPose, {0.0f, -1.0f});
    return true;
}

// Also called for copies, when the owner's message arrives.
void Player::ShowOff(GestureType gesture, Vec2 facing)
{
    const bool isWave = gesture == GestureType::Wave;
    const std::string_view clip = isWave ? "Wave" : "Hero";
    if (Animator* anim = Anim()) {
        anim->SetFloat("MoveSpeed", 0.0f);
        anim->ResetTrigger(clip);
        anim->SetTrigger(clip);
    }
    isShowingOff = true;
    showOff = {0.0f, isWave ? 0.5f : 2.0f, facing};
    if (isWave)
        character->SetFacialExpression(FacialExpression::happy, 1.3f);
    if (IsControlledHere())
        SendBrocastMsg(Action::Gesture{gesture, facing});
}

void Player::EmitSkullParticle()
{
    TimeKeeper& time = TimeKeeper::Instance();
    if (!skullPFX || time.TimeSince(timeSinceLastSkullPFX) < skullPFXDelay)
        return;
    skullPFX->Clear();
    if (shadow)
        skullPFX->SetPosition(shadow->Position());
    skullPFX->SetStartColor(CharacterColor());
    if (QualityLevelSettings::IsNotLowLevel())
        skullPFX->Emit(1);
    timeSinceLastSkullPFX = time.timeCounter;
    if (IsControlledHere())
        SendBrocastMsg(Action::Gesture{GestureType::AskForRevival});
}
