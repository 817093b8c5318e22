// Finds faults in the layout of a menu as it is shown: text that is cut off, too small or has too little
// contrast, elements that overlap or lie under a notch, buttons that are too small for a finger, and buttons
// that can't be reached with keys.
#pragma once

#include "engine/object/GameObject.h"

std::vector<std::string> MenuFaults(GameObject& menu);

// Shows each hidden part of the menu for a moment and returns its faults. Overlaps aren't among them, as
// other parts may be visible in the same place, nor are buttons that can't be reached.
std::vector<std::string> HiddenFaults(GameObject& menu);
