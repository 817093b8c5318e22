// Characters that look different and behave alike.
#pragma once

#include "fighters/characters/CharacterPlayer.h"

class CharacterDonut : public CharacterPlayer {};
class CharacterEggplant : public CharacterPlayer {};
class CharacterSushi : public CharacterPlayer {};
class CharacterPaddlePop : public CharacterPlayer {};
class CharacterGourdaline : public CharacterPlayer {};
class CharacterSliced : public Component {}; // marks a cut body
