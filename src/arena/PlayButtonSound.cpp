#include "arena/PlayButtonSound.h"

#include "arena/AudioManager.h"

COMPONENT(PlayButtonSound)

void PlayButtonSound::OnCreated() {}
