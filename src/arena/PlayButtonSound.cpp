#include "arena/PlayButtonSound.h"
#include "engine/data/NotBuiltYet.h"

COMPONENT(PlayButtonSound)

void PlayButtonSound::OnCreated()
{
    NotBuiltYet();
}
