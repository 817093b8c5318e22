#pragma once

#include <filesystem>

// Draws every menu in every language and on every shape of screen; answers whether it could.
bool DrawMenus(const std::filesystem::path& folder);
