// Pictures of every character and every hat for menus, cut out: content/menus/portraits holds them.
#pragma once

#include "engine/object/World.h"
#include "fighters/FacialExpression.h"

#include <filesystem>

class Device;
class Painter;
struct Hat;

// Only what is to be seen of a template: its rules would ask for a whole match.
GameObject& ShowFigure(const Template& wanted, GameObject* parent,
                       FacialExpression expression = FacialExpression::content);
void PutOn(const Hat& hat, GameObject& figure);

// Writes those whose name begins so into this folder: "hat-Crown", "happy-", or "" for all.
void TakePortraits(Device& device, Painter& painter, const std::filesystem::path& folder,
                   std::string_view wanted);
