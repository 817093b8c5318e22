// Where a player has died. A teammate who stands there for a moment brings him back.
#pragma once

#include "engine/audio/Sound.h"
#include "fighters/Actor.h"

class FighterClock;

class DeathCollider : public Component {
public:
    void OnDisabled() override;
    void Open(Actor::DeathType deathType); // a little later, if his body lies there at all
    void Close();
    void AddReviveTime(Player& temp); // in this step he stands there
    void RunRevive();                 // each step
    bool IsHelpedBy(const Player& mate) const;
    void Celebrate();
    Vec2 RisingPlace() const;

    Ref<Player> player;
    Ref<FighterClock> clock;
    Ref<Particles> revivingPFX;
    float reviveTimer = 0.0f;
    Ref<Player> gettingRevivedPlayer; // by whom

    FIELDS(DeathCollider, player, clock, revivingPFX)

private:
    Sequence OpenAfterDelay(float delay);
    void SetReviveTimer(float seconds);

    bool gettingRevivedThisFrame = false;
    bool isStartSendRevive = false;
    SoundInstance reviveSFXInstance;
};
