#include "arena/AnimatedObstacle.h"

#include "arena/AudioManager.h"

COMPONENT(AnimatedObstacle)

void AnimatedObstacle::Interact(Vec2 force)
{
    double now = GameClock().game;
    if (animationCooldown > 0.0f && now - lastAnimationTime < animationCooldown)
        return;
    lastAnimationTime = now;
    if (anim)
        anim->SetTrigger(glm::dot(force, gameObject().Up2D()) > 0.0f ? "Hit" : "HitBack");
    if (!soundEvent.empty())
        AudioManager::PlayOneShotAt(soundEvent, Position());
}
