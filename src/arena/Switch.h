// A lever. When a disc or a fighter hits it, it moves all obstacles and doors that it is connected to.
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

    // Flips the switch, even during its cooldown or when it is inactive. `force` means that another client
    // has flipped it, at `roundTime` milliseconds of the round.
    void Activate(Actor* activator, bool force, std::optional<int> roundTime = {});
    void ActivateAfterDelay(float delay); // unless it is inactive by then

    Ref<Animator> anim;
    Ref<Renderer> flashRenderer; // keeps the colour of the fighter who flipped it last
    std::vector<Ref<MovingObstacle>> movingObstacles;
    std::vector<Ref<MovingDoor>> movingDoors;
    std::vector<Ref<ExpressiveObstacle>> expressiveObstacles; // those of movingObstacles that have a face
    float cooldownTimer = 0.0f;
    float tutorialPromptTime = 8.0f;
    bool oneShotOnly = false;
    bool willCompleteTutorial = false;
    bool isActive = true;
    float cooldownDur = 0.5f;
    Color activatorColor;
    int Id = 0; // unique in its level; used in messages to other clients

    FIELDS(Switch, anim, flashRenderer, movingObstacles, movingDoors, oneShotOnly, willCompleteTutorial,
           cooldownDur, Id)

private:
    bool IsHitBy(const Projectile& disc) const;
    void ShowRicochet(const Collider& collider, Color colour);
    Sequence ActivateLater(float delay);
};
