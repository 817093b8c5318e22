#pragma once

#include "tests/ui/MenuStage.h"

#include <filesystem>

// Draws every menu in every language. Returns false if a picture can't be drawn or saved.
bool DrawMenus(const std::filesystem::path& folder, const MenuStage::Shape& shape);
