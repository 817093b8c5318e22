// Films every way to die: of each kind the first death in some matches, from a second before until a second
// and a half after it, with its sound.
#pragma once

#include <filesystem>

struct MatchOptions;

bool FilmDeaths(const MatchOptions& options, const std::filesystem::path& folder, double apart);
