// Characters that only differ in their looks.
#pragma once

#include "fighters/characters/CharacterPlayer.h"

class CharacterDonut : public CharacterPlayer {};
class CharacterEggplant : public CharacterPlayer {};
class CharacterSushi : public CharacterPlayer {};
class CharacterPaddlePop : public CharacterPlayer {};
class CharacterGourdaline : public CharacterPlayer {};
class CharacterSliced : public Component {}; // marks a cut body
