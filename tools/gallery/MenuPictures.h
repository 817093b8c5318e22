#pragma once

#include "tests/ui/MenuStage.h"

#include <filesystem>

// Draws every menu in every language; answers whether it could.
bool DrawMenus(const std::filesystem::path& folder, const MenuStage::Shape& shape);
