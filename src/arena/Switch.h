// A lever. Whoever hits it, with a disc or himself, sets all that it is wired to in motion.
#pragma once

#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"

class Actor;
class ExpressiveObstacle;
class MovingDoor;
class MovingObstacle;
class Projectile;
class Renderer;

class Switch : public Component {
public:
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& collider) override;

    // Flips it, also one that cools down or is spent. `force`: another client tells of it, and of
    // the millisecond of the round.
    void Activate(Actor* activator, bool force, std::optional<int> roundTime = {});
    void ActivateAfterDelay(float delay); // unless it is spent by then

    Ref<Animator> anim;
    Ref<Renderer> flashRenderer; // keeps the colour of the last who flipped it
    std::vector<Ref<MovingObstacle>> movingObstacles;
    std::vector<Ref<MovingDoor>> movingDoors;
    std::vector<Ref<ExpressiveObstacle>> expressiveObstacles; // among the blocks
    float cooldownTimer = 0.0f;
    float tutorialPromptTime = 8.0f;
    bool oneShotOnly = false;
    bool willCompleteTutorial = false;
    bool isActive = true;
    float cooldownDur = 0.5f;
    Color activatorColor;
    int Id = 0; // within its level, for the other clients

    FIELDS(Switch, anim, flashRenderer, movingObstacles, movingDoors, oneShotOnly, willCompleteTutorial,
           cooldownDur, Id)

private:
    bool IsHitBy(const Projectile& disc) const;
    void ShowRicochet(const Collider& collider, Color colour);
    Sequence ActivateLater(float delay);
};
