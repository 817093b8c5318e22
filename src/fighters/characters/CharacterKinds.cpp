#include "fighters/characters/CharacterKinds.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/DeathSlice.h"

COMPONENT(CharacterDonut)
COMPONENT(CharacterEggplant)
COMPONENT(CharacterSushi)
COMPONENT(CharacterPaddlePop)
COMPONENT(CharacterGourdaline)
COMPONENT(CharacterSliced)
