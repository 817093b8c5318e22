#include "arena/PlayButtonSound.h"

#include "arena/AudioManager.h"
#include "engine/ui/Touches.h"

COMPONENT(PlayButtonSound)

void PlayButtonSound::OnCreated()
{
    if (auto* button = Get<Touchable>())
        button->onClick.push_back([this] {
            if (!eventName.empty())
                AudioManager::PlayOneShot(eventName);
        });
}
