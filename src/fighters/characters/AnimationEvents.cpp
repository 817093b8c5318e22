#include "fighters/characters/AnimationEvents.h"

#include "arena/AudioManager.h"
#include "engine/animation/Animator.h"
#include "fighters/Actor.h"
#include "fighters/characters/Character.h"

COMPONENT(AnimatorAudio)
COMPONENT(AnimatorFootsteps)

void AnimatorAudio::OnStart()
{
    if (Animator* animator = Get<Animator>())
        animator->Listen(*this, [this](std::string_view event, std::string_view text) {
            if (event == "PlaySound")
                PlaySound(text);
        });
}

void AnimatorAudio::PlaySound(std::string_view eventName)
{
    AudioManager::PlayOneShot(eventName);
}

void AnimatorFootsteps::OnStart()
{
    character = GetInParents<Character>();
    if (Animator* animator = Get<Animator>())
        animator->Listen(*this, [this](std::string_view event, std::string_view) {
            if (event == "Footstep")
                Footstep();
        });
}

void AnimatorFootsteps::Footstep()
{
    if (character && character->actor)
        character->actor->EmitFootstep(1, 1.0f, true);
}
