// The place where a player has died. A teammate who stands there for a moment revives them.
#pragma once

#include "engine/audio/Sound.h"
#include "fighters/Actor.h"

class FighterClock;

class DeathCollider : public Component {
public:
    void OnDisabled() override;
    void Open(Actor::DeathType deathType); // enables it after a moment, if there is a body
    void Close();
    void AddReviveTime(Player& temp); // called for each step in which teammate `temp` stands there
    void RunRevive();                 // called in each step
    bool IsHelpedBy(const Player& mate) const;
    void ShowRevival();
    Vec2 RevivePosition() const;

    Ref<Player> player;
    Ref<FighterClock> clock;
    Ref<Particles> revivingPFX;
    float reviveTimer = 0.0f;
    Ref<Player> gettingRevivedPlayer; // the teammate who revives the player

    FIELDS(DeathCollider, player, clock, revivingPFX)

private:
    Sequence OpenAfterDelay(float delay);
    void SetReviveTimer(float seconds);

    bool gettingRevivedThisFrame = false;
    bool isStartSendRevive = false;
    SoundInstance reviveSFXInstance;
};
