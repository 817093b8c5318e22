// What is wrong with a menu as it stands on the screen, told by geometry: words that are cut off, too small
// or too pale, things that lie over each other or under a notch, buttons too small for a thumb, and those
// that no key leads to.
#pragma once

#include "engine/object/GameObject.h"

std::vector<std::string> MenuFaults(GameObject& menu);

// The same for parts that the menu shows only now and then, whatever else lies there meanwhile.
std::vector<std::string> HiddenFaults(GameObject& menu);
