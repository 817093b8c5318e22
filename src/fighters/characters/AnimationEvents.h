// Handlers for the events in a character's animations: sounds and footsteps.
#pragma once

#include "engine/object/World.h"

class Character;

class AnimatorAudio : public Component {
public:
    void OnStart() override;
    void PlaySound(std::string_view eventName);
};

class AnimatorFootsteps : public Component {
public:
    void OnStart() override;
    void Footstep();

    Ref<Character> character;
};
