// Draws the pictures of every character and hat that menus show. They have a transparent background, and are
// kept in content/menus/portraits.
#pragma once

#include "engine/object/World.h"
#include "fighters/FacialExpression.h"

#include <filesystem>

class Device;
class Painter;
struct Hat;

// Makes an object with only the visible components of a template, since the others need a running match.
GameObject& ShowFigure(const Template& wanted, GameObject* parent,
                       FacialExpression expression = FacialExpression::content);
void PutOn(const Hat& hat, GameObject& figure);

// Writes the portraits whose name begins with `wanted` into the folder: "hat-Crown", "happy-", or "" for all.
// Throws if there is none.
void TakePortraits(Device& device, Painter& painter, const std::filesystem::path& folder,
                   std::string_view wanted);
